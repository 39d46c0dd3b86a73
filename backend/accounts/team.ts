/*
 * Lists, shows, saves and deletes the member records of one company. Both reads cut their answer
 * down to names when the viewer is no administrator. Both writers look the record up through
 * `find`, make their own refusals before they write, and call `checkInCharge` last, when it meets
 * the rows as already changed. A save also settles whether the record still stands for the same
 * person, because that decides whether its bound account stays.
 */
import { newId, type Database } from '../database/index.ts'
import { holds, holdsNumber, soughtFor } from '../database/keyword.ts'
import { refuse } from '../refuse.ts'
import { ADMINISTRATOR, mobileOf } from '../shared.ts'
import { addMember, bindRecord, formerRecord, hasWorked, LEAVES } from './binding.ts'
import { checkInCharge, liveRoles, roleNames, type Member } from './members.ts'
import { endInvitations } from './scenes.ts'

/** What the member form may set. */
export interface MemberData {
  name: string
  telephone: string
  remark: string
  state: number
  credit_amount: number | ''
  /**
   * Anything but 0 lets a save bind the account that has this mobile number.
   */
  auto_user_bind: number
  role_ids: string[]
  /** What an administrator had before, for when he is one no more. */
  former_roles?: string[]
  area_ids: string[]
  area_names: string[]
  /** Without them nothing changes; somebody new starts with all. */
  permissions?: string[]
  /** As the form has read it. */
  update_time?: number
}

interface MemberRow {
  _id: string
  name: string
  telephone: string
  enabled: number
  account: string | null
  role: string
  /**
   * A JSON array as text, like `grants`; it has to be parsed before use.
   */
  role_ids: string
  grants: string
  create_time: number
  update_time: number
  /**
   * JSON with whatever the form holds beyond the columns, and marks such as `invitation`,
   * `left_account` and `unproved`.
   */
  data: string
}

const COLUMNS = `id as _id, name, telephone, enabled, account, role, role_ids, grants, create_time, update_time, data`

interface MemberQuery {
  keyword: string
  /**
   * The last `_id` of the page before, "" for the first page.
   */
  lastId: string
  pageSize: number
  /** For pickers, which leave out the creator unless he is asked for. */
  simple: boolean
  hasCreator: boolean
}

/** The newest first. Who is no administrator gets names only. */
export function listMembers(db: Database, company: string, viewer: Member, query: MemberQuery) {
  const { lastId, pageSize, simple, hasCreator } = query
  // The page and the total share this text, so both count by the same conditions. Only an
  // administrator's keyword is also matched against telephone numbers; for others a hit would give
  // away a number that the list withholds.
  const from = `from member where company = :company and deleted = 0 and (:all or role <> 'creator')
    and (${holds("replace(lower(name), ' ', '')")} or (:admin and ${holdsNumber('telephone')}))`
  const values = {
    company,
    ...soughtFor(query.keyword.replaceAll(' ', '')),
    all: !simple || hasCreator,
    admin: viewer.isAdmin,
  }
  // The page goes on below the last row seen, with the id breaking ties: after (500, 'b') comes
  // (500, 'a'), then 499. The inner select does not ask for `deleted = 0`, so paging goes on even
  // if that member has been deleted meanwhile.
  const rows = db.all<MemberRow>(
    `select ${COLUMNS} ${from} and (:lastId = '' or (create_time, id) <
       (select create_time, id from member where company = :company and id = :lastId))
     order by create_time desc, id desc limit :pageSize`,
    { ...values, lastId, pageSize },
  )
  const listed = rows.map(({ _id, name, telephone, enabled, account, role, role_ids, create_time }) => ({
    _id,
    name,
    member_name: name,
    ...(viewer.isAdmin && {
      telephone,
      member_mobile: telephone,
      role,
      role_name: roleNames(db, company, role === 'creator', JSON.parse(role_ids)).join('、'),
      state: enabled,
      user_id: account ?? '',
      create_time,
    }),
  }))
  // Counts without `lastId`, so the total is the same on each page.
  return { rows: listed, total: db.one<{ total: number }>(`select count(*) total ${from}`, values)!.total }
}

