import { events, pages } from '@/host'
import { getUserCompanys } from '@/api/user'
import { appStore } from '@/store'
import { common } from '@/common/common'
import { config } from '@/common/config'
import { clearDrafts, draftCompanies, keepDraftsOf } from '@/common/drafts'
import { COMPANY_LOST, toldByRequestLayer } from '@/common/http'

/** Whoever was taken off the team loads his account afresh, so that nothing of that company stays on his phone. */
export function leaveLostCompany(): void {
  events.on(COMPANY_LOST, async () => {
    const lost = appStore.companyId
    if (!(await appStore.dispatch('user/loadLoginUserInfo'))) return
    await pages.relaunch(config.route.home)
    // An order form writes its draft once more as it goes.
    clearDrafts(lost)
    if (!appStore.companyId) common.toCompany({ action: 'register' })
  })
  // It may have happened while another company was open.
  if (appStore.hasLogin && draftCompanies().some((company) => company !== appStore.companyId)) {
    void toldByRequestLayer(getUserCompanys()).then((reply) => reply && keepDraftsOf(reply.data.map(({ _id }) => _id)))
  }
}
