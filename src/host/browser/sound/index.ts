import type { Sound } from '../../contract'

/** Few people ever speak to the app: the rest comes with the first word. */
export const sound: Sound = {
  record: async (options) => (await import('./record')).record(options),
  play: async (path, until) => (await import('./play')).play(path, until),
}
