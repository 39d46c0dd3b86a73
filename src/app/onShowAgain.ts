import { onShow } from '@/host'
import { freshList } from '@/common/http/changes'
import { onNextDay } from './onNextDay'

/** A page that opens is shown once right after it has begun to read. */
const OPENING = 2000

/** Runs when the page comes into sight again, or stays there overnight: what it shows may be paid by now, or be last month's. */
export function onShowAgain(load: () => unknown): void {
  const fresh = freshList()
  let readAt = 0
  function seen(): void {
    fresh.loading()()
    readAt = Date.now()
  }
  seen()
  function look(): void {
    if (!fresh.isStale() && Date.now() - readAt < OPENING) return
    seen()
    load()
  }
  onShow(look)
  onNextDay(look)
}
