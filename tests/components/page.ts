import { pageStyles } from '@/common/pages'

/** The whole app with one page more, which shows the shared components. */
pageStyles.components = { title: '组件一览', load: () => import('./components.vue') }
