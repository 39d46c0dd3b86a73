/*
 * Puts one working member for each ready-made role into the owner's company. The owner makes a
 * single invitation; then, for each entry of STAFF, the role is saved, a new user signs up and
 * joins by that invitation, and the owner gives the new member the role and extra permissions.
 * Each step needs an id or a row that the step before it brought about, so the calls run strictly
 * one after another. The signed-in callers come back by preset, with a readable login line for
 * each.
 */
import { signUp, type Caller } from '../../backend/caller.ts'
import type { Database } from '../../backend/database/index.ts'
import { RolePresets } from '../../src/common/permissions.ts'
import type { MemberData, MemberRow, Role } from '../../src/records/member.ts'

/** Who works here, by the ready-made role, and what he needs for it beside that. */
const STAFF: Record<keyof typeof RolePresets, { username: string; name: string; telephone: string; grants: string[] }> =
  {
    sales: {
      username: 'sales',
      name: '李强',
      telephone: '13805710026',
      grants: ['price', 'market-price', 'min-price'],
    },
    purchase: {
      username: 'buyer',
      name: '王海涛',
      telephone: '13957120418',
      grants: ['bid-price', 'purchase-refund-create', 'purchase-refund-query'],
    },
    warehouse: {
      username: 'store',
      name: '赵大勇',
      telephone: '15068173390',
      grants: ['stock-invetak-create'],
    },
    finance: {
      username: 'books',
      name: '孙丽华',
      telephone: '18867150732',
      grants: ['all-price', 'query-orders-all', 'query-store-all'],
    },
  }

export type Staff = Record<keyof typeof RolePresets, Caller>

/** Takes staff on the way an owner does: roles, an invitation, and what each may do. Answers them and their logins. */
export async function fillStaff(db: Database, owner: Caller, password: string) {
  const { sceneId } = await owner.call('commonv2/scene/createSceneQrCode', {
    scene: 'mbjoin',
    data: { multiple: true },
  })
  const logins: string[] = []
  // Starts empty behind a cast and is complete only after the loop, as STAFF must have an entry
  // for every preset.
  const staff = {} as Staff
  for (const [preset, { username, name, telephone, grants }] of Object.entries(STAFF)) {
    const { role, codes } = RolePresets[preset as keyof typeof RolePresets]
    await owner.call('organization/role/save', { data: { name: role, permissions: codes } })
    // The id is looked up by name and the first hit is taken, so the keyword has to bring the
    // wanted role first.
    const roles = await owner.call<{ data: Role[] }>('organization/role/list', { keyword: role })
    const person = await signUp(db, { username, password, nickname: name })
    // The person joins by himself; the telephone given here is what the owner finds the new row
    // by.
    await person.call('organization/member/saveMemberFromInvite', { scene: 'mbjoin', sceneId, name, telephone })
    const members = await owner.call<{ data: MemberRow[] }>('organization/member/list', { keyword: telephone })
    const id = members.data[0]!._id
    const member = await owner.call<MemberData>('organization/member/detail', { id })
    // The detail is spread first so that its other fields are sent back as they came, while roles
    // and permissions are replaced whole: the warehouse keeper ends with 'all-wh' and
    // 'stock-invetak-create'.
    const data = { ...member, role_ids: [roles.data[0]!._id], permissions: ['all-wh', ...grants] }
    await owner.call('organization/member/save', { id, data })
    // Changes the caller itself, and only now that the person has joined the owner's company.
    staff[preset as keyof Staff] = Object.assign(person, { company: owner.company })
    logins.push(`${role.replace(' ', '')}${name} ${username}，密码 ${password}`)
  }
  return { staff, logins }
}
