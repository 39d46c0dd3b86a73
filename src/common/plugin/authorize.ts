/*
 * Decides what the user may do, at three points: phone permissions before a device function runs,
 * login and company before a page opens, and roles or permission codes inside a page. Installing
 * the plugin hooks the first two into the host and offers the checks of the third as global
 * properties and as the `permission` directive. The session in appStore is the state they all
 * judge by, apart from the phone permissions. A further hook reloads the tab once another tab has
 * changed that session.
 */
import type { App } from 'vue'
import { device, events, pages, storage, type Failure } from '@/host'
import { appStore } from '@/store'
import type { AppMode } from '@/records/session'
import { common, inAddress } from '../common'
import { config } from '../config'
import { confirm } from '../confirm'
import type { PermissionCode } from '../permissions'

/** Why the app needs a permission, told before the phone's system asks for it. */
const androidPermissionTips: Record<string, { title: string; content: string }> = {
  'android.permission.CAMERA': {
    title: '拍摄权限说明',
    content:
      '便于您使用该功能拍摄商品照片/扫描条码、客户门头照/个人头像、收/付款凭证等信息，请您确认授权，否则无法使用该功能',
  },
  'android.permission.READ_EXTERNAL_STORAGE': {
    title: '相册读取权限说明',
    content: '便于您使用该功能上传商品照片、客户门头照/个人头像，收/付款凭证等，请您确认授权，否则无法使用该功能',
  },
  'android.permission.WRITE_EXTERNAL_STORAGE': {
    title: '相册写入权限说明',
    content: '便于您使用该功能保存商品图片、客户照片、系统图片至本地相册等，请您确认授权，否则无法使用该功能',
  },
  'android.permission.CALL_PHONE': {
    title: '拨打电话权限说明',
    content: '便于您使用该功能拨打客服电话、您的客户电话，请您确认授权，否则无法使用该功能',
  },
  'android.permission.ACCESS_FINE_LOCATION': {
    title: '定位权限说明',
    content: '便于您根据当前位置检索附近的客户或门店，计算位置距离，规划最佳路线，请您确认授权，否则无法使用该功能。',
  },
  'android.permission.RECORD_AUDIO': {
    title: '麦克风权限说明',
    content: '便于您使用该功能进行语音识别、语音开单等，请您确认授权，否则无法使用该功能',
  },
}

const openAppSettings = (): Promise<void> => device.openSettings()

/**
 * True means go ahead: on iOS, when the permission is already granted, or when the user agrees to
 * the explanation. Each permission passed in needs an entry in androidPermissionTips, because the
 * lookup is asserted to succeed.
 */
async function checkAndroidPermission(permission: string): Promise<boolean> {
  if (common.isApp('ios') || (await device.allowed(permission))) return true
  return confirm(androidPermissionTips[permission]!)
}

function installPermissionChecks(): void {
  // Only builds the check; the questions come when the device function is used. They are put one
  // after the other, and the first refusal ends them.
  const needs =
    (...names: string[]) =>
    async () => {
      for (const name of names) if (!(await checkAndroidPermission(`android.permission.${name}`))) return false
      return true
    }
  const camera = () =>
    common.getEnv().brand.toLowerCase() === 'huawei' ? needs('CAMERA', 'READ_EXTERNAL_STORAGE')() : needs('CAMERA')()
  device.intercept('pictures.pick', { before: camera, failed: explainRefusal })
  device.intercept('codes.scan', { before: camera, failed: explainRefusal })
  device.intercept('pictures.saveToAlbum', { before: needs('WRITE_EXTERNAL_STORAGE') })
  device.intercept('device.call', { before: needs('CALL_PHONE') })
  device.intercept('place.current', { before: needs('ACCESS_FINE_LOCATION') })
}

/** Leads a user who has refused the camera or the album to the place where he can allow it. */
async function explainRefusal(failure: Failure & { errCode?: number }): Promise<void> {
  const refusedByAndroid = common.isApp('android') && /^\w+:fail No Permission$/.test(failure.message)
  const refusedCamera = failure.errCode === 2 && failure.message.endsWith('No filming permission')
  // Failures of another kind get no prompt here.
  if (!refusedByAndroid && !refusedCamera) return
  const question =
    refusedCamera || failure.code === 11
      ? { title: '无法访问摄像头', content: '当前无摄像头访问权限，建议前往设置' }
      : { title: '无法访问相册', content: '当前无系统相册访问权限，建议前往设置' }
  if (await confirm({ ...question, confirmText: '前往设置' })) await openAppSettings()
}