const find = (db: Database, company: string, id: string): MemberRow =>
  db.one<MemberRow>(`select ${COLUMNS} from member where company = :company and id = :id and deleted = 0`, {
    company,
    id,
  }) ?? refuse('该成员已删除')

/** The whole record for administrators, to all others the name. */
export function memberDetail(db: Database, company: string, viewer: Member, id: string) {
  const { _id, name, telephone, enabled, role, role_ids, grants, update_time, data } = find(db, company, id)
  if (!viewer.isAdmin) return { _id, name }
  const ids: string[] = JSON.parse(role_ids)
  // Taken out of the rest so that the stored list is not passed on as it is; below, it goes
  // through `liveRoles` first.
  const { former_roles = [], ...stored } = JSON.parse(data)
  // The order matters: defaults come first, stored data replaces them, and the columns win over
  // both. A stored credit_amount of 500 replaces the ''.
  return {
    remark: '',
    credit_amount: '',
    available_amount: 0,
    auto_user_bind: 1,
    area_ids: [],
    area_names: [],
    ...stored,
    _id,
    name,
    telephone,
    state: enabled,
    role_ids: ids,
    former_roles: liveRoles(db, company, former_roles),
    role_names: roleNames(db, company, false, ids),
    permissions: JSON.parse(grants),
    update_time,
    ...(role === 'creator' && { role_id: 'creator' }),
  }
}

/** A role that was deleted while the form was open must not pass for granted. One that he has had from before just goes. */
function grantedRoles(db: Database, company: string, chosen: string[], before?: MemberRow): string[] {
  const live = liveRoles(db, company, chosen)
  const had: string[] = JSON.parse(before?.role_ids ?? '[]')
  // With b deleted and [a, b] chosen, a member who had b is left with [a], while one who never had
  // it is refused.
  if (chosen.some((id) => !live.includes(id) && !had.includes(id))) refuse('所选角色已删除，请重新选择')
  return live
}

/**
 * An empty list is not the same as none: [] takes every grant away, undefined keeps what was
 * there.
 */
const grantsOf = (permissions: string[] | undefined, before?: MemberRow): string =>
  permissions ? JSON.stringify([...new Set(permissions)]) : (before?.grants ?? '["all-wh","all-price"]')

/**
 * Whether a changed record has become somebody else's: a successor has taken the place, or the number was mistyped and let
 * a stranger in. Who has joined by a link, or has worked here already, just has another number.
 */
function isOther(
  db: Database,
  company: string,
  before: MemberRow,
  { name, mobile, account }: { name: string; mobile: string; account?: string },
): boolean {
  // A name alone is put right often: people join as 追风少年.
  if (!mobile || mobile === mobileOf(before.telephone) || (account && account === before.account)) return false
  // Not one character in common counts as another person: 小王 to 老李 does, 小王 to 王明 goes on to the
  // checks below.
  if (![...name].some((sign) => before.name.includes(sign))) return true
  if (JSON.parse(before.data).invitation) return false
  const bound = db.one<{ mobile: string | null }>('select mobile from account where id = :id', { id: before.account })
  // The bound account must still have the old number; a record with no account therefore never
  // counts as replaced here. An `account` at this point is a different one from the bound one,
  // since the same one has returned above.
  return bound?.mobile === mobileOf(before.telephone) && (!!account || !hasWorked(db, company, before._id))
}

interface Deed {
  db: Database
  company: string
  now: number
  tell(text: string): void
}

