/*
 * Answers the account service: captchas, SMS codes, sign-in, registration, passwords, the bound
 * number and closing an account. Slow work such as hashing or drawing happens in before, whose
 * result reaches run as its third argument; run then checks and writes without awaiting anything.
 * The database may change between the two, so login and updatePwd compare the stored password
 * again in run. Refusals that must leave a trace, such as a counted failure or a spent captcha,
 * are returned through refuseAndKeep.
 */
import { changePassword, closeAccount as close, createAccount, findAccount } from '../accounts/accounts.ts'
import { drawCaptcha, randomLetters } from '../accounts/captcha.ts'
import { captchaFault, captchaScenes, keepCaptcha, newSmsCode, smsCodeFault, smsTypes } from '../accounts/codes.ts'
import { countFailure, forgetFailures, isGuessed, isLocked } from '../accounts/failures.ts'
import { checkLimit, countUse } from '../accounts/limits.ts'
import { hashPassword, isPassword } from '../accounts/passwords.ts'
import { endSession, openSession } from '../accounts/sessions.ts'
import { bindMembers } from '../accounts/binding.ts'
import { action, refuse, refuseAndKeep } from '../action.ts'
import type { Database } from '../database/index.ts'
import { dropAvatar } from '../files/accountFiles.ts'
import { id, object, oneOf, text } from '../input.ts'
import { isMobile, passwordFault, usernameFault } from '../shared.ts'

/** With a captcha's text comes the phone that was shown the picture. */
const proof = { captcha: text(8), client: id }
const mobile = text(20).refine(isMobile, '手机号码格式不正确')
const smsProof = { mobile, code: text(6), ...proof }
/**
 * Only new passwords meet these rules; one typed at sign-in is held against the stored hash alone,
 * whatever its form.
 */
const newPassword = text(64).superRefine((password, { addIssue }) => {
  const message = passwordFault(password)
  if (message) addIssue({ code: 'custom', message })
})

/**
 * Opens a session without any check of its own, so call it only after the password, code or
 * captcha has held.
 */
const signedIn = (db: Database, account: string, now: number) => ({ uid: account, ...openSession(db, account, now) })

export const getImageCaptcha = action({
  access: 'none',
  input: object({ scene: oneOf(captchaScenes), client: id }),
  async before({ address, now }) {
    // Limit and count stand together before the await, so requests that overlap while drawing
    // already see each other's use.
    checkLimit('captcha', address, now)
    countUse('captcha', address, now)
    const letters = randomLetters()
    return { letters, picture: await drawCaptcha(letters) }
  },
  run({ db, now, send }, { scene, client }, { letters, picture }) {
    // The letters go to the store and the outbox; the reply carries the picture alone.
    keepCaptcha(db, scene, client, letters, now)
    send({ kind: 'captcha', to: scene, text: letters })
    return { picture: `data:image/png;base64,${picture.toString('base64')}` }
  },
})

export const sendSmsCode = action({
  access: 'none',
  writes: true,
  input: object({ mobile, type: oneOf(smsTypes), ...proof }),
  run({ db, now, address, send }, { mobile, type, ...proof }) {
    checkLimit('sms', address, now)
    const fault = captchaFault(db, type, { ...proof, address }, now)
    if (fault) return refuseAndKeep(...fault)
    const message = newSmsCode(db, type, mobile, now)
    // For a refusal newSmsCode gives a list with the arguments of refuseAndKeep, otherwise the
    // message to send.
    if (Array.isArray(message)) return refuseAndKeep(...message)
    // Only a message that goes out is counted: a wrong captcha or a number that still has to wait
    // leaves the allowance of the address as it was.
    countUse('sms', address, now)
    send(message)
    return {}
  },
})

