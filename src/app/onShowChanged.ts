import { onShow } from '@/host'
import { freshList } from '@/common/http/changes'

/** Runs when the page comes into sight again after something was saved: what it shows may be paid by now. */
export function onShowChanged(load: () => unknown): void {
  const fresh = freshList()
  const seen = () => fresh.loading()()
  seen()
  onShow(() => {
    if (!fresh.isStale()) return
    seen()
    load()
  })
}