export function saveMember({ db, company, now, tell }: Deed, id: string, form: MemberData): void {
  // `data` takes whatever is not named here, so a new form field lands in the JSON column by
  // itself.
  const { name, telephone, state, role_ids, permissions, update_time, ...data } = form
  if (!name) refuse('请输入成员名称')
  if (!telephone) refuse('请输入成员手机号码')
  const before = id ? find(db, company, id) : undefined
  // Keeps a form that was opened earlier from overwriting a later save; without `update_time` the
  // check is skipped.
  if (before && update_time !== undefined && update_time !== before.update_time) refuse('成员已被他人修改，请重新打开')
  const isCreator = before?.role === 'creator'
  const mobile = mobileOf(telephone)
  const account = db.one<{ id: string }>('select id from account where mobile = :mobile', { mobile })?.id
  if (isCreator && !state) refuse('商户创建者不能停用')
  const isMoved = !!before && mobileOf(before.telephone) !== mobile
  // Looked for only when the number is new to the record. The account is compared too, which finds
  // a member who is bound to it under another number. Without an account the null matches nothing.
  const same =
    (!before || isMoved) &&
    db.one<{ name: string }>(
      `select name from member where company = :company and deleted = 0 and id <> :id
         and ((mobile = :mobile and mobile <> '') or account = :account)`,
      { company, mobile, id, account: account ?? null },
    )
  if (same) refuse(`该手机号已登记为成员“${same.name}”`)
  // Somebody new takes over the id that `formerRecord` finds, and gets a fresh one only when it
  // finds none. A changed number sets `unproved` to 1 unless it belongs to the account already
  // bound; then the null makes `json_patch` drop the mark.
  const values = {
    company,
    id: id || (formerRecord(db, company, { account, mobile, name }) ?? newId()),
    name,
    telephone,
    mobile,
    enabled: !!state,
    // The creator's rights are his anyway.
    role_ids: isCreator ? before.role_ids : JSON.stringify(grantedRoles(db, company, role_ids, before)),
    grants: isCreator ? before.grants : grantsOf(permissions, before),
    data: JSON.stringify({ ...data, ...(isMoved && { unproved: account === before.account ? null : 1 }) }),
    now,
  }
  if (before) {
    const isManager = (roles: string) => roles.includes(ADMINISTRATOR)
    // Being disabled or ceasing to be an administrator counts as a loss; other role changes do
    // not.
    const loses = (before.enabled && !state) || (isManager(before.role_ids) && !isManager(values.role_ids))
    const isReplaced = !isCreator && isOther(db, company, before, { name, mobile, account })
    if (loses || isReplaced) endInvitations(db, company, now, tell)
    if (isReplaced) {
      // Has to come before `bindRecord` below, which may give the record the account of the new
      // number; run later, this would wipe that binding.
      db.run(
        `update member set account = null, data = json_remove(data, '$.left_account') where company = :company and id = :id`,
        { company, id },
      )
    }
    // `json_patch` merges, so stored keys that the form does not send survive. `update_time`
    // always grows: a second save at 1000 stores 1001, and a form read at 1000 is then refused.
    db.run(
      `update member set name = :name, telephone = :telephone, mobile = :mobile, enabled = :enabled,
         role_ids = :role_ids, grants = :grants, data = json_patch(data, :data), update_time = max(:now, update_time + 1)
       where company = :company and id = :id`,
      values,
    )
  } else addMember(db, { ...values, account: null })
  // Comes after the row is written, since a new member has no row to bind before that.
  if (data.auto_user_bind && account) bindRecord(db, company, values.id, account)
  checkInCharge(db, company)
}

/** Once he is invited anew he may come back. */
export function deleteMember({ db, company, now, tell }: Deed, id: string): void {
  // `find` also refuses a member who is already deleted, so a second delete changes nothing.
  if (find(db, company, id).role === 'creator') refuse('商户创建者不能删除')
  endInvitations(db, company, now, tell)
  db.run(`update member set ${LEAVES} where company = :company and id = :id`, { company, id, now })
  checkInCharge(db, company)
}
