import vue from '@vitejs/plugin-vue'
import components from 'unplugin-vue-components/vite'
import { defineConfig } from 'vite'
import { ownComponents, writeComponentTypes } from './build/componentTypes.ts'
import { icons } from './build/icons.ts'
import { pageFiles } from './build/pageFiles.ts'
import { shopFiles } from './build/shopFiles.ts'
import { stylePlugins } from './build/styles.ts'

writeComponentTypes()

const src = new URL('./src', import.meta.url).pathname
let own = ownComponents()
const kebab = (name: string) => name.replace(/\B([A-Z])/g, '-$1').toLowerCase()

export default defineConfig({
  plugins: [
    vue(),
    icons(),
    pageFiles(),
    shopFiles(),
    components({
      dts: false,
      dirs: [],
      resolvers: [
        (name) => {
          const tag = kebab(name)
          // A component that was added while the app is being served is looked for once more.
          if (!own[tag] && !tag.startsWith('van-')) own = ownComponents()
          if (own[tag]) return `${src}/components/${own[tag]}`
          // Each control brings its own style.
          if (tag.startsWith('van-')) {
            const control = tag.slice('van-'.length)
            return { name: name.slice('Van'.length), from: 'vant/es', sideEffects: `vant/es/${control}/style/index` }
          }
        },
      ],
    }),
  ],
  // All components here and in the kit have a setup: the older way of writing them need not travel.
  define: { __VUE_OPTIONS_API__: 'false' },
  resolve: { alias: { '@': src } },
  css: { postcss: { plugins: stylePlugins } },
  build: {
    // The oldest browsers that know all that the host needs.
    target: ['chrome99', 'safari15.4'],
    assetsInlineLimit: 0,
  },
})
