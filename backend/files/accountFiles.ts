import type { Database } from '../database/index.ts'
import { refuse } from '../refuse.ts'
import { FILE_PREFIX } from './index.ts'

/** The path of a stored file; nothing for any other address. */
export function pathOf(address: string): string {
  if (!address.startsWith(FILE_PREFIX)) return ''
  try {
    return decodeURIComponent(address.slice(FILE_PREFIX.length))
  } catch {
    return ''
  }
}

const AVATARS = (account: string) => `cloud-file/user/${account}/avatar/`

/** Signatures and avatars are files of this very account, not any address of the web. */
export function checkOwnFile(db: Database, account: string, address: string, folder = ''): void {
  const path = pathOf(address)
  if (
    !path ||
    !path.startsWith(folder) ||
    !db.one('select 1 from file where path = :path and account = :account', { path, account })
  ) {
    refuse('图片有误，请重新上传', 'bad-data')
  }
}

export const checkAvatar = (db: Database, account: string, address: string): void =>
  checkOwnFile(db, account, address, AVATARS(account))

/** Forgets the picture that an account has shown until now, unless it is the next one; its file goes once that is stored. */
export function dropAvatar(db: Database, account: string, next: string, removeFile: (path: string) => void): void {
  const { url } = db.one<{ url: string | null }>(
    `select data ->> '$.avatar_file.url' as url from account where id = :account`,
    { account },
  )!
  const path = url === next ? '' : pathOf(url ?? '')
  // Earlier ones may be pictures that goods show, too.
  if (!path.startsWith(AVATARS(account))) return
  if (db.run('delete from file where path = :path and account = :account', { path, account })) removeFile(path)
}
