import { mkdirSync, rmSync } from 'node:fs'
import { mkdir, open, rename, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { newId } from '../database/index.ts'

/**
 * Writes files that are there whole or not at all, also after a hard end or on a full disk: they grow in a folder of
 * their own, which is emptied at the start, and then take their place in one step.
 */
export function openDisk(dataFolder: string) {
  const growing = join(dataFolder, 'growing')
  rmSync(growing, { recursive: true, force: true })
  mkdirSync(growing, { recursive: true })

  return async function write(path: string, content: Uint8Array): Promise<void> {
    const part = join(growing, newId())
    try {
      const file = await open(part, 'wx')
      try {
        await file.writeFile(content)
        await file.sync()
      } finally {
        await file.close()
      }
      await mkdir(dirname(path), { recursive: true })
      await rename(part, path)
    } catch (error) {
      await rm(part, { force: true })
      throw error
    }
  }
}
