import { chmodSync, cpSync, existsSync, mkdirSync, readdirSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { copyDatabase, StartFault } from './index.ts'

/** What a start makes anew, or belongs to the running server alone. */
const LEFT_OUT = /^(quovix\.(db(-wal|-shm)?|lock)|growing)$/

/**
 * Copies a shop whole while it is open. First the database, then the files: every file that the copy of the database
 * names has been there before it.
 */
export function backup(folder: string, target: string): void {
  if (!existsSync(join(folder, 'quovix.db'))) throw new StartFault(`${resolve(folder)} 中没有数据文件 quovix.db。`)
  if (existsSync(target) && readdirSync(target).length) {
    throw new StartFault(`${resolve(target)} 不是空目录，请另选一个，以免覆盖以前的备份。`)
  }
  mkdirSync(target, { recursive: true, mode: 0o700 })
  copyDatabase(folder, join(target, 'quovix.db'))
  chmodSync(join(target, 'quovix.db'), 0o600)
  for (const name of readdirSync(folder)) {
    if (!LEFT_OUT.test(name)) cpSync(join(folder, name), join(target, name), { recursive: true })
  }
}
