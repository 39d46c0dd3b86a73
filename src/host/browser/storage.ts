import type { Storage } from '../contract'

const TAB = 'tab'
// Pages that came over plain http have none, and then know only what they use themselves.
const locks = navigator.locks as LockManager | undefined
const own = new Set<string>()

/** Some chats' browsers keep nothing, and say so with an error: the app then remembers as long as it is open. */
function openArea(
  name: 'localStorage' | 'sessionStorage',
): Pick<globalThis.Storage, 'getItem' | 'setItem' | 'removeItem'> {
  const kept = new Map<string, string>()
  const tried = <T>(use: (area: globalThis.Storage) => T): T | undefined => {
    try {
      return use(window[name])
    } catch {
      return undefined
    }
  }
  return {
    getItem: (key) => kept.get(key) ?? tried((area) => area.getItem(key)) ?? null,
    setItem(key, value) {
      const isKept = tried((area) => (area.setItem(key, value), true))
      if (isKept) kept.delete(key)
      else kept.set(key, value)
    },
    removeItem(key) {
      kept.delete(key)
      tried((area) => area.removeItem(key))
    },
  }
}
const local = openArea('localStorage')
const session = openArea('sessionStorage')

export const storage: Storage = {
  get(key) {
    const text = local.getItem(key)
    if (text === null) return ''
    try {
      return JSON.parse(text)
    } catch {
      return text // written by other hands than ours
    }
  },
  set: (key, value) => local.setItem(key, JSON.stringify(value ?? '')),
  remove: (key) => local.removeItem(key),
  onOtherTab(listener) {
    window.addEventListener('storage', ({ key, oldValue, newValue }) => {
      if (key && oldValue !== newValue) listener(key)
    })
  },
  tab() {
    const name = session.getItem(TAB) ?? Math.random().toString(36).slice(2)
    session.setItem(TAB, name)
    return name
  },
  hold(name) {
    own.add(name)
    let letGo = () => {}
    const end = new Promise<void>((resolve) => (letGo = resolve))
    void locks?.request(name, () => end)
    return () => {
      own.delete(name)
      letGo()
    }
  },
  async held() {
    const { held = [] } = (await locks?.query()) ?? {}
    return [...own, ...held.map(({ name }) => name!)]
  },
}
