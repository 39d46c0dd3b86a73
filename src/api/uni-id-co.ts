/*
 * Gives typed forms to the account service: signing in and out, registering, passwords, text
 * message codes and binding a phone. Each function hands a method name and its payload to
 * `account`, so the strings must match the service's method names exactly.
 */
import { account } from '@/common/http/accountService'
import type { CloudResult } from '@/host'

export { CAPTCHA_REQUIRED } from '@/common/http/accountService'

export type SmsType = 'login-by-sms' | 'reset-pwd-by-sms' | 'set-pwd-by-sms' | 'bind-mobile-by-sms'
/**
 * Takes in all of `SmsType`, so a new kind of text message becomes a captcha scene by itself, and
 * one string can serve for both the picture and the message.
 */
export type CaptchaScene = SmsType | 'login-by-pwd' | 'register'

/**
 * The type lets both `username` and `mobile` be missing, so the caller has to fill in the one the
 * user typed.
 */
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
/**
 * The cast only tells the compiler which fields to expect; nothing checks at run time that they
 * came.
 */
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
