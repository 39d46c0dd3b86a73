/*
 * Installing the plugin starts the app-wide listeners and guards once, then gives templates the
 * permission checks, as global properties and as a `permission` directive.
 */
import type { App } from 'vue'
import { leaveLostCompany } from './companyLost'
import { installPermissionChecks } from './devicePermissions'
import { installMapPictures } from './mapPictures'
import { installNavigateGuard } from './navigateGuard'
import { installObstacles } from './obstacles'
import { followOtherTabs } from './otherTabs'
import { reloadRights } from './reloadRights'
import { $hasPermission, checks } from './authorize'
import type { PermissionCode } from '@/common/permissions'

/** What runs beside the pages from the start on: guards, rights, other tabs, lost companies. */
export const appPlugin = {
  install(app: App): void {
    installPermissionChecks()
    installNavigateGuard()
    installMapPictures()
    followOtherTabs()
    leaveLostCompany()
    installObstacles()
    reloadRights()
    Object.assign(app.config.globalProperties, checks)
    app.directive('permission', {
      // The check runs at mounting only: rights that change later neither take the element away
      // nor bring it back.
      mounted(element: HTMLElement, { value }: { value: PermissionCode | PermissionCode[] }) {
        if (!$hasPermission(value)) element.remove()
      },
    })
  },
}
