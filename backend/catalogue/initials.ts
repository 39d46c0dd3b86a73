import { pinyin } from 'pinyin-pro'
import type { Database } from '../database/index.ts'

/** What a name is found by without typing Chinese: 东北大米 5kg is "dbdm5kg", and one of 2.5kg "dbdm2.5kg". */
export const initialsOf = (name: string): string =>
  pinyin(name, { pattern: 'first', toneType: 'none', type: 'array', nonZh: 'consecutive' })
    .join('')
    .toLowerCase()
    .replace(/(?!(?<=\d)\.\d)[^\p{L}\p{N}]/gu, '')

/** Sizes lost their point once: who typed "dbdm25" was offered 2.5kg. */
export function addPoints(db: Database): void {
  const rows = db.all<{ company: string; id: string; name: string; find: string }>(
    `select company, id, name, find from goods where name like '%.%'`,
  )
  for (const { name, find, ...key } of rows) {
    const initials = initialsOf(name)
    const old = initials.replaceAll('.', '')
    if (!find.endsWith(`\n${old}`)) continue
    const pointed = find.slice(0, find.length - old.length) + initials
    db.run('update goods set find = :pointed where company = :company and id = :id', { ...key, pointed })
  }
}

/** The same for the documents of a party, under the name that they carry. */
export function addOrderInitials(db: Database): void {
  const names = db.all<{ company: string; party: string; name: string }>(
    `select distinct company, party, data ->> '$.party.name' name from trade where name <> ''`,
  )
  for (const { name, ...key } of names) {
    db.run(
      `update trade set find = find || :initials where company = :company and party = :party
         and data ->> '$.party.name' = :name`,
      { ...key, name, initials: `\n${initialsOf(name)}` },
    )
  }
}

/** Gives those their initials who were stored before names had any. */
export function addInitials(db: Database): void {
  for (const table of ['goods', 'store', 'supplier']) {
    const rows = db.all<{ company: string; id: string; name: string }>(`select company, id, name from ${table}`)
    for (const { name, ...key } of rows) {
      db.run(
        `update ${table} set find = find || :initials where company = :company and id = :id and not instr(find, :initials)`,
        { ...key, initials: `\n${initialsOf(name)}` },
      )
    }
  }
}
