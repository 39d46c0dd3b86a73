import { randomBytes } from 'node:crypto'
import writeSheet, { type SheetData } from 'write-excel-file/node'
import type { Database } from '../database/index.ts'
import { FILE_PREFIX } from './index.ts'

/** Below this folder of files lie the spreadsheets. */
export const SHEETS = 'sheet'
const HOUR = 3_600_000

/** A text, an amount in yuan, or nothing. Texts stay texts, whatever they begin with. */
export type SheetCell = string | number | null

/** A spreadsheet of these rows; the rows of `bold` are set apart. */
export async function buildSheet(rows: SheetCell[][], widths: number[], bold: number[]): Promise<Uint8Array> {
  const data: SheetData = rows.map((row, place) =>
    row.map((value) => {
      if (value === null || value === '') return null
      const fontWeight = bold.includes(place) ? 'bold' : undefined
      return typeof value === 'number'
        ? { value, type: Number, format: '0.00', fontWeight }
        : { value, type: String, fontWeight }
    }),
  )
  return writeSheet(data, { columns: widths.map((width) => ({ width })) }).toBuffer()
}

/** Keeps a spreadsheet for an hour; answers the address that nobody can guess. */
export function keepSheet(db: Database, name: string, content: Uint8Array, now: number) {
  const id = randomBytes(16).toString('hex')
  db.run('delete from sheet where ends < :now', { now })
  db.run('insert into sheet (id, name, content, ends) values (:id, :name, :content, :ends)', {
    id,
    name,
    content,
    ends: now + HOUR,
  })
  return { fileId: id, fileName: name, fileUrl: `${FILE_PREFIX}${SHEETS}/${id}/${encodeURIComponent(name)}` }
}

export const findSheet = (db: Database, id: string, now: number) =>
  db.one<{ name: string; content: ArrayBuffer }>('select name, content from sheet where id = :id and ends > :now', {
    id,
    now,
  })
