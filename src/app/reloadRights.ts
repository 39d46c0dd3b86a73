import { events } from '@/host'
import { appStore } from '@/store'
import { RIGHTS_REFUSED } from '@/common/http'

let running: Promise<unknown> | undefined

/** What somebody may do changes while the app is closed or open: tiles and buttons follow at the next start or refusal. */
export function reloadRights(): void {
  const read = () => {
    if (!appStore.hasLogin || !appStore.companyId) return
    running ??= appStore
      .dispatch('user/updateCompanyInfo')
      .catch(() => {}) // told by the request layer
      .finally(() => (running = undefined))
  }
  events.on(RIGHTS_REFUSED, read)
  read()
}
