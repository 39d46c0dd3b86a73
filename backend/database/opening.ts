import { accessSync, chmodSync, constants, existsSync, mkdirSync, readdirSync, statSync } from 'node:fs'
import { join, resolve } from 'node:path'
import Driver from 'libsql'

/** Why the server cannot start, in words for its owner. */
export class StartFault extends Error {}

/** A full or locked disk says nothing against the data on it: nobody may be sent to move that away. */
export function diskFault(folder: string, error: unknown): StartFault | undefined {
  const { code = '', message } = error as Error & { code?: string }
  if (!/^SQLITE_(FULL|READONLY|PERM|CANTOPEN|IOERR_(SHM|WRITE|TRUNCATE|FSYNC))/.test(code)) return undefined
  return new StartFault(
    `数据目录 ${resolve(folder)} 无法写入，磁盘可能已满或没有写入权限。数据仍在，请腾出空间后重新启动。（${message}）`,
    { cause: error },
  )
}

/**
 * Takes the folder for this process. The lock is the system's: it ends with the process, however that ends, and other
 * programs may still read the database.
 */
export function lockFolder(folder: string): () => void {
  let lock: Driver.Database | undefined
  try {
    lock = new Driver(join(folder, 'quovix.lock'))
    lock.exec('pragma locking_mode = exclusive; begin exclusive')
  } catch (error) {
    lock?.close()
    throw (
      diskFault(folder, error) ??
      new StartFault(`数据目录 ${resolve(folder)} 正被另一个 Quovix 使用，请先停止它再启动。`)
    )
  }
  return () => void lock?.close()
}

/** Makes the folder, for its owner's eyes only. */
export function makeFolder(folder: string): void {
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 })
  } catch (error) {
    throw new StartFault(
      `数据目录 ${resolve(folder)} 无法使用，请用 DATA_DIR 另选一个。（${(error as Error).message}）`,
      {
        cause: error,
      },
    )
  }
}

/** What the server can't do without. */
const OWN = [
  ...['quovix.db', 'quovix.db-wal', 'quovix.db-shm', 'quovix.lock'],
  ...['certificate.json', 'outbox.jsonl', 'files', 'growing'],
]

/** Keeps the data to its owner, and finds out before anybody works with it whether it can be written. */
export function claimFolder(folder: string): void {
  process.umask(0o077)
  accessOf(folder)
  for (const name of OWN) claim(join(folder, name))
  close(folder)
  // Pictures that were put back by another user would be missing only when somebody looks at them.
  const files = join(folder, 'files')
  if (existsSync(files)) for (const name of readdirSync(files)) claim(join(files, name))
}

/**
 * Customers' names, debts and addresses, and the keys to outside services, are nobody else's affair on this machine: they
 * also stand in drawn documents, and in a database that was moved aside.
 */
function close(folder: string): void {
  for (const entry of readdirSync(folder, { withFileTypes: true })) {
    // What a link leads to lies elsewhere.
    if (entry.isSymbolicLink()) continue
    const path = join(folder, entry.name)
    try {
      chmodSync(path, statSync(path).mode & 0o700)
    } catch {
      // Somebody else has put it there, and lets the server read it.
    }
  }
}

function claim(path: string): void {
  const found = statSync(path, { throwIfNoEntry: false })
  if (found) accessOf(path, found.isDirectory() ? 0o700 : 0o600)
}

function accessOf(path: string, mode?: number): void {
  try {
    if (mode) chmodSync(path, mode)
    accessSync(path, constants.R_OK | constants.W_OK)
  } catch (error) {
    throw new StartFault(
      `${resolve(path)} 无法读写，可能属于其他用户。请把数据目录的所有者改为当前用户后重新启动。（${(error as Error).message}）`,
      { cause: error },
    )
  }
}

/** What the database of a backup is called until all else is there. */
export const UNFINISHED = 'quovix.db.unfinished'

/** Without its database a folder with pictures is no new business but one that has lost its records. */
export function checkPresence(folder: string): void {
  const file = join(folder, 'quovix.db')
  if (existsSync(file) && statSync(file).size) return
  if (existsSync(join(folder, UNFINISHED))) {
    throw new StartFault(`${resolve(folder)} 中的备份没有完成，不能使用。请换用其他备份，或重新备份到空目录。`)
  }
  const files = join(folder, 'files')
  if (!existsSync(files) || !readdirSync(files).length) return
  throw new StartFault(
    `数据目录 ${resolve(folder)} 中有图片（files），却没有数据文件 quovix.db，或该文件是空的。请从备份恢复 quovix.db；如要重新开始，请先移走 files。`,
  )
}

export function openIntact(folder: string): Driver.Database {
  const file = join(folder, 'quovix.db')
  // After a hard end all is checked, indexes too: a copy that was put in place may not fit what the log still holds.
  const log = `${file}-wal`
  const check = existsSync(log) && statSync(log).size ? 'integrity_check' : 'quick_check'
  let driver: Driver.Database | undefined
  try {
    driver = new Driver(file)
    const tables = driver.prepare(`select name from sqlite_master where type = 'table'`).all() as { name: string }[]
    // Before anything is set: the file of another program stays as it is.
    if (tables.length && !tables.some(({ name }) => name === 'step')) throw new Error('不是 Quovix 的数据文件')
    // Every commit reaches the disk before it is answered.
    driver.exec(
      `pragma journal_mode = wal; pragma synchronous = full; pragma foreign_keys = on; pragma busy_timeout = 5000;
       pragma cache_size = -65536`,
    )
    const [{ [check]: state }] = driver.prepare(`pragma ${check}(1)`).all() as [Record<string, string>]
    if (state !== 'ok') throw new Error(state)
    return driver
  } catch (error) {
    driver?.close()
    const full = diskFault(folder, error)
    if (full) throw full
    throw new StartFault(
      `数据文件 ${resolve(file)} 已损坏。请移走 quovix.db、quovix.db-wal 和 quovix.db-shm 三个文件，再放入备份的 quovix.db 启动。（${(error as Error).message}）`,
      {
        cause: error,
      },
    )
  }
}
