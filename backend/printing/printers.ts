/*
 * Stores a company's printers, one row each, with the form as JSON in one column and the maker's
 * keys in another. Listing and finding leave the keys unread, so what they return can be shown to
 * users; findCloudPrinter adds them for calls to the makers. Queries are bound to a company,
 * except keysOf, which looks across all of them.
 */
import { newId, type Database } from '../database/index.ts'
import type { CloudPrinter } from './clouds/index.ts'

interface Row {
  id: string
  type: string
  data: string
}
export interface PrinterForm {
  type: string
  name: string
  serverUrl: string
  deviceId: string
  remark: string
}
/** What a maker's cloud knows the printer by. */
export interface PrinterSecrets {
  deviceKey: string
  verifyCode: string
}

/**
 * Id and type come last, so the columns win over fields of the same name in the JSON.
 */
const shown = ({ id, type, data }: Row) => ({ ...JSON.parse(data), _id: id, type })

export const listPrinters = (db: Database, company: string) =>
  db
    .all<Row>('select id, type, data from printer where company = :company order by create_time, id', { company })
    .map(shown)

export function findPrinter(db: Database, company: string, id: string) {
  // An id of another company finds nothing, just like one that doesn't exist.
  const row = db.one<Row>('select id, type, data from printer where company = :company and id = :id', { company, id })
  return row && shown(row)
}

/** With the key that its maker knows it by. For the makers alone. */
export function findCloudPrinter(db: Database, company: string, id: string): CloudPrinter | undefined {
  const row = db.one<Row & { secrets: string }>(
    'select id, type, data, secrets from printer where company = :company and id = :id',
    { company, id },
  )
  return row && { ...shown(row), ...JSON.parse(row.secrets) }
}

/** The keys under which companies have one and the same printer. */
export const keysOf = (db: Database, { type, deviceId }: Pick<CloudPrinter, 'type' | 'deviceId'>): string[] =>
  db
    .all<{ key: string }>(
      `select secrets ->> 'deviceKey' key from printer where type = :type and data ->> 'deviceId' = :deviceId`,
      { type, deviceId },
    )
    .map(({ key }) => key)

export function addPrinter(
  db: Database,
  company: string,
  { type, ...form }: PrinterForm,
  secrets: PrinterSecrets,
  now: number,
): void {
  // The type has its own column and is taken out of the JSON. State 1 follows the form, so a form
  // cannot set another.
  db.run(
    `insert into printer (company, id, type, create_time, secrets, data)
     values (:company, :id, :type, :now, :secrets, :data)`,
    { company, id: newId(), type, now, secrets: JSON.stringify(secrets), data: JSON.stringify({ ...form, state: 1 }) },
  )
}

export const removePrinter = (db: Database, company: string, id: string): void =>
  void db.run('delete from printer where company = :company and id = :id', { company, id })
