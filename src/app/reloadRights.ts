import { events, pages } from '@/host'
import { appStore } from '@/store'
import { RIGHTS_REFUSED, RIGHTS_TOLD } from '@/common/http'

/** By then a page that asks the backend for something has its answer, which tells of new rights, too. */
const ANSWERED = 500

let running: Promise<unknown> | undefined

/** What somebody may do changes while the app is closed or open: tiles and buttons follow with his next tap. */
export function reloadRights(): void {
  const read = (isQuiet = false) => {
    if (!appStore.hasLogin || !appStore.companyId) return
    running ??= appStore
      .dispatch('user/updateCompanyInfo', isQuiet)
      .catch(() => {}) // told by the request layer
      .finally(() => (running = undefined))
  }
  let toldAt = 0
  events.on(RIGHTS_REFUSED, () => read())
  events.on(RIGHTS_TOLD, ({ rights, company }: { rights: string; company: string }) => {
    toldAt = Date.now()
    if (company === appStore.companyId && rights !== appStore.companyInfo.rights) read(true)
  })
  pages.beforePush(() => {
    const tapped = Date.now()
    setTimeout(() => toldAt < tapped && read(true), ANSWERED)
  })
  read()
}
