/*
 * Guards a page twice: the permission is checked once, when the mixin is called, and the login
 * each time the page shows.
 */
import { onShow, pages } from '@/host'
import { appStore } from '@/store'
import { common } from '../common'
import { confirm } from '../confirm'
import type { PermissionCode } from '../permissions'
import { $hasAdmin, $hasPermission } from '../plugin/authorize'
import { routes } from '../routes'

/** Turns away a member without the page's permission, and asks a logged-out user to log in. */
export function pagePermissionMixin(permission?: PermissionCode | PermissionCode[] | 'admin') {
  // Without a permission nobody is turned away. A refusal does not end the function: the login
  // check below is registered all the same.
  if (permission && !(permission === 'admin' ? $hasAdmin() : $hasPermission(permission))) {
    common.toHome()
    common.delay(1000, () => common.msg('无访问权限'))
  }

  async function askForLogin() {
    if (await confirm('您未登陆，请登陆后操作！')) common.delay(200, () => common.toLogin())
  }
  // Answers at once with the present state; the question runs on its own, so a caller must stop on
  // false.
  function checkLogin(): boolean {
    if (!appStore.hasLogin) void askForLogin()
    return appStore.hasLogin
  }

  // Asks nothing: a logged-out user is sent straight to the page.
  function forceCheckLogin(page = routes.app.home): boolean {
    if (!appStore.hasLogin) void pages.relaunch(page)
    return appStore.hasLogin
  }

  onShow(checkLogin)
  return { checkLogin, forceCheckLogin }
}
