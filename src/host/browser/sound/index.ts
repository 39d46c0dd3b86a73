import type { Sound } from '../../contract'

/** Few people ever speak to the app: the rest comes when it is asked for. */
export const sound: Sound = {
  load: async () => void (await Promise.all([import('./record'), import('./play')])),
  record: async (options) => (await import('./record')).record(options),
  play: async (path, until) => (await import('./play')).play(path, until),
}
