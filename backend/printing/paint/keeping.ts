import { randomBytes } from 'node:crypto'
import { statSync } from 'node:fs'
import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'

const DAY = 86_400_000
/** Anybody may ask for pictures: they must not fill the disk. */
const MOST_KEPT = 500
/** Less than uploads leave free there, also for both kinds of pictures: a shop whose disk is nearly full goes on printing. */
const MOST_SIZE = 80 * 1024 * 1024
const NAME = /^[0-9a-f]{32}\.(jpg|png)$/

/** Keeps pictures for a day, under names that nobody can guess. */
export function openKeeping(dataFolder: string, place = 'painted', suffix = 'jpg') {
  const folder = join(dataFolder, place)

  async function clear(now: number): Promise<void> {
    const files = (await readdir(folder)).map((name) => {
      // Another drawing may just have taken it away.
      const file = statSync(join(folder, name), { throwIfNoEntry: false })
      return { name, time: file?.mtimeMs ?? 0, size: file?.size ?? 0 }
    })
    files.sort((one, other) => other.time - one.time)
    let total = 0
    for (const [place, { name, time, size }] of files.entries()) {
      total += size
      if (place >= MOST_KEPT || total > MOST_SIZE || now - time > DAY) await rm(join(folder, name), { force: true })
    }
  }

  return {
    async keep(content: Uint8Array): Promise<string> {
      const name = `${randomBytes(16).toString('hex')}.${suffix}`
      await mkdir(folder, { recursive: true })
      await writeFile(join(folder, name), content)
      await clear(Date.now())
      return name
    },
    find: (name: string): Promise<Buffer | undefined> =>
      NAME.test(name) ? readFile(join(folder, name)).catch(() => undefined) : Promise.resolve(undefined),
  }
}
