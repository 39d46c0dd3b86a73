/*
 * Explains a phone permission to the user before the feature that needs it runs, and leads him to
 * the settings after certain refusals. Nothing is hooked in until `installPermissionChecks` is
 * called. From then on a check runs before each intercepted device action, and for picking
 * pictures and scanning codes a failure also goes to `explainRefusal`.
 */
import { device, type Failure } from '@/host'
import { common } from '@/common/common'
import { confirm } from '@/common/confirm'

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
 * True at once on iOS or when the permission is already held. Otherwise the result is the user's
 * answer to the explanation, not the system's grant. Each name needs an entry in the table,
 * because the `!` hides a missing one from the compiler.
 */
async function checkAndroidPermission(permission: string): Promise<boolean> {
  if (common.isApp('ios') || (await device.allowed(permission))) return true
  return confirm(androidPermissionTips[permission]!)
}

export function installPermissionChecks(): void {
  const needs =
    (...names: string[]) =>
    async () => {
      // Asks one after another and stops at the first no: if CAMERA is declined,
      // READ_EXTERNAL_STORAGE is not asked for.
      for (const name of names) if (!(await checkAndroidPermission(`android.permission.${name}`))) return false
      return true
    }
  // A function of its own, so that the brand is read when the action runs and not at installation.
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
  // Other failures end here without a question. On Android 'scan:fail No Permission' passes,
  // 'scan:fail cancel' does not.
  if (!refusedByAndroid && !refusedCamera) return
  const question =
    refusedCamera || failure.code === 11
      ? { title: '无法访问摄像头', content: '当前无摄像头访问权限，建议前往设置' }
      : { title: '无法访问相册', content: '当前无系统相册访问权限，建议前往设置' }
  if (await confirm({ ...question, confirmText: '前往设置' })) await openAppSettings()
}
