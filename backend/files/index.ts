import { existsSync, mkdirSync } from 'node:fs'
import { readFile, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import sharp from 'sharp'
import { findMember } from '../accounts/members.ts'
import { newId, type Database } from '../database/index.ts'
import { refuse } from '../refuse.ts'
import { kindOf } from './kinds.ts'

/** Addresses of stored files begin with this; the host in front is today's, and never stored. */
export const FILE_PREFIX = '/file/'

/** Widths in which smaller copies are made. */
const WIDTHS = [120, 140, 230, 260, 360, 600, 800]

/** Folders that take files of any account; below them comes the month. */
const SHARED = ['temp-cloud-file', 'temp-share-file', 'temp-sign-file']

function clean(path: string): string[] {
  const parts = path.split('/').filter(Boolean)
  const odd = parts.some((part) => part === '.' || part === '..' || /[\\\0]/.test(part) || part.length > 120)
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

export function openFiles(db: Database, dataFolder: string) {
  const root = join(dataFolder, 'files')
  const place = (path: string) => join(root, ...path.split('/'))

  return {
    /** Stores an upload under a name of its own; nothing is ever overwritten. */
    async save(account: string, proposed: string, content: Buffer, now: number): Promise<string> {
      const parts = clean(proposed)
      checkOwner(db, parts, account)
      const kind = kindOf(content)
      if (!kind) refuse('仅支持上传图片或视频', 'bad-data')
      const name = parts
        .pop()!
        .replace(/\.[^.]*$/, '')
        .replace(/[^\w\u4e00-\u9fff-]/g, '')
        .slice(0, 60)
      const path = [...parts, `${name}-${newId()}${kind.suffix}`].join('/')
      mkdirSync(dirname(place(path)), { recursive: true })
      await writeFile(place(path), content, { flag: 'wx' })
      db.run('insert into file (path, account, type, size, create_time) values (:path, :account, :type, :size, :now)', {
        path,
        account,
        type: kind.type,
        size: content.length,
        now,
      })
      return FILE_PREFIX + path.split('/').map(encodeURIComponent).join('/')
    },

    /** A stored file, or the smaller copy of a picture that the query asks for. */
    async read(path: string, query = ''): Promise<{ content: Buffer; type: string } | undefined> {
      const file = db.one<{ type: string }>('select type from file where path = :path', { path })
      if (!file) return undefined
      const width = Number(/^image\/resize,w_(\d+)$/.exec(query)?.[1])
      if (!WIDTHS.includes(width) || !file.type.startsWith('image/')) {
        return { content: await readFile(place(path)), type: file.type }
      }
      const small = join(dataFolder, 'small', String(width), ...path.split('/')) + '.webp'
      if (!existsSync(small)) {
        mkdirSync(dirname(small), { recursive: true })
        const picture = sharp(place(path), { failOn: 'none' }).rotate().resize({ width, withoutEnlargement: true })
        await writeFile(small, await picture.webp({ quality: 80 }).toBuffer())
      }
      return { content: await readFile(small), type: 'image/webp' }
    },
  }
}
