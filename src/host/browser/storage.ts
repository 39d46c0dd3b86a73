import type { Storage } from '../contract'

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
}
