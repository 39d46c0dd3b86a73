import type { Updates } from '../contract'
import { messages } from '../messages/state'

/** A version is known by the name of its first script. */
const script = (page: ParentNode) => page.querySelector('script[type=module][src]')?.getAttribute('src')

export const updates: Updates = {
  async check() {
    // Each start loads the newest version; only an app that stays open grows old.
    if (performance.now() < 60_000) return false
    const text = await (await fetch(window.location.pathname, { cache: 'no-store' })).text()
    const newest = script(new DOMParser().parseFromString(text, 'text/html'))
    if (!newest || newest === script(document)) return false
    const question = { title: '提示', content: '发现新版本，是否立即更新？', confirmText: '立即更新' }
    if ((await messages.ask(question)).confirmed) window.location.reload()
    return true
  },
}
