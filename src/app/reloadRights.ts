import { events } from '@/host'
import { appStore } from '@/store'
import { RIGHTS_REFUSED, RIGHTS_TOLD, toldByRequestLayer } from '@/common/http'

let running: Promise<unknown> | undefined

/** What somebody may do changes while the app is closed or open: tiles and buttons follow with the next answer of the backend. */
export function reloadRights(): void {
  const read = (isQuiet = false) => {
    if (!appStore.hasLogin || !appStore.companyId) return
    running ??= toldByRequestLayer(appStore.dispatch('user/updateCompanyInfo', isQuiet)).finally(
      () => (running = undefined),
    )
  }
  events.on(RIGHTS_REFUSED, () => read())
  events.on(RIGHTS_TOLD, ({ rights, company }: { rights: string; company: string }) => {
    if (company === appStore.companyId && rights !== appStore.companyInfo.rights) read(true)
  })
  read()
}
