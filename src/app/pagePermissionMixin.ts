import { watch } from 'vue'
import { onShow, pages, usePage } from '@/host'
import { appStore } from '@/store'
import { common } from '@/common/common'
import { askForLogin } from '@/common/loginQuestion'
import type { PermissionCode } from '@/common/permissions'
import { $hasAdmin, $hasPermission } from './authorize'
import { routes } from '@/common/routes'

/**
 * Turns a member without the page's permission back to where he was, with what he had entered there, and asks a
 * logged-out user to log in. Rights that were taken away show with the first refusal, when the page stands already:
 * it would stay behind without anything that it may show.
 */
export function pagePermissionMixin(permission?: PermissionCode | PermissionCode[] | 'admin') {
  const page = usePage()
  const isRefused = () => !!permission && !(permission === 'admin' ? $hasAdmin() : $hasPermission(permission))
  const tell = () => common.delay(1000, () => common.msg('无访问权限'))
  const turnBack = () => void (isRefused() && page.goBack() && tell())
  /** For what only the record itself tells. */
  function refuse(): void {
    page.leave()
    tell()
  }
  if (isRefused()) {
    refuse()
  } else if (permission) {
    watch(isRefused, turnBack)
    // Those below the page that was refused are seen only now.
    onShow(turnBack)
  }

  function checkLogin(): boolean {
    if (!appStore.hasLogin) void askForLogin('您未登陆，请登陆后操作！', 200)
    return appStore.hasLogin
  }

  function forceCheckLogin(page = routes.app.home): boolean {
    if (!appStore.hasLogin) void pages.relaunch(page)
    return appStore.hasLogin
  }

  onShow(checkLogin)
  return { checkLogin, forceCheckLogin, refuse }
}
