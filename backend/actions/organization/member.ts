/*
 * Manages the members of a company and lets invited people in. Listing, reading, saving and
 * deleting work within the caller's company. The two invitation actions take no company from the
 * context: they go by scene and sceneId, first to show the invitation, then to join a team or bind
 * the account to a member.
 */
import { bindToMember, hasJoined, invitation, joinTeam } from '../../accounts/joining.ts'
import { deleteMember, listMembers, memberDetail, saveMember } from '../../accounts/team.ts'
import { hasWork } from '../../accounts/members.ts'
import { action, page, refuse } from '../../action.ts'
import { leftBy } from '../../documents/who.ts'
import { creditLimit, flag, id, list as listOf, object, oneOf, paging, phone, text, time } from '../../input.ts'

export const list = action({
  access: 'member',
  input: object({ keyword: text(64), simple: flag, hasCreator: flag, lastId: id, pageSize: paging.pageSize }),
  run({ db, company, member }, query) {
    const { rows, total } = listMembers(db, company, member, query)
    return page(rows, total)
  },
})

export const detail = action({
  access: 'joined',
  input: object({ id }),
  run({ db, company, member }, { id }) {
    // Members may read their own record without hasWork; only someone else's needs it.
    if (id !== member.id && !hasWork(member)) refuse('无操作权限', 'no-permission')
    return memberDetail(db, company, member, id)
  },
})

/**
 * Left-out role_ids and area_ids arrive as empty lists, whereas left-out permissions, former_roles
 * and update_time stay undefined, so saveMember can tell a missing value from an emptied one
 * there.
 */
export const save = action({
  access: 'admin',
  writes: true,
  input: object({
    id,
    data: object({
      name: text(50),
      telephone: phone,
      remark: text(500),
      state: time.default(1),
      credit_amount: creditLimit.default(''),
      auto_user_bind: time.default(1),
      role_ids: listOf(id, 50).default([]),
      former_roles: listOf(id, 50).optional(),
      area_ids: listOf(id, 200).default([]),
      area_names: listOf(text(500), 200).default([]),
      permissions: listOf(text(64), 500).optional(),
      update_time: time.optional(),
    }),
  }),
  run: (context, { id, data }) => saveMember(context, id, data),
})

/**
 * A const cannot be called delete, a reserved word, but an export can carry that name.
 */
export { remove as delete }
const remove = action({
  access: 'admin',
  writes: true,
  input: object({ id }),
  run: (context, { id }) => deleteMember(context, id),
})

/** Asked before a member is deleted. */
export const leaves = action({
  access: 'admin',
  input: object({ id }),
  run: ({ db, company }, { id }) => leftBy(db, company, id),
})

/** Whoever is invited reads by whom before he registers. Names and numbers of members stay behind the login. */
export const getMemberInviteInfo = action({
  access: 'none',
  input: object({ scene: oneOf(['mbjoin', 'mbbind']), sceneId: id }),
  run({ db, account, now }, { scene, sceneId }) {
    // Only mbjoin may be read without a login. With mbbind and no account the call ends here,
    // before invitation looks anything up.
    if (!account && scene !== 'mbjoin') refuse('您的登录已失效，请重新登录', 'uni-id-check-token-failed')
    return invitation(db, scene, sceneId, account, now)
  },
})

export const saveMemberFromInvite = action({
  access: 'login',
  writes: true,
  input: object({
    scene: oneOf(['mbjoin', 'mbbind']),
    sceneId: id,
    name: text(50),
    telephone: phone,
    job_no: text(50),
  }),
  run({ db, account, now }, { scene, sceneId, ...form }) {
    // Comes before both branches, so sending the form again after joining ends quietly instead of
    // joining or binding twice. The form's name, telephone and job_no are used only for mbjoin;
    // binding ignores them.
    if (hasJoined(db, sceneId, account)) return
    if (scene === 'mbjoin') joinTeam(db, sceneId, account, form, now)
    else bindToMember(db, sceneId, account, now)
  },
})
