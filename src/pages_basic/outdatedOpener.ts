import { onUnload, usePage } from '@/host'

/**
 * Has the list that opened a form load anew once the form goes, or now if it has gone. To be called when a save has
 * ended, also with a refusal: that comes of changes which others have made, and the list does not know them yet.
 */
export function outdatedOpener(): () => void {
  const page = usePage()
  let outdated = false
  const tell = () => page.opener.emit('refreshData', {})
  onUnload(() => outdated && tell())
  return () => {
    outdated = true
    if (!page.isOpen()) tell()
  }
}
