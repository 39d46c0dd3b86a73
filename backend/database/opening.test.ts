/*
 * Starts the database on folders that are damaged, foreign, incomplete, blocked or taken, and
 * checks which fault the owner is told. `open` turns each start into a value to compare, and
 * closes what it opened so that the same folder can be tried again. The last test needs a second
 * process, as the lock ends with the one that holds it.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { chmodSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Driver from 'libsql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openDatabase, StartFault } from './index.ts'

let folder: string
beforeEach(() => void (folder = mkdtempSync(join(tmpdir(), 'quovix-'))))
afterEach(() => rmSync(folder, { recursive: true, force: true }))

const fault = (text: string) => expect.objectContaining({ message: expect.stringContaining(text) })
/**
 * Gives 'opened' or the `StartFault`; an error of another kind fails the test here.
 */
const open = () => {
  try {
    openDatabase(folder).close()
    return 'opened'
  } catch (error) {
    expect(error).toBeInstanceOf(StartFault)
    return error
  }
}

test('a damaged database and one that is missing beside its pictures are told at the start', () => {
  writeFileSync(join(folder, 'operator.json'), '{}')
  expect(open()).toBe('opened')
  writeFileSync(join(folder, 'quovix.db'), 'x'.repeat(9000))
  expect(open()).toEqual(fault('已损坏'))
  rmSync(join(folder, 'quovix.db'))
  const other = new Driver(join(folder, 'quovix.db'))
  other.exec('create table other (id)')
  other.close()
  const before = readFileSync(join(folder, 'quovix.db'))
  expect(open()).toEqual(fault('不是 Quovix'))
  expect(readFileSync(join(folder, 'quovix.db')).equals(before)).toBe(true)
  mkdirSync(join(folder, 'files', 'goods'), { recursive: true })
  // A missing file and one of zero bytes count alike in `checkPresence`, as the driver would make
  // a new database of either.
  for (const empty of [() => rmSync(join(folder, 'quovix.db')), () => writeFileSync(join(folder, 'quovix.db'), '')]) {
    empty()
    expect(open()).toEqual(fault('没有数据文件'))
  }
})

test('a start closes whatever lies open in the folder, drawn documents too', () => {
  for (const name of ['files', 'painted', 'printed']) mkdirSync(join(folder, name))
  for (const name of ['operator.json', 'quovix.db.old']) writeFileSync(join(folder, name), '')
  // Readable by everybody, so that the start has something to take away.
  for (const name of readdirSync(folder)) chmodSync(join(folder, name), 0o755)
  expect(open()).toBe('opened')
  // The mask keeps the bits of group and others: 0o755 would leave 0o055, 0o700 leaves 0.
  expect(readdirSync(folder).filter((name) => statSync(join(folder, name)).mode & 0o077)).toEqual([])
})

test('a disk that cannot be written to is not taken for damaged data or for another server', () => {
  expect(open()).toBe('opened')
  // Where the system cannot make these files it fails as on a full disk.
  for (const file of ['quovix.db-wal', 'quovix.lock-journal']) {
    // A directory under the name of the log or journal keeps SQLite from opening it. In the lock's
    // case `lockFolder` would otherwise blame another server.
    const blocked = join(folder, file)
    rmSync(blocked, { force: true })
    mkdirSync(blocked)
    expect(open()).toEqual(fault('无法写入'))
    rmSync(blocked, { recursive: true })
  }
  expect(open()).toBe('opened')
})

test('a folder belongs to one server, until that ends, however hard', async () => {
  // The interval keeps the process and its lock alive; the database is never closed, so no
  // checkpoint tidies the log.
  const script = `import { openDatabase } from ${JSON.stringify(new URL('./index.ts', import.meta.url).href)}
    const db = openDatabase(${JSON.stringify(folder)})
    db.run("insert into account (id, password, create_time) values ('a', '', 0)")
    console.log('open'); setInterval(() => {}, 1000)`
  const other = spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '-e', script])
  // The first output comes after the insert, so the folder is locked and the row committed.
  await once(other.stdout, 'data')
  expect(open()).toEqual(fault('正被另一个'))
  other.kill('SIGKILL')
  // `kill` only sends the signal; the lock is free once the process has ended.
  await once(other, 'exit')
  const db = openDatabase(folder)
  expect(db.one('select count(*) count from account')).toEqual({ count: 1 })
  db.close()
})
