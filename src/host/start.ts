import { createApp, type App } from 'vue'
import { device } from './drivers'
import { reportUncaught } from './faults'
import HostApp from './HostApp.vue'
import { shieldSecondTaps } from './pages/doubleTap'
import { startAt } from './pages/history'
import { appEvents, type Launch } from './pages/hooks'
import { fillTable, setAppVisible, type PageStyle, type TabStyle } from './pages/stack'

export interface HostOptions {
  pages: Record<string, PageStyle>
  /** The tab pages; the first is the home page. */
  tabs: TabStyle[]
  /** Folders to fetch in the background once a page has opened. */
  preload: { [route: string]: string[] | undefined }
}

function launch(): Launch {
  return { scene: 1001, query: Object.fromEntries(new URLSearchParams(window.location.search)) }
}

/** A picture whose file is gone is marked, so that its frame stays empty instead of showing a torn page. */
function markLost({ type, target }: Event): void {
  if (target instanceof HTMLImageElement) target.toggleAttribute('data-lost', type === 'error')
}

export function startHost({ pages, tabs, preload }: HostOptions, prepare: (app: App) => void): void {
  const app = createApp(HostApp)
  app.config.errorHandler = (error, _, where) => reportUncaught(error, where)
  prepare(app)
  fillTable(pages, tabs, preload)
  device.onTheme((theme) => appEvents.emit('theme', theme))
  device.onKeyboard(({ height }) => {
    // The field that is typed into stays 10 px above the keys (scroll-margin in the base styles).
    if (height) document.activeElement?.scrollIntoView({ block: 'nearest' })
  })
  appEvents.emit('launch')
  appEvents.emit('show', launch())
  document.addEventListener('visibilitychange', () => {
    const visible = document.visibilityState === 'visible'
    setAppVisible(visible)
    if (visible) appEvents.emit('show', launch())
    else appEvents.emit('hide')
  })
  for (const type of ['error', 'load']) document.addEventListener(type, markLost, true)
  shieldSecondTaps()
  startAt(tabs[0]!.route)
  app.mount('#app')
}
