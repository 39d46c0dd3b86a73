import { barLoading } from './pages/barLoading'
import { Emitter } from './pages/channel'
import { back, beforePush, onPushFailed, openTab, preload, push, relaunch, replace, stack } from './pages/stack'

export const pages = {
  push,
  replace,
  relaunch,
  openTab,
  back,
  preload,
  beforePush,
  onPushFailed,
  /** The open pages, lowest first. */
  stack: () => stack.map(({ route, query }) => ({ route, query })),
  barLoading: (on: boolean): void => void (barLoading.value = on),
}

/** Events that the whole app hears. */
export const events = new Emitter()

export * from './pages/hooks'
export {
  ble,
  cloud,
  codes,
  device,
  files,
  install,
  maps,
  net,
  operator,
  pictures,
  place,
  push,
  share,
  sound,
  storage,
  updates,
} from './drivers'
export { messages } from './messages/state'
export { unit, unitToPx } from './units'
export { vReachEnd } from './pages/pull'
export type { PageStyle, TabStyle } from './pages/stack'
export type { ObjectFailure } from './cloudObject'
export type * from './contract'