export const login = action({
  access: 'none',
  writes: true,
  input: object({ username: text(64), mobile: text(11), password: text(64), ...proof }),
  async before({ db, address }, { username, mobile, password }) {
    const name = username || mobile
    // A number typed with blanks arrives as a name.
    const account = findAccount(db, isMobile(name) ? 'mobile' : 'username', name)
    // An unknown name goes through isPassword too, with undefined for the hash. It reaches run
    // just as a wrong password does, so both get the same reply.
    return (await isPassword(address, password, account?.password)) ? account : undefined
  },
  run({ db, now, address }, { username, mobile, ...proof }, account) {
    // Failures are counted under what was typed, not under an account, so an unknown name comes to
    // need a captcha just like a known one.
    const name = username || mobile
    const guessed = isGuessed(db, name, now)
    const fault = guessed ? captchaFault(db, 'login-by-pwd', { ...proof, address }, now) : undefined
    if (fault) return refuseAndKeep(...fault)
    // The hash was checked in before; if the password has changed or the account has gone since,
    // the stored one differs and the sign-in fails.
    if (!account || findAccount(db, 'id', account.id)?.password !== account.password) {
      countFailure(db, name, now)
      // Asks for a captcha on the very failure that crosses the line. When that is the third,
      // guessed was still false and isGuessed is now true; at the fourth guessed is true already,
      // and the plain code goes out.
      const next = !guessed && isGuessed(db, name, now) ? 'uni-id-captcha-required' : undefined
      return refuseAndKeep('用户名或密码错误', next)
    }
    forgetFailures(db, name)
    return signedIn(db, account.id, now)
  },
})

/** An unknown number gets an account of its own. */
export const loginBySms = action({
  access: 'none',
  writes: true,
  input: object(smsProof),
  run({ db, now, address }, { mobile, ...proof }) {
    const fault = smsCodeFault(db, 'login-by-sms', { mobile, ...proof, address }, now)
    if (fault) return refuseAndKeep(...fault)
    // The code has held by now, so no account is made for an unproven number. An empty password
    // means that none is set, which is how getAccountInfo and updatePwd read it.
    const account =
      findAccount(db, 'mobile', mobile)?.id ??
      createAccount(db, { username: null, mobile, password: '', nickname: '' }, now)
    bindMembers(db, account, mobile)
    return signedIn(db, account, now)
  },
})

export const registerUser = action({
  access: 'none',
  writes: true,
  input: object({ username: text(64), nickname: text(32), password: newPassword, ...proof }),
  before({ address }, { username, password }) {
    const fault = usernameFault(username)
    // A faulty username is refused before the cost of a hash is spent.
    if (fault) refuse(fault)
    return hashPassword(address, password)
  },
  run({ db, now, address }, { username, nickname, ...proof }, password) {
    const fault = captchaFault(db, 'register', { ...proof, address }, now)
    if (fault) return refuseAndKeep(...fault)
    // Comes after the captcha, so each question whether a name is taken costs a captcha.
    if (findAccount(db, 'username', username)) return refuseAndKeep('该用户名已存在，请换一个')
    return signedIn(db, createAccount(db, { username, mobile: null, password, nickname }, now), now)
  },
})

export const resetPwdBySms = action({
  access: 'none',
  writes: true,
  input: object({ password: newPassword, ...smsProof }),
  before: ({ address }, { password }) => hashPassword(address, password),
  run({ db, now, address }, { mobile, code, captcha, client }, password) {
    const fault = smsCodeFault(db, 'reset-pwd-by-sms', { mobile, code, captcha, client, address }, now)
    if (fault) return refuseAndKeep(...fault)
    // Only who reads the number's messages learns whether it has an account.
    const account = findAccount(db, 'mobile', mobile)
    if (!account) return refuseAndKeep('该手机号未绑定账号')
    // Without a token no session is spared; setPwd hands over its own.
    changePassword(db, account.id, password)
    forgetFailures(db, mobile)
    // login counts failures per typed name, so the number and the username are cleared separately;
    // otherwise the owner could still be asked for a captcha under one of them.
    if (account.username) forgetFailures(db, account.username)
    return {}
  },
})

export const getAccountInfo = action({
  access: 'login',
  run({ db, account }) {
    const { username, mobile, password } = findAccount(db, 'id', account)!
    return { isUsernameSet: !!username, isPasswordSet: !!password, isMobileBound: !!mobile, isWeixinBound: false }
  },
})

