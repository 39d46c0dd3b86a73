import { newId, type Database } from '../database/index.ts'
import { holds, holdsNumber, soughtFor } from '../database/keyword.ts'
import { refuse } from '../refuse.ts'
import { mobileOf } from '../shared.ts'
import { liveRoles, roleNames, type Member } from './members.ts'
import { madeAt, openScene, useScene, type Scene } from './scenes.ts'

/** What the member form may set. */
export interface MemberData {
  name: string
  telephone: string
  remark: string
  state: number
  credit_amount: number | ''
  auto_user_bind: number
  role_ids: string[]
  area_ids: string[]
  area_names: string[]
  permissions: string[]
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
  role_ids: string
  grants: string
  create_time: number
  update_time: number
  data: string
}

const COLUMNS = `id as _id, name, telephone, enabled, account, role, role_ids, grants, create_time, update_time, data`

interface MemberQuery {
  keyword: string
  lastId: string
  pageSize: number
  /** For pickers, which leave out the creator unless he is asked for. */
  simple: boolean
  hasCreator: boolean
}

/** The newest first. Who is no administrator gets names only. */
export function listMembers(db: Database, company: string, viewer: Member, query: MemberQuery) {
  const { lastId, pageSize, simple, hasCreator } = query
  const from = `from member where company = :company and deleted = 0 and (:all or role <> 'creator')
    and (${holds("replace(lower(name), ' ', '')")} or (:admin and ${holdsNumber('telephone')}))`
  const values = {
    company,
    ...soughtFor(query.keyword.replaceAll(' ', '')),
    all: !simple || hasCreator,
    admin: viewer.isAdmin,
  }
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
  return {
    remark: '',
    credit_amount: '',
    available_amount: 0,
    auto_user_bind: 1,
    area_ids: [],
    area_names: [],
    ...JSON.parse(data),
    _id,
    name,
    telephone,
    state: enabled,
    role_ids: ids,
    role_names: roleNames(db, company, false, ids),
    permissions: JSON.parse(grants),
    update_time,
    ...(role === 'creator' && { role_id: 'creator' }),
  }
}

/** A number was verified: whoever was entered with it in any company is this account now. */
export function bindMembers(db: Database, account: string, mobile: string): void {
  const entered = db.all<{ company: string; id: string }>(
    `select company, id from member
     where mobile = :mobile and account is null and deleted = 0 and data ->> 'auto_user_bind' = 1`,
    { mobile },
  )
  for (const { company, id } of entered) bindRecord(db, company, id, account)
}

/** A role that was deleted while the form was open must not pass for granted. One that he has had from before just goes. */
function grantedRoles(db: Database, company: string, chosen: string[], before?: MemberRow): string[] {
  const live = liveRoles(db, company, chosen)
  const had: string[] = JSON.parse(before?.role_ids ?? '[]')
  if (chosen.some((id) => !live.includes(id) && !had.includes(id))) refuse('所选角色已删除，请重新选择')
  return live
}

/**
 * The record that somebody had when he left. Whoever comes back goes on with it, or his customers and sales would stay with
 * a stranger of the same name. The telephone of the shop passes on to his successor, who is another person.
 */
const formerRecord = (
  db: Database,
  company: string,
  who: { account?: string; mobile?: string; name?: string },
): string | undefined =>
  db
    .all<{ id: string; name: string; telephone: string; account: string }>(
      `select id, name, telephone, data ->> 'left_account' account from member where company = :company and deleted = 1
       order by data ->> 'left_time' desc`,
      { company },
    )
    .find(
      ({ name, telephone, account }) =>
        (who.account && account === who.account) ||
        (who.mobile && mobileOf(telephone) === who.mobile && name === who.name),
    )?.id

/** The columns that name members. */
export const NAMING_MEMBERS: Record<string, readonly string[]> = {
  store: ['owner'],
  visit: ['member'],
  billdoc: ['member'],
  trade: ['member', 'seller'],
  trade_line: ['seller'],
  stock_order: ['member'],
  money_order: ['member', 'party'],
  money_transfer: ['member'],
}

/**
 * Gives a record that waits for its person to an account. What else he has been in the company comes along: he was let go
 * and entered anew under another number, or has joined by a link while this record was waiting. The rights that he works
 * with stay then, unless nobody has given him any.
 */
