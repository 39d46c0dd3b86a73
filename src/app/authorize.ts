import type { AppMode } from '@/records/session'
import { appStore } from '@/store'
import type { RuleUser } from '@/common/orders/rules'
import type { PermissionCode } from '@/common/permissions'
import { ADMINISTRATOR, giveWork } from '@/common/rights'

const holds = <T>(list: readonly T[] | undefined, wanted: T | readonly T[]): boolean =>
  [wanted].flat().some((item) => list?.includes(item as T))

export const $hasRole = (roleId: string): boolean =>
  appStore.companyInfo.role === 'creator' || holds(appStore.companyInfo.role_ids, roleId)

export const $hasAdmin = (): boolean =>
  appStore.userInfo._id === appStore.companyInfo.create_uid || $hasRole(ADMINISTRATOR)

/** True for any of the codes; also while there is no login or company, because their prompts come first. */
export const $hasPermission = (code: PermissionCode | readonly PermissionCode[]): boolean =>
  !appStore.hasLogin || !appStore.companyId || $hasAdmin() || holds(appStore.companyInfo.permissions, code)

/** Whether this member looks into any warehouse: without one he is told of no stock at all. */
export const seesStock = (): boolean =>
  !appStore.hasLogin || $hasAdmin() || !!appStore.companyInfo.permissions?.some((code) => code.startsWith('wh-'))

/** Whether a record belongs to this member, given its owner's id or several. */
export const $hasDataPermission = (owner: string | readonly string[]): boolean => {
  const { create_uid, member_id } = appStore.companyInfo
  const own = [appStore.userInfo._id, create_uid, member_id].filter((id) => id !== undefined && id !== '')
  return $hasAdmin() || holds(own, owner)
}

/** Whether this member waits for a role. */
export const isWithoutWork = (): boolean => {
  const { role_ids = [], permissions = [], _id } = appStore.companyInfo
  return !!_id && !$hasAdmin() && !giveWork(role_ids, permissions)
}

export const $hasAppMode = (mode: AppMode): boolean => appStore.appMode === mode

/** This member as the rules of document actions know him. */
export const ruleUser: RuleUser = {
  get isAdmin() {
    return $hasAdmin()
  },
  holds: $hasPermission,
  owns: $hasDataPermission,
}

export const checks = { $hasAdmin, $hasRole, $hasPermission, $hasDataPermission, $hasAppMode }