export const bindMobileBySms = action({
  access: 'login',
  writes: true,
  input: object(smsProof),
  run({ db, account, now, address }, { mobile, ...proof }) {
    const fault = smsCodeFault(db, 'bind-mobile-by-sms', { mobile, ...proof, address }, now)
    if (fault) return refuseAndKeep(...fault)
    const holder = findAccount(db, 'mobile', mobile)
    // Binding a number again to the account that already holds it is let through.
    if (holder && holder.id !== account) return refuseAndKeep('该手机号已绑定其他账号')
    db.run('update account set mobile = :mobile where id = :account', { account, mobile })
    bindMembers(db, account, mobile)
    return {}
  },
})

/** Only the phone operator can vouch for a number, and this server has no line to him. */
export const bindMobileByUniverify = action({
  access: 'login',
  run: () => refuse('暂不支持一键绑定，请使用短信验证码'),
})

export const updatePwd = action({
  access: 'login',
  writes: true,
  input: object({ oldPassword: text(64), newPassword }),
  async before({ db, account, address }, { oldPassword, newPassword }) {
    const { password } = findAccount(db, 'id', account)!
    if (!password) refuse('您还没有设置密码，请用短信验证码设置')
    const right = await isPassword(address, oldPassword, password)
    // Empty strings stand for a wrong old password. The stored one is not empty past the check
    // above, so the comparison in run fails and the guess is counted there.
    return { old: right ? password : '', password: right ? await hashPassword(address, newPassword) : '' }
  },
  run({ db, account, now }, _, { old, password }) {
    // A phone left on the counter must not find out the password.
    // No name that somebody types begins like this.
    const guesses = `\nchange ${account}`
    // The lock is tested first, so the right password is refused too while it lasts, and a try
    // made then is not counted.
    if (isLocked(db, guesses, now)) refuse('旧密码错误次数过多，请一小时后再试，或用短信验证码设置')
    if (findAccount(db, 'id', account)!.password !== old) {
      countFailure(db, guesses, now)
      return refuseAndKeep('旧密码错误')
    }
    forgetFailures(db, guesses)
    changePassword(db, account, password)
    return {}
  },
})

/** The account's own number vouches for its owner; he stays signed in here, and nowhere else. */
export const setPwd = action({
  access: 'login',
  writes: true,
  input: object({ password: newPassword, code: text(6), ...proof }),
  before: ({ address }, { password }) => hashPassword(address, password),
  run({ db, account, token, now, address }, { code, captcha, client }, password) {
    const { mobile } = findAccount(db, 'id', account)!
    if (!mobile) refuse('请先绑定手机号')
    const fault = smsCodeFault(db, 'set-pwd-by-sms', { mobile, code, captcha, client, address }, now)
    if (fault) return refuseAndKeep(...fault)
    // The token names the one session that survives the change.
    changePassword(db, account, password, token)
    return {}
  },
})

export const closeAccount = action({
  access: 'login',
  writes: true,
  run({ db, account, removeFile }) {
    // The empty url stands for no new picture, where updateUserInfo passes one. This comes before
    // close, which ends the account that dropAvatar works on.
    dropAvatar(db, account, '', removeFile)
    close(db, account)
    return {}
  },
})

/** A token that is already dead has nothing left to end. */
export const logout = action({
  access: 'none',
  run({ db, token }) {
    endSession(db, token)
    return {}
  },
})

export const setPushCid = action({
  access: 'login',
  writes: true,
  input: object({ pushClientId: id }),
  run({ db, account }, { pushClientId }) {
    // One phone belongs to the account that used it last.
    db.run(`update account set data = json_remove(data, '$.push') where data ->> 'push' = :pushClientId`, {
      pushClientId,
    })
    // Must come second: when the phone already belongs to this account, the update above has just
    // removed its entry, and in the other order the account would end up without one.
    db.run(`update account set data = json_set(data, '$.push', :pushClientId) where id = :account`, {
      account,
      pushClientId,
    })
    return {}
  },
})