function bindRecord(db: Database, company: string, id: string, account: string, sceneId?: string): boolean {
  const waiting = db.one<MemberRow>(
    `select ${COLUMNS} from member where company = :company and id = :id and account is null and deleted = 0`,
    { company, id },
  )
  if (!waiting) return false
  const others = db.all<MemberRow>(
    `select ${COLUMNS} from member where company = :company and id <> :id
       and (account = :account or (deleted = 1 and data ->> 'left_account' = :account))`,
    { company, id, account },
  )
  const present = others.find((other) => other.account)
  // Whoever was disabled does not come back by a second record, and the creator needs none.
  if (present && (present.role || !present.enabled || !waiting.enabled)) return false
  for (const { _id: other } of others) {
    for (const [table, columns] of Object.entries(NAMING_MEMBERS)) {
      for (const column of columns) {
        db.run(`update ${table} set ${column} = :id where company = :company and ${column} = :other`, {
          company,
          id,
          other,
        })
      }
    }
    db.run('delete from member where company = :company and id = :other', { company, other })
  }
  const { role_ids, grants } = present && present.role_ids !== '[]' ? present : waiting
  db.run(
    `update member set account = :account, role_ids = :role_ids, grants = :grants, data = json_patch(data, :data)
     where company = :company and id = :id`,
    { company, id, account, role_ids, grants, data: JSON.stringify({ invitation: sceneId }) },
  )
  return true
}

/** Makes a record, or puts one that was left in its place anew: what he was granted then does not count any more. */
function addMember(
  db: Database,
  values: Record<'company' | 'id' | 'name' | 'telephone' | 'mobile' | 'role_ids' | 'grants' | 'data', string> & {
    account: string | null
    enabled: boolean
    now: number
  },
): void {
  db.run(
    `insert into member (company, id, account, name, telephone, mobile, enabled, role_ids, grants, create_time, data)
     values (:company, :id, :account, :name, :telephone, :mobile, :enabled, :role_ids, :grants, :now, :data)
     on conflict (company, id) do update set account = :account, name = :name, telephone = :telephone, mobile = :mobile,
       enabled = :enabled, role_ids = :role_ids, grants = :grants, deleted = 0,
       data = json_set(:data, '$.left_account', data ->> 'left_account'),
       update_time = max(:now, update_time + 1)`,
    values,
  )
}

export function saveMember(db: Database, company: string, id: string, form: MemberData, now: number): void {
  const { name, telephone, state, role_ids, permissions, update_time, ...data } = form
  if (!name) refuse('请输入成员名称')
  if (!telephone) refuse('请输入成员手机号码')
  const before = id ? find(db, company, id) : undefined
  if (before && update_time !== undefined && update_time !== before.update_time) refuse('成员已被他人修改，请重新打开')
  const isCreator = before?.role === 'creator'
  const mobile = mobileOf(telephone)
  const account = db.one<{ id: string }>('select id from account where mobile = :mobile', { mobile })?.id
  if (isCreator && !state) refuse('商户创建者不能停用')
  const same =
    (!before || mobileOf(before.telephone) !== mobile) &&
    db.one<{ name: string }>(
      `select name from member where company = :company and deleted = 0 and id <> :id
         and ((mobile = :mobile and mobile <> '') or account = :account)`,
      { company, mobile, id, account: account ?? null },
    )
  if (same) refuse(`该手机号已登记为成员“${same.name}”`)
  const values = {
    company,
    id: id || (formerRecord(db, company, { account, mobile, name }) ?? newId()),
    name,
    telephone,
    mobile,
    enabled: !!state,
    // The creator's rights are his anyway.
    role_ids: isCreator ? before.role_ids : JSON.stringify(grantedRoles(db, company, role_ids, before)),
    grants: isCreator ? before.grants : JSON.stringify([...new Set(permissions)]),
    data: JSON.stringify(data),
    now,
  }
  if (before) {
    db.run(
      `update member set name = :name, telephone = :telephone, mobile = :mobile, enabled = :enabled,
         role_ids = :role_ids, grants = :grants, data = json_patch(data, :data), update_time = max(:now, update_time + 1)
       where company = :company and id = :id`,
      values,
    )
  } else addMember(db, { ...values, account: null })
  if (data.auto_user_bind && account) bindRecord(db, company, values.id, account)
}

/** Old documents still name who has left; his account is free to join again. */
export const LEAVES = `deleted = 1, enabled = 0, account = null, mobile = '',
  data = json_set(data, '$.left_account', account, '$.left_time', :now)`

/** Once he is invited anew he may come back. */
export function deleteMember(db: Database, company: string, id: string, now: number): void {
  if (find(db, company, id).role === 'creator') refuse('商户创建者不能删除')
  db.run(`update member set ${LEAVES} where company = :company and id = :id`, { company, id, now })
}

/** An invitation for many is still in the chat of somebody who was let go after it was sent. */
const hasLeftSince = (db: Database, scene: Scene, account: string) =>
  !!db.one(
    `select 1 from member where company = :company and deleted = 1
       and data ->> 'left_account' = :account and data ->> 'left_time' > :made`,
    { company: scene.company, account, made: madeAt(scene) },
  )