/**
 * A pattern is tried as plain text first, then as a regular expression that ignores case. The
 * first test serves entries with special characters: '/login?from' as an expression makes the n
 * optional and wouldn't match its own text. An entry must still be a valid expression, or building
 * it throws.
 */
const matches = (patterns: string[], address: string): boolean =>
  patterns.some((pattern) => address.includes(pattern) || new RegExp(pattern, 'i').test(address))

async function askForLogin(): Promise<void> {
  if (await confirm('您当前未登录，请登录后使用！')) common.delay(100, () => common.toLogin())
}

async function askForCompany(): Promise<void> {
  const question = {
    title: '您未加入任何商户',
    content: ' 1.如果你是老板，可以注册商户后使用。\r\n 2.如果你是员工，请您的团队邀请你加入后使用。',
    confirmText: '去注册',
  }
  if (await confirm(question)) void pages.push(config.route.register)
}

/** Lets a page open only for those who may see it: outside the lists it takes a login, then a company. */
function installNavigateGuard(): void {
  pages.beforePush((address) => {
    if (matches(config.user_auth_excludes, address)) return true
    // Login comes before company, since companyId means nothing without a user. The push is
    // refused at once, and the prompt runs on its own.
    if (!appStore.hasLogin) {
      void askForLogin()
      return false
    }
    if (matches(config.tenant_auth_excludes, address) || appStore.companyId) return true
    void askForCompany()
    return false
  })
  pages.onPushFailed(({ message }) => {
    if (message.includes('is not found')) void pages.push(`${config.route.error}?errMsg=${inAddress(message)}`)
  })
}

/** Two browser tabs share one session: when one changes it, the other starts anew instead of writing into the wrong company. */
function followOtherTabs(): void {
  // One switch of account can touch both keys; the flag keeps the prompt from appearing twice. The
  // reload resets it.
  let told = false
  storage.onOtherTab((key) => {
    if (told || (key !== 'uni-id-company-id' && key !== 'uni-id-userInfo')) return
    told = true
    events.emit('session-changed-elsewhere')
    void common.alert('您已在其他窗口切换了账号或商户，页面将重新加载').finally(() => {
      // A reload keeps the hash, so without this the tab would return to the page it was on.
      window.location.hash = ''
      window.location.reload()
    })
  })
}

/**
 * One match is enough. `[wanted].flat()` turns both 'a' and ['a', 'b'] into a plain list; a
 * missing list or an empty `wanted` gives false.
 */
const holds = <T>(list: readonly T[] | undefined, wanted: T | readonly T[]): boolean =>
  [wanted].flat().some((item) => list?.includes(item as T))

/**
 * The creator of the company passes for any role id.
 */
export const $hasRole = (roleId: string): boolean =>
  appStore.companyInfo.role === 'creator' || holds(appStore.companyInfo.role_ids, roleId)

export const $hasAdmin = (): boolean =>
  appStore.userInfo._id === appStore.companyInfo.create_uid || $hasRole('manager-admin')

/** True for any of the codes; also while there is no login or company, because their prompts come first. */
export const $hasPermission = (code: PermissionCode | readonly PermissionCode[]): boolean =>
  !appStore.hasLogin || !appStore.companyId || $hasAdmin() || holds(appStore.companyInfo.permissions, code)

/** Whether a record belongs to this member, given its owner's id or several. */
export const $hasDataPermission = (owner: string | readonly string[]): boolean => {
  const { create_uid, member_id } = appStore.companyInfo
  // Unset ids are dropped, or a record with an empty owner would match a member whose own id is
  // empty.
  const own = [appStore.userInfo._id, create_uid, member_id].filter((id) => id !== undefined && id !== '')
  return $hasAdmin() || holds(own, owner)
}

export const $hasAppMode = (mode: AppMode): boolean => appStore.appMode === mode

export const checks = { $hasAdmin, $hasRole, $hasPermission, $hasDataPermission, $hasAppMode }

export const authorizePlugin = {
  install(app: App): void {
    installPermissionChecks()
    installNavigateGuard()
    followOtherTabs()
    Object.assign(app.config.globalProperties, checks)
    app.directive('permission', {
      mounted(element: HTMLElement, { value }: { value: PermissionCode | PermissionCode[] }) {
        if (!$hasPermission(value)) element.remove()
      },
    })
  },
}
