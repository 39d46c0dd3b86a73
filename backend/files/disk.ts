import { mkdirSync, rmSync } from 'node:fs'
import { mkdir, open, rename, rm, statfs } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { newId } from '../database/index.ts'
import { refuse } from '../refuse.ts'

/** What pictures leave free, so that orders can still be saved. */
const RESERVE = 200 * 1024 * 1024

/** Says no to pictures on a disk that is nearly full. */
async function checkDisk(folder: string): Promise<void> {
  const { bavail, bsize } = await statfs(folder)
  if (bavail * bsize < RESERVE) refuse('服务器的存储空间不足，暂时不能保存图片，请联系管理员')
}

/** How a file begins, and how large it has become. */
interface Grown {
  head: Buffer
  size: number
}

/**
 * Writes files that are there whole or not at all, also after a hard end or on a full disk: they grow in a folder of
 * their own, which is emptied at the start, and then take their place in one step.
 */
export function openDisk(dataFolder: string) {
  const growing = join(dataFolder, 'growing')
  rmSync(growing, { recursive: true, force: true })
  mkdirSync(growing, { recursive: true })

  /** Takes the content as it comes. Its place may depend on what it turns out to be. */
  return async function write(
    place: string | ((grown: Grown) => string),
    content: Iterable<Uint8Array> | AsyncIterable<Uint8Array>,
  ): Promise<Grown> {
    const part = join(growing, newId())
    const grown: Grown = { head: Buffer.alloc(0), size: 0 }
    try {
      const file = await open(part, 'wx')
      try {
        for await (const piece of content) {
          await checkDisk(growing)
          await file.writeFile(piece)
          grown.size += piece.length
          if (grown.head.length < 32) grown.head = Buffer.concat([grown.head, piece.subarray(0, 32)])
        }
        await file.sync()
      } finally {
        await file.close()
      }
      const path = typeof place === 'string' ? place : place(grown)
      await mkdir(dirname(path), { recursive: true })
      await rename(part, path)
      return grown
    } catch (error) {
      await rm(part, { force: true })
      throw error
    }
  }
}
