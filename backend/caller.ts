import { createAccount } from './accounts/accounts.ts'
import { hashPassword } from './accounts/passwords.ts'
import { openSession } from './accounts/sessions.ts'
import { callActions, readActions } from './call.ts'
import type { Database } from './database/index.ts'
import { unknownOperator } from './operator/index.ts'

export interface Caller {
  /** Calls an action of the main function and answers its data; a failure throws. */
  call<T = any>(action: string, data?: object | string): Promise<T>
  /** The same for the ordering shops, all of which are open here. */
  callShop<T = any>(action: string, data?: unknown, shopId?: string): Promise<T>
  company: string
  account: string
  token: string
}

/** Makes an account directly, since a captcha guards registration; all else goes the way that the phone goes. */
export async function signUp(
  db: Database,
  { username, password, nickname }: { username: string; password: string; nickname: string },
): Promise<Caller> {
  const now = Date.now()
  const account = createAccount(
    db,
    { username, mobile: null, password: await hashPassword('', password), nickname },
    now,
  )
  const { token } = openSession(db, account, now)
  const operator = () => ({ ...unknownOperator, openShops: true })
  const call = callActions({ db, send: () => {}, actions: await readActions(), operator })
  async function ask(name: string, action: string, data: unknown, spsId: string) {
    const envelope = { action, data, companyId: caller.company, spsId }
    const { body } = await call({ name, envelope, token, requestId: '' })
    if (body.code) throw new Error(`${action}: ${body.message}`)
    return body.data
  }
  const caller: Caller = {
    company: '',
    account,
    token,
    call: (action, data = {}) => ask('tessel', action, data, ''),
    callShop: (action, data = {}, shopId = '') => ask('ziruzu', action, data, shopId),
  }
  return caller
}
