import { common } from '@/common/common'
import { errorRegistry } from '@/common/http'
import { requestId } from '@/common/http/requestId'
import { forPeople } from '@/common/http/transient'
import { cloud, type CloudResult, type ObjectFailure } from '@/host'

export const CAPTCHA_REQUIRED = 'uni-id-captcha-required'

export type SmsType = 'login-by-sms' | 'reset-pwd-by-sms' | 'set-pwd-by-sms' | 'bind-mobile-by-sms'
export type CaptchaScene = SmsType | 'login-by-pwd' | 'register'

/** Tells the backend which phone was shown a captcha; good for one start of the app. */
const client = common.guid()

type Shown = 'toast' | 'alert' | 'nothing'

/** Tells the user of a failure; a session that has ended leads to the login, as everywhere. */
function report({ errCode, message }: ObjectFailure, shown: Shown): void {
  if (shown === 'nothing') return
  const handler = errorRegistry.getError(errCode)
  if (handler) return handler({ code: errCode, message, data: {} })
  const text = forPeople(message)
  if (shown === 'alert' && errCode !== CAPTCHA_REQUIRED) void common.alert(text)
  else common.msg(text, 3000)
}

/**
 * Calls an operation of the account service. A repeat after a lost reply carries the same id, so a second tap signs
 * in instead of making another account. The captcha does not count, since a form that failed shows a new one.
 */
async function account(method: string, argument: object = {}, shown: Shown = 'toast'): Promise<CloudResult> {
  const call = requestId(['uni-id-co', method, { ...argument, captcha: undefined }])
  try {
    const result = await cloud.object('uni-id-co', { requestId: call.id })[method]!({ ...argument, client })
    // A login has ended when the account is loaded too: until then the same form takes up the same session again.
    if (result.token) call.unanswered()
    // Reads leave alone what was lent to a lost registration.
    else call.answered(!method.startsWith('get'))
    return result
  } catch (error) {
    const failure = error as ObjectFailure
    if (failure.errCode) call.answered(false)
    else call.unanswered()
    report(failure, shown)
    throw failure
  }
}

export interface PasswordLogin {
  username?: string
  mobile?: string
  password: string
  captcha: string
}

export interface SmsProof {
  mobile: string
  code: string
  captcha: string
}

export interface Registration {
  username: string
  nickname: string
  password: string
  password2: string
  captcha: string
}

export interface AccountInfo {
  isUsernameSet: boolean
  isPasswordSet: boolean
  isMobileBound: boolean
  isWeixinBound: boolean
}

export const login = (form: PasswordLogin) => account('login', form)
export const loginBySms = (form: SmsProof) => account('loginBySms', form)
export const registerUser = (form: Registration) => account('registerUser', form)
export const resetPwdBySms = (form: SmsProof & { password: string }) => account('resetPwdBySms', form)
export const getAccountInfo = () => account('getAccountInfo') as Promise<AccountInfo & CloudResult>
export const bindMobileBySms = (form: SmsProof) => account('bindMobileBySms', form)
export const bindMobileByUniverify = (result: CloudResult) => account('bindMobileByUniverify', result)
export const updatePwd = (form: { oldPassword: string; newPassword: string }) => account('updatePwd', form, 'alert')
export const setPwd = (form: Omit<SmsProof, 'mobile'> & { password: string }) => account('setPwd', form, 'alert')
export const closeAccount = () => account('closeAccount')
export const logout = () => account('logout', {}, 'nothing')
export const setPushCid = (pushClientId: string) => account('setPushCid', { pushClientId }, 'nothing')

export const sendSmsCode = (form: { mobile: string; type: SmsType; captcha: string }) => account('sendSmsCode', form)

/** The address of a new picture. */
export const getImageCaptcha = async (scene: CaptchaScene): Promise<string> =>
  (await account('getImageCaptcha', { scene }, 'nothing')).picture
