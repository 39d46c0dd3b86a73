import { pageTable } from '@/common/pageTable'

/** The whole app with one page more, which shows the shared components. */
pageTable.components = { title: '组件一览', load: () => import('./components.vue') }
