import type { Database } from './database/index.ts'

/**
 * A field that takes so many signs may cut a smiley in two. The database ends the whole server when it looks for a value
 * in data that holds such a half.
 */
const HALF = /\p{Cs}/u
const HALVES = /\p{Cs}/gu
const whole = (name: string, value: unknown): unknown =>
  HALF.test(name) ? undefined : typeof value === 'string' ? value.replace(HALVES, '') : value

/** Reads JSON without halves of signs. Written as such they are escaped, and most texts have no escape like theirs. */
export const parseWhole = (text: string): unknown => JSON.parse(text, /\\ud/i.test(text) ? whole : undefined)

/** Takes out of the stored data what came into it before. */
export function removeHalves(db: Database): void {
  const columns = db.all<{ owner: string; name: string }>(
    `select owner.name owner, field.name from sqlite_master owner join pragma_table_info(owner.name) field
     where owner.type = 'table' and field.type = 'TEXT' collate nocase`,
  )
  for (const { owner, name } of columns) {
    const texts = db.all<{ text: string }>(
      `select distinct "${name}" text from "${owner}" where instr("${name}", '\\ud')`,
    )
    for (const { text } of texts) {
      if (!/^[[{]/.test(text)) continue
      const data = JSON.stringify(parseWhole(text))
      db.run(`update "${owner}" set "${name}" = :data where "${name}" = :text`, { data, text })
    }
  }
}
