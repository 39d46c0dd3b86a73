/*
 * Wraps the requests for members, their invitations and roles. Reads hand the reply of `get` on,
 * changes that of `post`; nothing is kept between calls.
 */
import { get, post } from '@/common/http'
import type { Invitation, Member, MemberData, MemberRow, Role } from '@/records/member'

export const listMember = (query: object) => get<{ data: Member[]; total: number }>('organization/member/list', query)
/**
 * Asks the same address as `listMember`; only the type of the rows differs, so the query has to
 * fit it.
 */
export const listMemberRows = (query: object) =>
  get<{ data: MemberRow[]; total: number }>('organization/member/list', query)
export const getMemberDetail = (id: string) => get<MemberData>('organization/member/detail', { id })
/**
 * The id goes beside the data, whose type leaves `_id` out. With "" `saves` becomes 'new', with
 * "m1" it is "m1".
 */
export const saveMember = (data: Omit<MemberData, '_id'>, id: string) =>
  post('organization/member/save', { data, id }, { saves: id || 'new' })
/** His customers with their open documents, open ones of others, and other money documents that wait for approval. */
export const memberLeaves = (id: string) =>
  get<{ stores: number; orders: number; others: number; money: number }>('organization/member/leaves', { id })
export const deleteMember = (id: string) => post('organization/member/delete', { id })

export const getMemberInviteInfo = (scene: 'mbjoin' | 'mbbind', sceneId: string) =>
  get<Invitation>('organization/member/getMemberInviteInfo', { scene, sceneId })
/**
 * Only someone who joins sends name, telephone and job number; a binding answer is the scene and
 * its id alone.
 */
export const saveMemberFromInvite = (
  answer:
    | { scene: 'mbjoin'; sceneId: string; name: string; telephone: string; job_no: string }
    | { scene: 'mbbind'; sceneId: string },
) => post('organization/member/saveMemberFromInvite', answer)

export const listRole = (query: object = {}) => get<{ data: Role[]; total: number }>('organization/role/list', query)
export const getRole = (id: string) => get<Role>('organization/role/detail', { id })
/**
 * Name and permissions must be there even for a change. Without an id, or with "", `saves` is
 * 'new'.
 */
export const saveRole = (data: Pick<Role, 'name' | 'permissions'> & Partial<Role>, id?: string) =>
  post('organization/role/save', { data, id }, { saves: id || 'new' })
export const deleteRole = (id: string) => post('organization/role/delete', { id })
