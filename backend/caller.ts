import { createAccount } from './accounts/accounts.ts'
import { hashPassword } from './accounts/passwords.ts'
import { openSession } from './accounts/sessions.ts'
import { callActions, readActions } from './call.ts'
import type { Database } from './database/index.ts'

export interface Caller {
  /** Calls an action of the main function and answers its data; a failure throws. */
  call<T = any>(action: string, data?: object): Promise<T>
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
  const call = callActions({ db, send: () => {}, actions: await readActions() })
  const caller: Caller = {
    company: '',
    account,
    token,
    async call(action, data = {}) {
      const envelope = { action, data, companyId: caller.company, spsId: '' }
      const { body } = await call({ name: 'tessel', envelope, token, requestId: '' })
      if (body.code) throw new Error(`${action}: ${body.message}`)
      return body.data
    },
  }
  return caller
}
