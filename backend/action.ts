import type { z } from 'zod'
import type { Member } from './accounts/members.ts'
import type { Shop } from './accounts/shops.ts'
import type { Database } from './database/index.ts'
import type { Operator } from './operator/index.ts'
import type { Message } from './outbox/index.ts'
import type { PermissionCode } from './shared.ts'

export { page } from './page.ts'
export { refuse } from './refuse.ts'

/** Who may call an action: "joined" also members who have no role yet. Of a list of codes any one is enough. */
export type Access =
  'none' | 'login' | 'joined' | 'member' | 'admin' | 'creator' | PermissionCode | readonly PermissionCode[]

export interface Context {
  db: Database
  now: number
  /** The caller's account, "" for a guest. */
  account: string
  /** The caller's company, "" where the action needs none. */
  company: string
  /** The shop that the caller stands in. Only actions for buyers may read it. */
  shop: Shop
  /** What the phone names, unchecked: for actions that strangers and members share. */
  named: { company: string; shop: string }
  /** The caller in that company. Only actions for members may read it. */
  member: Member
  token: string
  operator: Operator
  /** The address under which the phone has reached this server. */
  origin: string
  /** The network address that the request came from. */
  address: string
  /** Says what else there is to know beside that it has worked. */
  tell(text: string): void
  /** Hands over a message that leaves the machine once the change is stored. */
  send(message: Message): void
  /** What this server itself shows at a path, by which the phone names a picture; nothing when there is none. */
  readOwn(path: string): Promise<Buffer | undefined>
  /** Takes a stored file off the disk, by its path, once the change is stored. */
  removeFile(path: string): void
}

export interface Action<I = any, B = any, R = any> {
  access: Access
  /** For buyers: guests or accounts of their own, who belong to no company. Theirs is that of an open shop. */
  buyers?: boolean
  /** The reply is stored with the change, so that a repeated request is not done twice. */
  writes?: boolean
  /**
   * Reads so much that others would wait, such as a report: a second process does it, which can't write. It does what
   * stands in `before`; without that, the whole action.
   */
  long?: boolean
  input?: z.ZodType<I>
  /**
   * What has to wait: hashes, pictures, spreadsheets. Reads at most, or notes what it is about to ask of others; what it
   * read may have changed when `run` starts.
   */
  before?(context: Context, input: I): Promise<B>
  /** Runs to its end before any other request is looked at. */
  run(context: Context, input: I, before: B): R extends Promise<unknown> ? never : R
}

export const action = <I = unknown, B = undefined, R = unknown>(definition: Action<I, B, R>): Action<I, B, R> =>
  definition

export class KeptRefusal {
  constructor(
    readonly text: string,
    readonly code: string,
  ) {}
}

/** Says no like `refuse`, but keeps what `run` has written, such as the count of wrong passwords. */
export const refuseAndKeep = (text: string, code = 'refused'): KeptRefusal => new KeptRefusal(text, code)
