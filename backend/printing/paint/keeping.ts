import { randomBytes } from 'node:crypto'
import { statSync } from 'node:fs'
import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { checkDisk } from '../../files/disk.ts'

const DAY = 86_400_000
/** Anybody may ask for pictures: they must not fill the disk. */
const MOST_KEPT = 500
const NAME = /^[0-9a-f]{32}\.(jpg|png)$/

/** Keeps pictures for a day, under names that nobody can guess. */
export function openKeeping(dataFolder: string, place = 'painted', suffix = 'jpg') {
  const folder = join(dataFolder, place)

  async function clear(now: number): Promise<void> {
    const times = (await readdir(folder)).map((name) => {
      // Another drawing may just have taken it away.
      const file = statSync(join(folder, name), { throwIfNoEntry: false })
      return { name, time: file?.mtimeMs ?? 0 }
    })
    times.sort((one, other) => other.time - one.time)
    for (const [place, { name, time }] of times.entries()) {
      if (place >= MOST_KEPT || now - time > DAY) await rm(join(folder, name), { force: true })
    }
  }

  return {
    async keep(content: Uint8Array): Promise<string> {
      const name = `${randomBytes(16).toString('hex')}.${suffix}`
      await mkdir(folder, { recursive: true })
      await checkDisk(folder)
      await writeFile(join(folder, name), content)
      await clear(Date.now())
      return name
    },
    find: (name: string): Promise<Buffer | undefined> =>
      NAME.test(name) ? readFile(join(folder, name)).catch(() => undefined) : Promise.resolve(undefined),
  }
}
