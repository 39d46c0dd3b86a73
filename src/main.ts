/*
 * Puts the app together and starts it. The top level first gives the entries of the page table
 * their loaders, then registers what happens at launch and at each show, and calls startHost last.
 * That call emits both events while it runs, so table and handlers have to be ready before it.
 */
import '@/host/browser'
import '@/look/tokens.css'
import '@/look/base.css'
import type { Component } from 'vue'
import { common } from '@/common/common'
import { config } from '@/common/config'
import { constant } from '@/common/constant'
import { pageTable, preloadRules, tabPages } from '@/common/pageTable'
import { appPlugin } from '@/app/plugin'
import { routes } from '@/common/routes'
import { onAppShow, onLaunch, storage } from '@/host'
import { startHost } from '@/host/start'
import { appStore, pinia } from '@/store'
import Home from './pages/home/home.vue'

// Nearly every start begins there: a file of its own would only come later.
Object.assign(pageTable['pages/home/home']!, { component: Home, load: async () => ({ default: Home }) })
const files = import.meta.glob<{ default: Component }>([
  './pages*/**/*.vue',
  '!./pages*/**/components/**',
  '!./pages/home/home.vue',
])
// './pages/a/b.vue' becomes the key 'pages/a/b'. A page file without an entry in the table throws
// here and stops the start.
for (const [path, load] of Object.entries(files)) pageTable[path.slice('./'.length, -'.vue'.length)]!.load = load

onLaunch(() => {
  common.log('App Launch')
  void common.checkUpdateVersion()
})

// Scenes of an app that was opened by scanning a code.
const SCANNED = [1011, 1012, 1013]
// Runs again whenever the page becomes visible; an address without a code leaves the stored one as
// it is.
onAppShow(({ scene, query }) => {
  if (SCANNED.includes(scene) && query.q) storage.set('__scene_query_q', query.q)
  if (query.invite) storage.set('app-invite-code', query.invite)
})

// The callback runs before the first events and before the mount, so handlers and pages find the
// store installed.
startHost({ pages: pageTable, tabs: tabPages, preload: preloadRules }, (app) => {
  Object.assign(app.config.globalProperties, {
    $common: common,
    $config: config,
    $constant: constant,
    $r: routes,
    $store: appStore,
  })
  app.use(pinia).use(appPlugin)
})
