import { randomBytes } from 'node:crypto'
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import Driver from 'libsql'
import { checkPresence, claimFolder, diskFault, lockFolder, makeFolder, openIntact } from './opening.ts'

export { StartFault } from './opening.ts'

type Parameters = Record<string, string | number | bigint | boolean | Uint8Array | null>

export interface Database {
  one<T = Record<string, any>>(sql: string, parameters?: Parameters): T | undefined
  all<T = Record<string, any>>(sql: string, parameters?: Parameters): T[]
  /** Answers how many rows changed. */
  run(sql: string, parameters?: Parameters): number
  script(sql: string): void
  transaction<T>(work: () => T): T
  /** Does something within a transaction to see whether it can be done, and leaves nothing of it. */
  attempt(work: () => void): void
  close(): void
}

/** In the order in which texts are sorted. */
const LETTERS = '123456789abcdefghjkmnpqrstuvwxyz'

/** Of the last id, in 1024ths of a millisecond. */
let lastTime = 0
/**
 * First the time, so that records of the same millisecond keep their order wherever they are sorted by it and their id;
 * then 80 random bits: whoever has the id of a shared order may read it.
 */
export function newId(): string {
  lastTime = Math.max(lastTime + 1, Date.now() * 1024)
  const time = Array.from({ length: 11 }, (_, place) => Math.floor(lastTime / 32 ** (10 - place)) % 32)
  return [...time, ...randomBytes(16)].map((value) => LETTERS[value & 31]).join('')
}

/** The driver ends the process on a boolean, turns 5 into 5.0 and takes a missing parameter for null. */
function bound(names: string[], parameters: Parameters): Parameters {
  return Object.fromEntries(
    names.map((name) => {
      const value = parameters[name]
      if (value === undefined) throw new Error(`no value for :${name}`)
      if (typeof value === 'boolean') return [name, value ? 1n : 0n]
      return [name, Number.isSafeInteger(value) ? BigInt(value as number) : value]
    }),
  )
}

/** What any connection can be asked. Each statement is prepared once. */
function queriesOn(driver: Driver.Database): Omit<Database, 'transaction' | 'close'> {
  const statements = new Map<string, { statement: Driver.Statement; names: string[] }>()
  function prepare(sql: string, parameters: Parameters) {
    let entry = statements.get(sql)
    if (!entry) {
      const names = [...new Set(Array.from(sql.replace(/'[^']*'/g, '').matchAll(/:(\w+)/g), ([, name]) => name!))]
      statements.set(sql, (entry = { statement: driver.prepare(sql), names }))
    }
    const values = bound(entry.names, parameters)
    return { statement: entry.statement, values: entry.names.length ? [values] : [] }
  }
  function all(sql: string, parameters: Parameters = {}): any[] {
    const { statement, values } = prepare(sql, parameters)
    return statement.all(...values)
  }

  return {
    one: (sql, parameters) => all(sql, parameters)[0],
    all,
    run(sql, parameters = {}) {
      const { statement, values } = prepare(sql, parameters)
      return Number(statement.run(...values).changes)
    },
    script: (sql) => void driver.exec(sql),
    attempt(work) {
      driver.exec('savepoint attempt')
      try {
        work()
      } finally {
        if (driver.inTransaction) driver.exec('rollback to attempt; release attempt')
      }
    },
  }
}

export function openDatabase(folder: string): Database {
  makeFolder(folder)
  claimFolder(folder)
  const unlock = lockFolder(folder)
  let driver: Driver.Database
  try {
    checkPresence(folder)
    driver = openIntact(folder)
  } catch (error) {
    unlock()
    throw error
  }

  const database: Database = {
    ...queriesOn(driver),
    transaction(work) {
      driver.exec('begin immediate')
      try {
        const result = work()
        if (result instanceof Promise) throw new Error('a transaction does not wait')
        driver.exec('commit')
        return result
      } catch (error) {
        if (driver.inTransaction) driver.exec('rollback')
        throw error
      }
    },
    close() {
      try {
        // Whoever copies the one file then copies all.
        driver.exec('pragma wal_checkpoint(truncate)')
        driver.close()
      } catch (error) {
        // On a full disk the log stays beside the file, and is read at the next start.
        console.warn(`数据文件未能整理，数据仍在：${(error as Error).message}`)
      }
      unlock()
    },
  }
  try {
    takeSteps(database)
    // Told now, and not to the first who saves something.
    database.run(`insert into step (name, time) values ('start', :now) on conflict do update set time = :now`, {
      now: Date.now(),
    })
  } catch (error) {
    const fault = diskFault(folder, error)
    if (!fault) throw error
    driver.close()
    unlock()
    throw fault
  }
  return database
}

/**
 * A second connection to the records of a running server, which can't change them. Its transactions hold nobody up: they
 * read what was stored when they began, whatever is stored meanwhile.
 */
export function openReading(folder: string): Database {
  const driver = new Driver(join(folder, 'quovix.db'), { fileMustExist: true } as Driver.Options)
  driver.exec('pragma query_only = on; pragma busy_timeout = 5000')
  return {
    ...queriesOn(driver),
    // The reader begins and ends it around all that it does for a request, and a spreadsheet waits in between.
    transaction: (work) => work(),
    close: () => void driver.close(),
  }
}

/** Copies the database of a running server whole, in the database's own way: it goes on being written meanwhile. */
export function copyDatabase(folder: string, target: string): void {
  const driver = new Driver(join(folder, 'quovix.db'), { fileMustExist: true } as Driver.Options)
  try {
    driver.prepare('vacuum into ?').run(target)
  } finally {
    driver.close()
  }
}

/** Brings the tables up to date: each step runs once, in the order of its name. */
function takeSteps(database: Database): void {
  database.script('create table if not exists step (name text primary key, time integer not null) strict')
  const folder = new URL('./steps/', import.meta.url)
  for (const name of readdirSync(folder).sort()) {
    if (name.endsWith('.sql'))
      takeStep(database, name, () => database.script(readFileSync(new URL(name, folder), 'utf8')))
  }
}

/** A change of the stored data that each database goes through once. */
export function takeStep(database: Database, name: string, work: () => void): void {
  if (database.one('select 1 from step where name = :name', { name })) return
  database.transaction(() => {
    work()
    database.run('insert into step (name, time) values (:name, :time)', { name, time: Date.now() })
  })
}
