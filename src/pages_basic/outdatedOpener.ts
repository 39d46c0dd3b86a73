import { onUnload, usePage } from '@/host'

/**
 * Has the list that opened a form load anew once the form goes. To be called after a save, and also after a refusal:
 * that comes of changes which others have made, and the list does not know them yet.
 */
export function outdatedOpener(): () => void {
  const page = usePage()
  let outdated = false
  onUnload(() => outdated && page.opener.emit('refreshData', {}))
  return () => (outdated = true)
}