function refuseMember(db: Database, company: string, account: string): void {
  const known = db.one<{ enabled: number }>(
    'select enabled from member where company = :company and account = :account',
    { company, account },
  )
  if (known) refuse(known.enabled ? '您已是该商户的成员' : '您在该商户的账号已停用，请联系管理员')
}

/** Whether he works for a company by this very invitation. Without the first answer he asks once more. */
export const hasJoined = (db: Database, sceneId: string, account: string): boolean =>
  !!db.one(
    `select 1 from member
     where account = :account and enabled = 1 and deleted = 0 and data ->> 'invitation' = :sceneId`,
    { account, sceneId },
  )

/** The company of an invitation that the account already works for, by this invitation or in another way. */
export const joinedCompany = (db: Database, sceneId: string, account: string): string | undefined =>
  db.one<{ company: string }>(
    `select company from member
     where account = :account and enabled = 1 and deleted = 0 and (data ->> 'invitation' = :sceneId
       or company = (select company from scene where id = :sceneId and kind in ('mbjoin', 'mbbind')))`,
    { account, sceneId },
  )?.company

export interface Joining {
  name: string
  telephone: string
  job_no: string
}

/** Who joins by an invitation works in all warehouses, and sees no purchase price until somebody grants it. */
export function joinTeam(db: Database, sceneId: string, account: string, form: Joining, now: number): void {
  const scene = openScene(db, sceneId, 'mbjoin', now)
  if (!form.name) refuse('请填写您的姓名')
  if (!form.telephone) refuse('请填写你的手机号')
  refuseMember(db, scene.company, account)
  if (hasLeftSince(db, scene, account)) refuse('您已离开该商户，请联系管理员重新邀请')
  const mobile = mobileOf(form.telephone)
  const entered = db.one<{ id: string; isBack: number | null }>(
    `select id, data ->> 'left_account' = :account isBack from member
     where company = :company and account is null and deleted = 0
       and (data ->> 'left_account' = :account or (mobile = :mobile and mobile <> '' and data ->> 'auto_user_bind' = 1))
     order by isBack desc limit 1`,
    { company: scene.company, account, mobile },
  )
  // Anybody can type a number. Who proves that it is his gets the record that waits for him, and there are no two.
  if (entered) {
    const isOwn =
      entered.isBack || db.one('select 1 from account where id = :account and mobile = :mobile', { account, mobile })
    if (!isOwn) refuse('该手机号已登记为本商户成员，请先在“个人资料”中绑定手机号，绑定后即可进入商户')
    bindRecord(db, scene.company, entered.id, account, scene.id)
    return useScene(db, scene)
  }
  addMember(db, {
    company: scene.company,
    id: formerRecord(db, scene.company, { account }) ?? newId(),
    account,
    name: form.name,
    telephone: form.telephone,
    mobile,
    enabled: true,
    role_ids: '[]',
    grants: '["all-wh"]',
    now,
    data: JSON.stringify({ job_no: form.job_no, auto_user_bind: 1, invitation: sceneId }),
  })
  useScene(db, scene)
}

/** Binds the caller's account to the member record that a scene is about. */
export function bindToMember(db: Database, sceneId: string, account: string, now: number): void {
  const scene = openScene(db, sceneId, 'mbbind', now)
  refuseMember(db, scene.company, account)
  const { member } = JSON.parse(scene.data)
  if (!bindRecord(db, scene.company, member, account, scene.id)) refuse('该成员已绑定其他账号或已删除')
  useScene(db, scene)
}

function companyCard(db: Database, id: string) {
  const company = db.one<{ _id: string; name: string; logoUrl: string | null }>(
    `select id as _id, name, data ->> 'logoUrl' as logoUrl from company where id = :id`,
    { id },
  )!
  return { ...company, logoUrl: company.logoUrl ?? '' }
}

/** What the invited person sees before he agrees; who is in already needs no invitation that still holds. */
export function invitation(db: Database, kind: 'mbjoin' | 'mbbind', sceneId: string, account: string, now: number) {
  const joined = joinedCompany(db, sceneId, account)
  if (joined) return { company: companyCard(db, joined), joined: true }
  const scene = openScene(db, sceneId, kind, now)
  const company = companyCard(db, scene.company)
  if (kind === 'mbjoin') return { company }
  const { name, telephone, data } = find(db, scene.company, JSON.parse(scene.data).member)
  return { company, member: { name, telephone, work_no: JSON.parse(data).job_no ?? '' } }
}
