/** What phone and backend ask of numbers, names, passwords and codes. Blanks at the ends are cut before. */

export const isMobile = (text: string): boolean => /^1\d{10}$/.test(text)
/** Digits alone, also of those that a Chinese keyboard types wide: "１３ ９" is 139. */
export const digitsOf = (text: string): string => text.normalize('NFKC').replace(/\D/g, '')
/** A phone number as people write it, "+86 139 0000-0002" or "8613900000002", without its country. */
export const phoneDigitsOf = (text: string): string =>
  digitsOf(text.normalize('NFKC').replace(/^\s*((\+|00)86|86(?=\D*1))/, ''))
/** The mobile number that a text is, "" for any other. */
export const mobileOf = (text: string): string => (isMobile(phoneDigitsOf(text)) ? phoneDigitsOf(text) : '')
export const isSmsCode = (text: string): boolean => /^\d{6}$/.test(text)
export const isCaptcha = (text: string): boolean => text.length === 4

/** Why a new password will not do, "" when it will. */
export const passwordFault = (password: string): string =>
  /^\S.{6,14}\S$/.test(password) ? '' : '密码为8 - 16位，首尾不能有空格'

/** Why a user name will not do, "" when it will. Logging in takes what looks like a mobile number for one. */
export function usernameFault(username: string): string {
  if (!/^[a-z\d]{3,32}$/i.test(username)) return '用户名为3 - 32位字母或数字'
  return mobileOf(username) ? '用户名不能是手机号' : ''
}
