import { findCompany } from '../accounts/companies.ts'
import type { Database } from '../database/index.ts'
import { pageThemes } from '../shared.ts'

/** What stands on paper and pictures beside the document itself: who has made it out, and what the company wants to show. */
export function paperOf(db: Database, company: string, { print, picture }: { print?: string; picture?: string }) {
  const { name, telephone = '', address, logoUrl } = findCompany(db, company)
  const stored = (theme?: string): object | undefined => {
    const row = theme && db.one<{ data: string }>(SETTING, { company, theme })
    return row ? JSON.parse(row.data) : undefined
  }
  const printSet = stored(print)
  return {
    company: { name, telephone, address, logoUrl },
    // The phone has defaults of its own for a print that was never set.
    ...(printSet && { printSet }),
    ...(picture && { paintSet: { ...pageThemes[picture]!.data, ...stored(picture) } }),
  }
}
const SETTING = 'select data from setting where company = :company and name = :theme'
