/*
 * Serves a shared statement to a reader without a login, as data or as a sheet. Both actions
 * resolve the share id with findShare, which yields company, party and period, so the caller
 * cannot choose any of these himself.
 */
import { findCompany } from '../../accounts/companies.ts'
import { action } from '../../action.ts'
import { findShare, statement } from '../../documents/money/statement.ts'
import { statementSheet } from '../../documents/money/statementActions.ts'
import { keepSheet } from '../../files/sheets.ts'
import { id, object } from '../../input.ts'

const input = object({ shareId: id })

/** A customer reads his statement: the id alone says whose and of which period. */
export const getBizBillData = action({
  access: 'none',
  long: true,
  input,
  run({ db }, { shareId }) {
    // Whatever is left after company and party is the period, which goes both to the statement and
    // into the answer.
    const { company, party, ...period } = findShare(db, shareId)
    const { name, contact, telephone, address, logoUrl } = findCompany(db, company)
    return {
      ...period,
      bizInfo: { name, contact, telephone, address, imgs: logoUrl ? [logoUrl] : [] },
      statsData: statement(db, company, 'store', party, period),
    }
  },
})

export const exportBizBillData = action({
  access: 'none',
  long: true,
  writes: true,
  input,
  // The sheet is built here from the share, and run only stores the finished name and content.
  before(context, { shareId }) {
    const { company, party, ...period } = findShare(context.db, shareId)
    return statementSheet(context, company, 'store', party, period)
  },
  run: ({ db, now }, _, { name, content }) => keepSheet(db, name, content, now),
})
