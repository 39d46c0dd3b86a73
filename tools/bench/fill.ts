/*
 * Runs actions directly against the database, without a request for each. `fill` builds one
 * context for the owner and hands `work` a `call` that looks up an action, checks its input and
 * runs it, all inside a single transaction.
 */
import { findMember } from '../../backend/accounts/members.ts'
import type { Context } from '../../backend/action.ts'
import { readActions } from '../../backend/call.ts'
import type { Caller } from '../../backend/caller.ts'
import type { Database } from '../../backend/database/index.ts'
import { unknownOperator } from '../../backend/operator/index.ts'

type Call = <T = any>(action: string, data: object) => T

/** Does many calls in one transaction: a company of many years stands in seconds. */
export async function fill(db: Database, owner: Caller, work: (call: Call) => void): Promise<void> {
  // The company is read once here, so it must be set on `owner` before `fill` is called.
  const { company, account, token } = owner
  const actions = await readActions()
  const context: Omit<Context, 'now'> = {
    db,
    company,
    named: { company, shop: '' },
    account,
    get shop(): never {
      throw new Error('no buyer fills in a year')
    },
    member: findMember(db, company, account)!,
    token,
    operator: unknownOperator,
    origin: '',
    address: '',
    // Messages go nowhere, so thousands of filled records notify nobody.
    tell() {},
    send() {},
    readOwn: async () => undefined,
    removeFile() {},
  }
  db.transaction(() =>
    work((action, data) => {
      // An unknown action name throws here and so ends the whole fill.
      const { input, run } = actions.get(action)!
      // Copied field by field the shop would be read.
      return run(Object.create(context, { now: { value: Date.now() } }), input?.parse(data), undefined) as any
    }),
  )
}
