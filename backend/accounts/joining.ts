import { newId, type Database } from '../database/index.ts'
import { refuse } from '../refuse.ts'
import { mobileOf } from '../shared.ts'
import { addMember, bindRecord, formerRecord } from './binding.ts'
import { openScene, useScene } from './scenes.ts'

const DISABLED = '您在该商户的账号已停用，请联系管理员'

function refuseMember(db: Database, company: string, account: string): void {
  const known = db.one<{ enabled: number }>(
    'select enabled from member where company = :company and account = :account',
    { company, account },
  )
  if (known) refuse(known.enabled ? '您已是该商户的成员' : DISABLED)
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

/** The member who is registered with a number, one who waits for its owner before all others. */
const withNumber = (db: Database, company: string, mobile: string) =>
  db.one<{ id: string; account: string | null; enabled: number }>(
    `select id, account, enabled from member
     where company = :company and deleted = 0 and mobile = :mobile and mobile <> '' order by account is not null limit 1`,
    { company, mobile },
  )

/** Who joins by an invitation works in all warehouses, and sees no purchase price until somebody grants it. */
export function joinTeam(db: Database, sceneId: string, account: string, form: Joining, now: number): void {
  const scene = openScene(db, sceneId, 'mbjoin', now)
  if (!form.name) refuse('请填写您的姓名')
  if (!form.telephone) refuse('请填写你的手机号')
  refuseMember(db, scene.company, account)
  const mobile = mobileOf(form.telephone)
  const own = db.one<{ mobile: string | null }>('select mobile from account where id = :account', { account })!.mobile
  // Anybody can type a number. Who proves that it is his gets the record that waits for him, and there are no two.
  const waiting = own && withNumber(db, scene.company, own)
  if (waiting && !waiting.account) {
    if (!waiting.enabled) refuse(DISABLED)
    bindRecord(db, scene.company, waiting.id, account, scene.id)
    return useScene(db, scene)
  }
  const other = mobile !== own && withNumber(db, scene.company, mobile)
  if (other && other.account) refuse('该手机号已登记为本商户的其他成员，请核对后填写')
  if (other) refuse('该手机号已登记为本商户成员，请先在“个人资料”中绑定手机号，绑定后即可进入商户')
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
    data: JSON.stringify({
      job_no: form.job_no,
      auto_user_bind: 1,
      invitation: sceneId,
      ...(mobile !== own && { unproved: 1 }),
    }),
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
  const member =
    db.one<{ name: string; telephone: string; work_no: string }>(
      `select name, telephone, coalesce(data ->> 'job_no', '') work_no from member
       where company = :company and id = :member and deleted = 0`,
      { company: scene.company, member: JSON.parse(scene.data).member },
    ) ?? refuse('该成员已删除')
  return { company, member }
}
