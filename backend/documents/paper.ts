import { findCompany } from '../accounts/companies.ts'
import type { Database } from '../database/index.ts'
import { readSetting } from '../database/settings.ts'
import { pageThemes } from '../shared.ts'

/** What stands on paper and pictures beside the document itself: who has made it out, and what the company wants to show. */
export function paperOf(db: Database, company: string, { print, picture }: { print?: string; picture?: string }) {
  const { name, telephone = '', address, logoUrl } = findCompany(db, company)
  const printSet = print && readSetting(db, company, print)
  return {
    company: { name, telephone, address, logoUrl },
    // The phone has defaults of its own for a print that was never set.
    ...(printSet && { printSet }),
    ...(picture && { paintSet: { ...pageThemes[picture]!.data, ...readSetting(db, company, picture) } }),
  }
}
