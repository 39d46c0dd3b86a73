/*
 * Runs the backend inside the test process, on a database in a temporary folder. The actions are
 * read once when this module loads and shared by all backends made here; each backend has its own
 * database, settings and list of sent messages. Persons are written straight into the database
 * with an open session, and their calls then go through the same call path with their token and
 * company. Disposing the backend closes the database and removes the folder.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createAccount } from './accounts/accounts.ts'
import { openSession } from './accounts/sessions.ts'
import type { Action, Context } from './action.ts'
import { callActions, readActions } from './call.ts'
import { newId, type Database } from './database/index.ts'
import { openRecords } from './open.ts'
import { unknownOperator, type Operator } from './operator/index.ts'
import type { Message } from './outbox/index.ts'
import type { PermissionCode } from './shared.ts'

/** Beside a running server another process does this part, which can't write: here it can't either. */
function onlyReading(definition: Action): Action {
  // An action with a before part has that part held to reading, and its run may write; otherwise
  // run itself is held.
  const part = definition.before ? 'before' : 'run'
  return {
    ...definition,
    [part](context: Context, ...rest: [unknown, unknown]) {
      context.db.script('pragma query_only = on')
      try {
        return definition[part]!(context, ...rest)
      } finally {
        context.db.script('pragma query_only = off')
      }
    },
  }
}

const actions = new Map(
  Array.from(await readActions(), ([path, definition]) => [
    path,
    definition.long ? onlyReading(definition) : definition,
  ]),
)

export interface Person {
  account: string
  /**
   * Empty until the person belongs to a company; owner() fills it in after creating one.
   */
  company: string
  token: string
  /** Calls an action of the main function; answers the whole reply. */
  call(
    action: string,
    data?: unknown,
    options?: { requestId?: string; earlier?: string[]; companyId?: string },
  ): Promise<Record<string, any>>
}

/** A backend of its own in a folder that is gone after the test: `using backend = testBackend()`. */
export function testBackend(extra: Record<string, Action> = {}, settings: Partial<Operator> = {}) {
  const folder = mkdtempSync(join(tmpdir(), 'quovix-'))
  const db: Database = openRecords(folder)
  // What a test stores is gone after it anyway.
  db.script('pragma synchronous = off')
  // Messages land here instead of going out, so a test can look at what would have been sent.
  const sent: Message[] = []
  // Extra actions come last in the map and so replace built-in ones of the same path. They are not
  // wrapped for reading only.
  const call = callActions({
    db,
    send: (message) => sent.push(message),
    actions: new Map([...actions, ...Object.entries(extra)]),
    operator: () => ({ ...unknownOperator, ...settings }),
  })

  // A fresh id as username keeps persons of one backend from clashing.
  function person(company = ''): Person {
    const account = createAccount(db, { username: newId(), mobile: null, password: '', nickname: '' }, Date.now())
    const { token } = openSession(db, account, Date.now())
    const self: Person = {
      account,
      company,
      token,
      // companyId falls back to self.company at the time of the call, so a company set later is
      // picked up.
      async call(action, data = {}, { requestId = '', earlier, companyId = self.company } = {}) {
        return (await call({ name: 'tessel', envelope: { action, data, companyId }, token, requestId, earlier })).body
      },
    }
    return self
  }

  return {
    db,
    sent,
    call,
    actions,
    folder,
    guest: async (action: string, data: unknown = {}, name = 'tessel') =>
      (await call({ name, envelope: { action, data }, token: '', requestId: '' })).body,
    person,
    /** The creator of a company of his own. */
    async owner(): Promise<Person> {
      // The company comes from the real action, so the owner gets whatever that action sets up;
      // only then is its id known to self.
      const self = person()
      const form = { name: '测试商行', contact: '老板', telephone: '', trade: 10 }
      self.company = (await self.call('company/createCompany', form)).data.id
      return self
    },
    /** A member of somebody's company who may do what the codes say. */
    member({ company }: Person, ...permissions: PermissionCode[]): Person {
      // Role and membership are written directly, without the actions for them. The role's id
      // doubles as its name, and the member holds this one role.
      const self = person(company)
      const role = newId()
      db.run(
        'insert into role (company, id, name, permissions, create_time) values (:company, :role, :role, :codes, 0)',
        {
          company,
          role,
          codes: JSON.stringify(permissions),
        },
      )
      db.run(
        `insert into member (company, id, account, name, role_ids, grants, create_time)
         values (:company, :id, :account, '店员', :roles, '["all-wh"]', 0)`,
        { company, id: newId(), account: self.account, roles: JSON.stringify([role]) },
      )
      return self
    },
    // Called by "using" at the end of the block, also when the test fails. The database closes
    // first, as some systems do not delete open files.
    [Symbol.dispose]() {
      db.close()
      rmSync(folder, { recursive: true, force: true })
    },
  }
}
