import { findAccount } from '../accounts/accounts.ts'
import type { Database } from '../database/index.ts'
import { phoneDigitsOf } from '../shared.ts'

/** The trader's customer with this telephone, when there is exactly one. */
export function customerOf(db: Database, company: string, telephone: string | null | undefined): string {
  const digits = phoneDigitsOf(telephone ?? '')
  if (!digits) return ''
  const known = db
    .all<{ id: string; telephone: string | null }>(
      `select id, data ->> '$.telephone' telephone from store
       where company = :company and hidden = 0 and instr(replace(replace(find, ' ', ''), '-', ''), :digits)`,
      { company, digits },
    )
    .filter((store) => phoneDigitsOf(store.telephone ?? '') === digits)
  return known.length === 1 ? known[0]!.id : ''
}

/** The customer that a buyer is, by the number that his account has proved: a typed one could be anybody's. */
export const customerBehind = (db: Database, company: string, account: string): string =>
  account ? customerOf(db, company, findAccount(db, 'id', account)?.mobile) : ''
