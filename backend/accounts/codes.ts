import { createHmac, randomBytes, randomInt } from 'node:crypto'
import { newId, type Database } from '../database/index.ts'
import type { Message } from '../outbox/index.ts'
import { checkLimit, countUse } from './limits.ts'

const MINUTE = 60_000
const LIFETIME = 5 * MINUTE
const RESEND_AFTER = MINUTE
const MOST_A_DAY = 10
const TRIES = 5
const TRIES_WITHOUT_CAPTCHA = 2

/** What an SMS code is good for, in the words of the message. */
const SMS_TYPES = {
  'login-by-sms': '登录',
  'reset-pwd-by-sms': '重置密码',
  'set-pwd-by-sms': '设置密码',
  'bind-mobile-by-sms': '绑定手机号',
}
export type SmsType = keyof typeof SMS_TYPES
export type CaptchaScene = SmsType | 'login-by-pwd' | 'register'
export const smsTypes = Object.keys(SMS_TYPES) as SmsType[]
export const captchaScenes: CaptchaScene[] = ['login-by-pwd', 'register', ...smsTypes]

/** Text and code of a refusal. */
export type Fault = [text: string, code?: string]

/** The text of a captcha with the phone that was shown the picture. */
export interface CaptchaProof {
  captcha: string
  client: string
  /** The network address that the answer came from. */
  address: string
}

// So short a text is found behind any plain hash. With a key that only this process knows, a copy of the database
// tells nothing; after a restart people ask for a new code.
const key = randomBytes(32)
const seal = (...parts: string[]) => createHmac('sha256', key).update(JSON.stringify(parts)).digest('base64url')

export function keepCaptcha(db: Database, scene: CaptchaScene, client: string, text: string, now: number): void {
  db.run('delete from captcha where ends < :now', { now })
  db.run('insert or replace into captcha (scene, client, seal, ends) values (:scene, :client, :seal, :ends)', {
    scene,
    client,
    seal: seal(scene, client, text),
    ends: now + LIFETIME,
  })
}

/** Uses up the phone's captcha, whether the text is right or not. */
export function captchaFault(db: Database, scene: CaptchaScene, proof: CaptchaProof, now: number): Fault | undefined {
  const { captcha, client, address } = proof
  if (!captcha) return ['请输入图形验证码', 'uni-id-captcha-required']
  checkLimit('misread', address, now)
  const shown = db.one<{ seal: string; ends: number }>(
    'select seal, ends from captcha where scene = :scene and client = :client',
    { scene, client },
  )
  db.run('delete from captcha where scene = :scene and client = :client', { scene, client })
  if (shown && shown.ends > now && shown.seal === seal(scene, client, captcha.toUpperCase())) return undefined
  countUse('misread', address, now)
  return ['图形验证码有误，请重新输入', 'uni-id-captcha-required']
}

/** Makes a code for one number and one purpose; the answer is the message to send, or why there is none. */
export function newSmsCode(db: Database, type: SmsType, mobile: string, now: number): Message | Fault {
  db.run('delete from sms_code where create_time < :since', { since: now - 1440 * MINUTE })
  const sent = db.all<{ type: string; create_time: number }>(
    'select type, create_time from sms_code where mobile = :mobile order by create_time desc',
    { mobile },
  )
  const wait = (sent.find((code) => code.type === type)?.create_time ?? 0) + RESEND_AFTER - now
  if (wait > 0) return [`验证码已发送，请${Math.ceil(wait / 1000)}秒后再试`]
  if (sent.length >= MOST_A_DAY) return ['该手机号今日获取验证码次数过多，请明天再试']
  const code = String(randomInt(1_000_000)).padStart(6, '0')
  db.run(
    `insert into sms_code (id, type, mobile, seal, ends, create_time) values (:id, :type, :mobile, :seal, :ends, :now)`,
    { id: newId(), type, mobile, seal: seal(type, mobile, code), ends: now + LIFETIME, now },
  )
  const text = `【Quovix】验证码${code}，用于${SMS_TYPES[type]}，5分钟内有效。如非本人操作，请忽略。`
  return { kind: 'sms', to: mobile, text }
}

/** Uses up the code that was sent to a number. After a few wrong ones a captcha has to come along. */
export function smsCodeFault(
  db: Database,
  type: SmsType,
  { mobile, code, ...proof }: { mobile: string; code: string } & CaptchaProof,
  now: number,
): Fault | undefined {
  const sent = db.one<{ id: string; seal: string; tries: number; ends: number }>(
    `select id, seal, tries, ends from sms_code where mobile = :mobile and type = :type
     order by create_time desc limit 1`,
    { mobile, type },
  )
  if (!sent?.ends) return ['请先获取短信验证码']
  if (sent.ends <= now) return ['验证码已过期，请重新获取']
  if (sent.tries >= TRIES) return ['验证码错误次数过多，请重新获取']
  const fault = sent.tries >= TRIES_WITHOUT_CAPTCHA ? captchaFault(db, type, proof, now) : undefined
  if (fault) return fault
  const right = sent.seal === seal(type, mobile, code)
  db.run(`update sms_code set ${right ? 'ends = 0' : 'tries = tries + 1'} where id = :id`, { id: sent.id })
  return right ? undefined : ['验证码错误，请核对短信后重新输入']
}
