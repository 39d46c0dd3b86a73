import { existsSync, rmSync } from 'node:fs'
import { rm, stat } from 'node:fs/promises'
import { join } from 'node:path'
import sharp from 'sharp'
import { findMember } from '../accounts/members.ts'
import { newId, type Database } from '../database/index.ts'
import { FILE_PATH, FILE_PREFIX } from '../envelope.ts'
import { refuse } from '../refuse.ts'
import { openDisk } from './disk.ts'
import { kindOf, MOST_PIXELS } from './kinds.ts'

export { FILE_PATH, FILE_PREFIX }

/** Widths in which smaller copies are made. */
const WIDTHS = [120, 140, 230, 260, 360, 600, 800]

/** Folders that take files of any account; below them comes the month. */
const SHARED = ['temp-cloud-file', 'temp-share-file', 'temp-sign-file']

const MB = 1024 * 1024
const DAY = 86_400_000
/** What an account may store in a day: more than a shop photographs, and for buyers a portrait and some signatures. */
const MOST_STORED = { member: 300 * MB, other: 10 * MB }

/** Says no to an account that has had its share. Guests, account "", sign a few times for each order. */
function checkShare(db: Database, account: string, size: number, now: number): void {
  if (!account) return
  const { stored, isMember } = db.one<{ stored: number; isMember: number }>(
    `select coalesce(sum(size), 0) stored,
       exists (select 1 from member where account = :account and enabled = 1 and deleted = 0) isMember
     from file where account = :account and create_time > :since`,
    { account, since: now - DAY },
  )!
  const most = isMember ? MOST_STORED.member : MOST_STORED.other
  if (stored + size > most) refuse(`24小时内最多上传${most / MB}MB图片和视频，请稍后再试`)
}

function clean(path: string): string[] {
  const parts = path.split('/').filter(Boolean)
  const odd = parts.some(
    (part) => part === '.' || part === '..' || /[\\\0]/.test(part) || Buffer.byteLength(part) > 200,
  )
  if (odd || parts.length < 2 || parts.length > 8) refuse('文件路径有误', 'bad-data')
  return parts
}

/** The company or the account in a path must be the caller's own. */
function checkOwner(db: Database, [folder, owner, next]: string[], account: string): void {
  const own =
    SHARED.includes(folder!) ||
    (folder === 'cloud-user-file' && owner === account) ||
    (folder === 'cloud-file' && (owner === 'user' ? next === account : !!findMember(db, owner!, account)))
  if (!own) refuse('没有权限上传到该位置', 'no-permission')
}

/** A file on the disk: large ones are never in memory as a whole. */
export interface Found {
  path: string
  size: number
  type: string
}

export function openFiles(db: Database, dataFolder: string) {
  const root = join(dataFolder, 'files')
  const place = (path: string) => join(root, ...path.split('/'))
  const smaller = (path: string, width: number) =>
    join(dataFolder, 'smaller', String(width), ...path.split('/')) + '.webp'
  const write = openDisk(dataFolder)
  /** Copies that are being made: a second phone waits for the first one's. */
  const making = new Map<string, Promise<void>>()
  // Copies of the earlier kind may be half written.
  rmSync(join(dataFolder, 'small'), { recursive: true, force: true })

  async function shrink(path: string, width: number): Promise<void> {
    const picture = sharp(place(path), { failOn: 'none', limitInputPixels: MOST_PIXELS })
      .rotate()
      .resize({ width, withoutEnlargement: true })
    await write(smaller(path, width), [await picture.webp({ quality: 80 }).toBuffer()])
  }

  /** Nothing when the file has gone from the disk: a backup may have brought the records alone. */
  async function found(path: string, type: string): Promise<Found | undefined> {
    try {
      return { path, size: (await stat(path)).size, type }
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined
      throw error
    }
  }

  return {
    /**
     * Stores an upload as it comes, under a name of its own; nothing is ever overwritten. Guests, account "", sign and no
     * more.
     */
    async save(
      account: string,
      proposed: string,
      content: Iterable<Uint8Array> | AsyncIterable<Uint8Array>,
      now: number,
    ): Promise<string> {
      const parts = clean(proposed)
      checkOwner(db, parts, account)
      const name = parts
        .pop()!
        .replace(/\.[^.]*$/, '')
        .replace(/[^\w\u4e00-\u9fff-]/g, '')
        .slice(0, 60)
      let [path, type] = ['', '']
      const { size } = await write(({ head }) => {
        const kind = kindOf(head)
        if (!kind) refuse('仅支持上传图片或视频', 'bad-data')
        if (!account && !kind.type.startsWith('image/')) refuse('签名图片有误，请重新签名', 'bad-data')
        type = kind.type
        path = [...parts, `${name}-${newId()}${kind.suffix}`].join('/')
        return place(path)
      }, content)
      try {
        // Now, since others of the same account may have come at the same time.
        checkShare(db, account, size, now)
        db.run(
          `insert into file (path, account, company, type, size, create_time) values
             (:path, :account, coalesce((select company from account where id = :account), ''), :type, :size, :now)`,
          { path, account, type, size, now },
        )
      } catch (error) {
        await rm(place(path), { force: true })
        throw error
      }
      return FILE_PATH + path.split('/').map(encodeURIComponent).join('/')
    },

    /** A stored file, or the smaller copy of a picture that the query asks for. */
    async find(path: string, query = ''): Promise<Found | undefined> {
      const file = db.one<{ type: string }>('select type from file where path = :path', { path })
      if (!file) return undefined
      const width = Number(/^image\/resize,w_(\d+)$/.exec(query)?.[1])
      if (!WIDTHS.includes(width) || !file.type.startsWith('image/')) {
        return found(place(path), file.type)
      }
      const small = smaller(path, width)
      if (!existsSync(small)) {
        if (!making.has(small))
          making.set(
            small,
            shrink(path, width).finally(() => making.delete(small)),
          )
        try {
          await making.get(small)
        } catch (error) {
          // A broken picture, or a full disk: the whole file is better than none.
          console.warn('picture', path, (error as Error).message)
          return found(place(path), file.type)
        }
      }
      return found(small, 'image/webp')
    },

    /** Takes a file off the disk that no record names any more. */
    async remove(path: string): Promise<void> {
      for (const file of [place(path), ...WIDTHS.map((width) => smaller(path, width))]) await rm(file, { force: true })
    },
  }
}
