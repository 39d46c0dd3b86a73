import { copyFileSync, existsSync, mkdirSync, readdirSync, realpathSync, renameSync, rmSync, statSync } from 'node:fs'
import { basename, dirname, join, resolve, sep } from 'node:path'
import { copyDatabase, StartFault } from './index.ts'
import { UNFINISHED } from './opening.ts'

/** What a start makes anew, or belongs to the running server alone. */
const LEFT_OUT = /^(quovix\.(db(-wal|-shm)?|lock)|growing|painted|printed)$/

/** Where a folder lies or would be made, whatever links lead there. */
const realPlace = (path: string): string =>
  existsSync(path) ? realpathSync(path) : join(realPlace(dirname(path)), basename(path))

/** Files come and go while the shop is open: one that has just been taken away is missed by nobody. */
function copy(from: string, to: string): void {
  try {
    if (!statSync(from).isDirectory()) return copyFileSync(from, to)
    mkdirSync(to)
    for (const name of readdirSync(from)) copy(join(from, name), join(to, name))
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error
  }
}

/**
 * Copies a shop whole while it is open. First the database, then the files: every file that the copy of the database
 * names has been there before it. The copy gets its name last: without it nobody takes half a backup for a whole one.
 */
export function backup(folder: string, target: string): void {
  if (!existsSync(join(folder, 'quovix.db'))) throw new StartFault(`${resolve(folder)} 中没有数据文件 quovix.db。`)
  const place = resolve(target)
  if (`${realPlace(place)}${sep}`.startsWith(`${realpathSync(folder)}${sep}`)) {
    throw new StartFault(`${place} 在数据目录中，请另选一个：备份要能在数据目录损坏后使用。`)
  }
  if (existsSync(place) && (!statSync(place).isDirectory() || readdirSync(place).length)) {
    throw new StartFault(`${place} 不是空目录，请另选一个，以免覆盖以前的备份。`)
  }
  // Customers' names, debts and addresses, for their owner alone.
  process.umask(0o077)
  try {
    mkdirSync(place, { recursive: true })
    copyDatabase(folder, join(place, UNFINISHED))
    for (const name of readdirSync(folder)) {
      if (!LEFT_OUT.test(name)) copy(join(folder, name), join(place, name))
    }
    renameSync(join(place, UNFINISHED), join(place, 'quovix.db'))
  } catch (error) {
    // Half a backup would pass for a whole one on the day when it is needed.
    if (existsSync(place)) for (const name of readdirSync(place)) rmSync(join(place, name), { recursive: true })
    throw new StartFault(`没有备份成功，${place} 中没有留下内容。（${(error as Error).message}）`, { cause: error })
  }
}
