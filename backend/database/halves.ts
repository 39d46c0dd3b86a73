import { parseWhole } from '../envelope.ts'
import type { Database } from './index.ts'

/** Takes halves of signs out of the stored data, from before they were kept out of it. */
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
