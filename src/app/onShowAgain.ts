import { onShow } from '@/host'
import { freshList } from '@/common/http/changes'

/** A page that opens is shown once right after it has begun to read. */
const OPENING = 2000

/** Runs when the page comes into sight again: what it shows may be paid by now, by a colleague, or be last month's. */
export function onShowAgain(load: () => unknown): void {
  const fresh = freshList()
  let readAt = 0
  function seen(): void {
    fresh.loading()()
    readAt = Date.now()
  }
  seen()
  onShow(() => {
    if (!fresh.isStale() && Date.now() - readAt < OPENING) return
    seen()
    load()
  })
}
