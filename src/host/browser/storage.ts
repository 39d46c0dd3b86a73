import type { Storage } from '../contract'

const TAB = 'tab'
// Pages that came over plain http have none, and then know only what they use themselves.
const locks = navigator.locks as LockManager | undefined
const own = new Set<string>()

export const storage: Storage = {
  get(key) {
    const text = localStorage.getItem(key)
    if (text === null) return ''
    try {
      return JSON.parse(text)
    } catch {
      return text // written by other hands than ours
    }
  },
  set: (key, value) => localStorage.setItem(key, JSON.stringify(value ?? '')),
  remove: (key) => localStorage.removeItem(key),
  onOtherTab(listener) {
    window.addEventListener('storage', ({ key, oldValue, newValue }) => {
      if (key && oldValue !== newValue) listener(key)
    })
  },
  tab() {
    const name = sessionStorage.getItem(TAB) ?? Math.random().toString(36).slice(2)
    sessionStorage.setItem(TAB, name)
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
