/*
 * Plays through how people get into a company, what they may do there and how they are let go,
 * mostly by the same actions that a client calls. Each test makes a backend of its own, an owner
 * and some persons, and reads the outcome from later replies. `call` boils a reply down to one
 * value, so a refusal is compared as text and a success as data. Where a step such as proving a
 * number would take long, a test writes to the database or calls `bindMembers` directly.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { testBackend, type Person } from '../testing.ts'
import { closeAccount } from './accounts.ts'
import { collectAnswer, makeScene } from './scenes.ts'
import { bindMembers } from './binding.ts'

// Without this, a test that has moved the date would leave the following ones running minutes or
// days ahead.
afterEach(() => void vi.useRealTimers())

/**
 * Gives the message if the code is truthy, else the data, which is null for the saves here. The
 * company comes from `who.company` at the time of the call, so a test moves a person into a
 * company by setting that field.
 */
const call = async (who: Person, action: string, data: object = {}) => {
  const { code, message, data: answer } = await who.call(action, data, { companyId: who.company })
  return code ? message : answer
}
/**
 * The id is all that a joiner needs. The link is good for one person unless `multiple` is set.
 */
const invite = async (owner: Person, multiple = false): Promise<string> =>
  (await call(owner, 'commonv2/scene/createSceneQrCode', { scene: 'mbjoin', data: { multiple } })).sceneId
/**
 * Whoever joins through this is called 小李 and has the telephone "1", so only the account tells two
 * of them apart.
 */
const join = (who: Person, sceneId: string) =>
  call(who, 'organization/member/saveMemberFromInvite', { scene: 'mbjoin', sceneId, name: '小李', telephone: '1' })
/**
 * Undefined means that the account is not let in: a refusal arrives as a string, which has no
 * `permissions`. An empty list is something else, a member without any rights.
 */
const rights = async (who: Person, companyId: string) =>
  (await call(who, 'user/getUserCompany', { companyId })).permissions

test('an invitation is good once, for one kind and some days; one for many goes on', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const sceneId = await invite(owner)
  const [one, other] = [backend.person(), backend.person()]
  // The wrong kind is refused in the reply only. The stored scene stays as it was, so the next
  // look, with the right kind, finds it open.
  expect(await call(one, 'commonv2/scene/getScene', { sceneId, scene: 'pclogin' })).toMatchObject({ state: -1 })
  expect(await call(one, 'commonv2/scene/getScene', { sceneId, scene: 'mbjoin' })).toMatchObject({ state: 1 })
  expect(await join(one, sceneId)).toBeNull()
  expect(await join(other, sceneId)).toContain('已被使用')
  // The first answer may have got lost on its way.
  expect(await join(one, sceneId)).toBeNull()
  // The owner and one member: the repeated answer has made no second record.
  expect((await call(owner, 'organization/member/list')).total).toBe(2)
  // Joining grants all-wh and nothing else. The second code is what `findMember` adds for the one
  // open warehouse of the company.
  expect(await rights(one, owner.company)).toEqual(['all-wh', expect.stringMatching(/^wh-/)])

  // `useScene` leaves a link for many untouched, so it is still open after each join. A member who
  // follows it again is told that he is one, whereas the repeat on his own single link passes
  // silently.
  const open = await invite(owner, true)
  expect(await join(one, open)).toBe('您已是该商户的成员')
  expect(await join(other, open)).toBeNull()
  // An mbjoin scene can be answered for three days, so four days later it has run out. Only `Date`
  // is faked; timers go on as usual, and awaited calls don't hang.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 4 * 86_400_000 })
  expect(await join(backend.person(), open)).toContain('已过期')
  // An empty id finds no scene at all, which is told apart from one that has run out.
  expect(await join(backend.person(), '')).toContain('无效')
  // Whoever has joined is led in, whatever has become of the invitation.
  const look = (who: Person, action: string) => call(who, action, { sceneId, scene: 'mbjoin' })
  // This invitation is both used and past its end by now. A look that went by the scene alone
  // would give state -1; his membership decides first.
  expect(await look(one, 'commonv2/scene/getScene')).toMatchObject({ state: 9, message: '' })
  expect(await look(one, 'organization/member/getMemberInviteInfo')).toMatchObject({
    company: { _id: owner.company },
    joined: true,
  })
  // For a stranger the scene decides. `faultOf` tests for state 9 before it looks at the end, so
  // he hears that the code is used, not that it has expired.
  expect(await look(backend.person(), 'organization/member/getMemberInviteInfo')).toContain('已被使用')
})

test('an account takes over the record that was made for it, also when it asks twice; no other account does', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  await call(owner, 'organization/member/save', { id: '', data: { name: '小王', telephone: '1' } })
  const [{ _id: member }] = (await call(owner, 'organization/member/list')).data
  // Made directly, since the scene has to name the record that waits. The secret is dropped: it
  // serves to collect an answer, and answering takes the id only.
  const { id: sceneId } = makeScene(
    backend.db,
    { kind: 'mbbind', company: owner.company, data: { member } },
    Date.now(),
  )
  // Sends neither name nor telephone, as the record has both already.
  const bind = (who: Person) => call(who, 'organization/member/saveMemberFromInvite', { scene: 'mbbind', sceneId })
  const one = backend.person()
  // The elements are awaited from left to right, so the second call is a true repeat by the same
  // account and the third comes from another one after the scene is used up.
  expect([await bind(one), await bind(one), await bind(backend.person())]).toEqual([
    null,
    null,
    expect.stringContaining('已被使用'),
  ])
  // The owner saved the record without any `permissions`, and it still has all warehouses.
  expect(await rights(one, owner.company)).toContain('all-wh')
})

test('whoever is disabled or deleted is out with the next call; a deleted one may join again', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const clerk = backend.person()
  const open = await invite(owner, true)
  await join(clerk, open)
  // From here on the clerk's calls name the owner's company; before, they would not have been
  // about this membership.
  clerk.company = owner.company
  const [row] = (await call(owner, 'organization/member/list')).data
  // update_time is left out on purpose: the same copy is saved twice below, and with its old time
  // the second save would count as a conflict.
  const { update_time: _, ...member } = await call(owner, 'organization/member/detail', { id: row._id })
  const save = (change: object) =>
    call(owner, 'organization/member/save', { id: row._id, data: { ...member, ...change } })
  // `findMember` takes enabled members only, so a disabled one is treated as if he did not belong
  // to the company.
  await save({ state: 0 })
  expect(await call(clerk, 'stockv2/warehouse/list')).toContain('请切换商户')
  // The copy still has its first state, so this save enables him again and takes his permissions
  // instead. He is a member now, but one without work, and gets another message.
  await save({ permissions: [] })
  expect(await call(clerk, 'stockv2/warehouse/list')).toContain('没有分配角色')
  // His own account is not touched by what a company does with him.
  expect(await call(clerk, 'user/getUserInfo')).toMatchObject({ _id: clerk.account })
  // A minute is far less than the three days of an invitation. That the link is refused below is
  // therefore due to the deletion.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 })
  await call(owner, 'organization/member/delete', { id: row._id })
  expect(await call(clerk, 'stockv2/warehouse/list')).toContain('请切换商户')
  expect(await join(clerk, open)).toContain('已过期')
  expect(await join(clerk, await invite(owner))).toBeNull()
  // A newcomer has all-wh, as the last line shows, but that alone does not count as work. Somebody
  // has to give him a role or a further right first.
  expect(await call(clerk, 'stockv2/warehouse/list')).toContain('没有分配角色')
  // His customers and sales are his again, without what he was granted then.
  const back = (await call(owner, 'organization/member/list')).data.filter(({ role }: any) => role !== 'creator')
  // The same id as before: joining again revives the old record and makes no new one.
  expect(back.map(({ _id }: any) => _id)).toEqual([row._id])
  expect(await rights(clerk, owner.company)).toEqual(['all-wh', expect.stringMatching(/^wh-/)])
})

// Members and roles follow the same rule, so one body runs for both; `kind` goes into the name of
// the action, and `told` is the refusal expected.
test.for([
  ['member', { state: 0 }, '成员已被他人修改，请重新打开'],
  ['role', { permissions: [] }, '角色已被他人修改，请重新打开'],
] as const)('a %s that two have open: the later one brings back nothing', async ([kind, change, told]) => {
  using backend = testBackend()
  const owner = await backend.owner()
  backend.member(owner, 'goods-query')
  const [{ _id: id }] = (await call(owner, `organization/${kind}/list`, { simple: true })).data
  const read = () => call(owner, `organization/${kind}/detail`, { id })
  const save = (data: object) => call(owner, `organization/${kind}/save`, { id, data })
  // The copy carries the update_time of this reading, and both saves below send it. The first one
  // moves the stored time on, so the second no longer matches.
  const opened = { ...(await read()), name: '小李', telephone: '1' }
  expect(await save({ ...opened, ...change })).toBeNull()
  expect(await save({ ...opened, remark: '早班' })).toBe(told)
  // The refused save has written nothing, neither its remark nor the old value of what the first
  // one changed.
  expect(await read()).toMatchObject(change)
  // Read afresh, the same edit goes through and keeps the earlier change.
  expect(await save({ ...(await read()), remark: '早班' })).toBeNull()
  expect(await read()).toMatchObject({ ...change, remark: '早班' })
})

// The second form still holds the old address. Were it saved, it would wipe out 青石镇 along with its
// own change of the telephone.
test('a company record that two have open: the later one is told, and undoes nothing', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const opened = { ...(await call(owner, 'company/getCompany')), telephone: '1' }
  const save = (data: object) => call(owner, 'company/saveCompany', data)
  expect(await save({ ...opened, address: '青石镇' })).toBeNull()
  expect(await save({ ...opened, telephone: '2' })).toBe('商户信息已被他人修改，请重新打开')
  expect(await call(owner, 'company/getCompany')).toMatchObject({ address: '青石镇', telephone: '1' })
})

test('a member entered with a number is the account that verifies it, also later', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  // Full-width digits, a country code, a space and a hyphen: all of it comes down to 13900000001,
  // the number that is proved below.
  const data = { name: '小王', telephone: '+86 １３９ 0000-0001', permissions: ['all-wh'] }
  await call(owner, 'organization/member/save', { id: '', data })
  // Search words are evened out like the stored number, so mixed digit widths, the prefix +86 and
  // a space within a name still find the one record.
  for (const keyword of ['１３9 00000001', '+8613900000001', '小 王']) {
    expect((await call(owner, 'organization/member/list', { keyword })).data).toMatchObject([{ name: '小王' }])
  }
  // Typing a number proves nothing. Since a record is waiting for this one, the joiner is sent to
  // his profile to verify it first.
  const joining = { scene: 'mbjoin', sceneId: await invite(owner), name: '小王', telephone: '13900000001' }
  expect(await call(backend.person(), 'organization/member/saveMemberFromInvite', joining)).toContain(
    '请先在“个人资料”',
  )
  // Signing in has no token and no company yet, so this goes past `call` and gives the whole body
  // of the reply.
  const ask = async (action: string, form: object) =>
    (
      await backend.call({
        name: 'uni-id-co',
        envelope: { action, data: { client: 'a', ...form } },
        token: '',
        requestId: '',
      })
    ).body
  await ask('getImageCaptcha', { scene: 'login-by-sms' })
  // `backend.sent` collects what went out, the newest last: at this point the text of the captcha,
  // after this call the SMS with the code. The order of the calls matters therefore.
  await ask('sendSmsCode', { mobile: '13900000001', type: 'login-by-sms', captcha: backend.sent.at(-1)!.text })
  const code = /\d{6}/.exec(backend.sent.at(-1)!.text)![0]
  const { token } = await ask('loginBySms', { mobile: '13900000001', code })
  const envelope = { action: 'user/getUserLoginInfo' }
  const { body } = await backend.call({ name: 'tessel', envelope, token, requestId: '' })
  // Nobody has invited this account. The proved number alone has led it to the record of 小王.
  expect(body.data.companyInfo).toMatchObject({ _id: owner.company, member_name: '小王' })

  // The number is taken within the company, even by a record with the same name.
  expect(await call(owner, 'organization/member/save', { id: '', data })).toBe('该手机号已登记为成员“小王”')

  const other = { name: '小李', telephone: '13900000002' }
  await call(owner, 'organization/member/save', { id: '', data: other })
  const [{ _id: second }] = (await call(owner, 'organization/member/list', { keyword: '小李' })).data
  const taken = { ...other, telephone: '13900000001' }
  // The rule holds for changing an existing record, too, not only for entering a new one.
  expect(await call(owner, 'organization/member/save', { id: second, data: taken })).toContain('登记为成员“小王”')

  // Let go and entered once more, he goes on with his record.
  const find = async () => (await call(owner, 'organization/member/list', { keyword: '小王' })).data[0]._id
  const id = await find()
  await call(owner, 'organization/member/delete', { id })
  await call(owner, 'organization/member/save', { id: '', data })
  // Same name and same number: the deleted record comes back under its old id.
  expect(await find()).toBe(id)
})

test('who is let go twice does not come back by an old link; who is entered as disabled is told so', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const clerk = backend.person()
  const member = { name: '小李', telephone: '13900000007' }
  const follow = (sceneId: string) =>
    call(clerk, 'organization/member/saveMemberFromInvite', { scene: 'mbjoin', sceneId, ...member })
  const open = await invite(owner, true)
  expect(await follow(open)).toBeNull()
  const [{ _id: id }] = (await call(owner, 'organization/member/list', { keyword: '小李' })).data
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 })
  await call(owner, 'organization/member/delete', { id })
  // Gives the account its number directly, in place of a verification by SMS. The record entered
  // next can thus be recognised as his.
  backend.db.run('update account set mobile = :telephone where id = :account', { ...member, account: clerk.account })
  await call(owner, 'organization/member/save', { id: '', data: { ...member, state: 0, auto_user_bind: 0 } })
  // The invitation is new and good. It is the disabled record with his number that keeps him out,
  // and he is told so.
  expect(await follow(await invite(owner))).toContain('已停用')
  await call(owner, 'organization/member/delete', { id })
  // The link from before the first deletion stays dead, although a record of his was entered and
  // removed since.
  expect(await follow(open)).toContain('已过期')
})

test('who closes his account and signs up again has his record, once he is let in', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const [before, after] = [backend.person(), backend.person()]
  const data = { name: '小李', telephone: '13900000008', permissions: ['price'] }
  await call(owner, 'organization/member/save', { id: '', data })
  // Proving a number takes two steps here: the account gets it, then `bindMembers` ties the
  // records that wait for it.
  const prove = ({ account }: Person) => {
    backend.db.run(`update account set mobile = '13900000008' where id = :account`, { account })
    bindMembers(backend.db, account, '13900000008')
  }
  prove(before)
  expect(await rights(before, owner.company)).toEqual(['price'])
  closeAccount(backend.db, before.account)
  prove(after)
  // The new account has the same number, but the record was in use by the closed one. It does not
  // pass on by itself; the owner has to save it once more, as he does below.
  expect(await rights(after, owner.company)).toBeUndefined()
  // `others` has to be empty: closing and signing up again must not leave a second record behind.
  const [{ _id: id }, ...others] = (await call(owner, 'organization/member/list', { keyword: '小李' })).data
  expect(others).toEqual([])
  await call(owner, 'organization/member/save', { id, data })
  expect(await rights(after, owner.company)).toEqual(['price'])
})

test('whoever is left in charge stays so until somebody else is', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const [first, second] = [backend.member(owner, 'price'), backend.member(owner, 'price')]
  // Written to the table directly, so that who is in charge can be set without anybody's
  // permission. The list is replaced, and the new rights count from the next call.
  const appoint = ({ account }: Person) =>
    backend.db.run(`update member set role_ids = '["manager-admin"]' where account = :account`, { account })
  appoint(first)
  // The first member is in charge by now, so the company is not left without an administrator.
  // From here on he is the only one.
  closeAccount(backend.db, owner.account)
  const idOf = ({ account }: Person) =>
    backend.db.one('select id from member where account = :account', { account })!.id
  // Saves his own record without `role_ids`, which takes the role of administrator from him.
  // Called on the person directly, as the code of the reply is needed below.
  const resign = () =>
    first.call('organization/member/save', { id: idOf(first), data: { name: '店员', telephone: '13900000021' } })
  const leave = () => first.call('organization/member/delete', { id: idOf(first) })
  // In both cases the second member would remain with nobody in charge, which `checkInCharge`
  // refuses. The failed resignation must leave nothing behind, or the attempt to leave would meet
  // a lack of permission instead.
  for (const go of [resign, leave]) expect((await go()).message).toContain('至少要有一位管理员')
  appoint(second)
  // The order counts: with a second administrator the resignation succeeds, and then he has no
  // right left to delete anybody, himself included.
  for (const go of [resign, leave]) expect(await go()).toMatchObject({ code: go === resign ? 0 : 'no-permission' })
})

test('a record belongs to whoever has its number, not to whoever typed it or had it before', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const save = (id: string, name: string, telephone: string) =>
    call(owner, 'organization/member/save', { id, data: { name, telephone, role_ids: ['manager-admin'] } })
  const find = async (name: string) => (await call(owner, 'organization/member/list', { keyword: name })).data[0]._id
  // Sets the number but does not bind, so whatever ties the account to a record below has to
  // happen when the owner saves.
  const withNumber = (mobile: string) => {
    const one = backend.person()
    backend.db.run('update account set mobile = :mobile where id = :account', { mobile, account: one.account })
    return one
  }
  const isIn = async (who: Person) => !!(await rights(who, owner.company))

  // A mistyped number let a stranger in.
  const [stranger, right] = [withNumber('13900000011'), withNumber('13900000012')]
  await save('', '李强', '13900000011')
  expect(await isIn(stranger)).toBe(true)
  await save(await find('李强'), '李强', '13900000012')
  // One corrected digit in the record moves it from one account to the other: 13900000011 is out
  // and 13900000012 is in at once.
  expect([await isIn(stranger), await isIn(right)]).toEqual([false, true])

  // Nobody joins as a colleague, and who was let go does not follow his successor by an old link.
  const clerk = backend.person()
  const open = await invite(owner, true)
  const follow = (telephone: string) =>
    call(clerk, 'organization/member/saveMemberFromInvite', { scene: 'mbjoin', sceneId: open, name: '甲', telephone })
  // This number stands in the record of 李强, so the clerk cannot enter under it. With "1", which
  // nobody here has, he gets in by the same link.
  expect(await follow('13900000012')).toContain('其他成员')
  expect(await follow('1')).toBeNull()
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 })
  await call(owner, 'organization/member/delete', { id: await find('甲') })
  await save('', '甲', '13900000013')
  // The record has the clerk's old name at first and gets a new name and number now. Neither
  // version may serve as a way back for him.
  await save(await find('甲'), '乙', '13900000014')
  expect(await follow('1')).toContain('已过期')
})

test('a successor takes the place of somebody who has joined by a link and never proved a number', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const [first, second, third] = [backend.person(), backend.person(), backend.person()]
  // He has joined with the telephone "1" and no account has proved any number, so only name and
  // number can tell whether a later change still means him.
  await join(first, await invite(owner))
  const [{ _id: id }] = (await call(owner, 'organization/member/list', { keyword: '小李' })).data
  const save = (name: string, telephone: string) =>
    call(owner, 'organization/member/save', { id, data: { name, telephone, permissions: ['price'] } })
  const isIn = async (who: Person) => !!(await rights(who, owner.company))
  // His own number and whole name change nothing.
  await save('李小李', '13900000021')
  // The name he joined with, 小李, is part of 李小李, so the record is still his although the number is
  // new.
  expect(await isIn(first)).toBe(true)
  // Now both name and number are others than before. The record means somebody else, and the first
  // account loses it even before the successor turns up.
  await save('黄磊', '13900000022')
  expect(await isIn(first)).toBe(false)
  bindMembers(backend.db, second.account, '13900000022')
  expect(await isIn(second)).toBe(true)
  // The number is his now: whoever gets it after him stays outside.
  backend.db.run(`update account set mobile = '13900000029' where id = :account`, { account: second.account })
  bindMembers(backend.db, third.account, '13900000022')
  // The second account has moved to another number but keeps the record. That 13900000022 now
  // belongs to the third account gives it no claim.
  expect([await isIn(second), await isIn(third)]).toEqual([true, false])
  // Changed in two steps it is the same.
  await save('黄磊', '13900000023')
  // The number alone was changed before, then the name. Together they amount to a new person, so
  // the second account is out and whoever proves 13900000023 takes over.
  await save('高远', '13900000023')
  bindMembers(backend.db, third.account, '13900000023')
  expect([await isIn(second), await isIn(third)]).toEqual([false, true])
})

test('who joined with a user name and signs in by his number later is one member; a colleague takes no place', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const [named, numbered] = [backend.person(), backend.person()]
  const joining = { scene: 'mbjoin', name: '小李', telephone: '13900000031' }
  // Makes a fresh invitation for each call, as one for a single person would be used up after the
  // first.
  const follow = async (who: Person) =>
    call(who, 'organization/member/saveMemberFromInvite', { ...joining, sceneId: await invite(owner) })
  expect(await follow(named)).toBeNull()
  named.company = numbered.company = owner.company
  const [{ _id: id }] = (await call(owner, 'organization/member/list', { keyword: '小李' })).data
  // A visit that the first account has made, put in directly. It shows at the end whether what he
  // made moves along with the record.
  backend.db.run(
    `insert into visit (company, id, store, maker, member, create_time, log_date, data)
    values (:company, 'v', 's', :account, :id, 0, 0, '{}')`,
    { company: owner.company, account: named.account, id },
  )
  // The owner has the same telephone.
  bindMembers(backend.db, owner.account, '13900000031')
  // The owner has proved the same number, but he is a member already and so does not take the
  // record of a colleague.
  expect(await rights(named, owner.company)).toEqual(['all-wh', expect.stringMatching(/^wh-/)])
  bindMembers(backend.db, numbered.account, '13900000031')
  expect(await rights(numbered, owner.company)).toEqual(['all-wh', expect.stringMatching(/^wh-/)])
  // The owner and one member. The second account has taken over the existing record, and none was
  // added for it.
  expect((await call(owner, 'organization/member/list')).total).toBe(2)
  // What he has made is his, whichever way he signs in.
  expect(backend.db.one(`select maker from visit where id = 'v'`)).toEqual({ maker: numbered.account })
})

test('the telephone of the shop brings a successor no sales of whoever had it before', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const staff = async (name: string) => {
    await call(owner, 'organization/member/save', { id: '', data: { name, telephone: '13900000004' } })
    return (await call(owner, 'organization/member/list', { keyword: name })).data[0]._id
  }
  const id = await staff('李强')
  await call(owner, 'organization/member/delete', { id })
  // The number is the same, the name is not: a new record, so nothing of 李强 goes to 周敏. With both
  // the same, the old record would have come back.
  expect(await staff('周敏')).not.toBe(id)
})

test('the invitations of an administrator end with his rights', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const manager = backend.member(owner)
  const [{ _id: id }] = (await call(owner, 'organization/member/list', { simple: true })).data
  const data = { name: '店长', telephone: '1', role_ids: ['manager-admin'], permissions: [] }
  await call(owner, 'organization/member/save', { id, data })
  // Made while the manager is an administrator; the join on the next line shows that the link
  // works.
  const open = await invite(manager, true)
  expect(await join(backend.person(), open)).toBeNull()
  await call(owner, 'organization/member/save', { id, data: { ...data, role_ids: [] } })
  // The link would be good for days still. It ends because the save before has taken the role from
  // the manager.
  expect(await join(backend.person(), open)).toContain('已过期')
})

test('who is entered anew under another number, which he proves later, has his customers back', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const clerk = backend.member(owner, 'store-edit', 'store-query')
  await call(clerk, 'storev2/index/saveStore', { data: { name: '客户甲' } })
  // Leaves out the creator, so that the lists below hold only those who were entered or have
  // joined.
  const staff = async () =>
    (await call(owner, 'organization/member/list')).data.filter(({ role }: any) => role !== 'creator')
  const [{ _id: former }] = await staff()
  await call(owner, 'organization/member/delete', { id: former })
  const data = { name: '小李', telephone: '13900000003', permissions: ['all-wh'] }
  await call(owner, 'organization/member/save', { id: '', data })
  const [{ _id: id }] = await staff()
  // Another number means another record at first; nothing links it to the clerk yet.
  expect(id).not.toBe(former)
  bindMembers(backend.db, clerk.account, '13900000003')
  // Proving the new number brings the clerk's account into the new record. An array is matched
  // with its length, so the former one must not show up beside it.
  expect(await staff()).toMatchObject([{ _id: id, user_id: clerk.account }])
  const { data: stores } = await call(owner, 'storev2/index/listStore', { memberId: id })
  // The customer was saved under the former record and is found under the id of the new one.
  expect(stores).toMatchObject([{ name: '客户甲' }])
})

test('who joins by a link while a record waits for his number has one record once he proves it', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const staff = async () =>
    (await call(owner, 'organization/member/list')).data.filter(({ role }: any) => role !== 'creator')
  const enter = (name: string, telephone: string, permissions: string[]) =>
    call(owner, 'organization/member/save', { id: '', data: { name, telephone, permissions } })
  const clerk = backend.person()
  await enter('小红', '13900000005', ['price'])
  await join(clerk, await invite(owner))
  // One record was entered by the owner and waits for the number, the other came from the link.
  // Nothing shows yet that they mean the same person.
  expect(await staff()).toHaveLength(2)
  bindMembers(backend.db, clerk.account, '13900000005')
  expect(await staff()).toMatchObject([{ name: '小红', user_id: clerk.account }])
  // The record of the owner wins: its name and its rights stay, and the all-wh that the link has
  // brought is gone.
  expect(await rights(clerk, owner.company)).toEqual(['price'])

  // Disabled, she does not come back by another number.
  const [{ _id: id }] = await staff()
  await call(owner, 'organization/member/save', { id, data: { name: '小红', telephone: '13900000005', state: 0 } })
  await enter('小红', '13900000006', ['price'])
  bindMembers(backend.db, clerk.account, '13900000006')
  // The second record is enabled and has her number, yet it does not let her in: being disabled
  // holds for the person, not for one number.
  expect(await rights(clerk, owner.company)).toBeUndefined()
})

test('a change of a role counts from the next call; a deleted role leaves nothing behind', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const clerk = backend.member(owner)
  // Without an id this makes a new role, with one it changes that role.
  const role = async (permissions: string[], id = '') =>
    call(owner, 'organization/role/save', { id, data: { name: '采购员', permissions } })
  await role(['goods-query', 'stock-stream'])
  const roles = (await call(owner, 'organization/role/list', { hasCount: true })).data
  const { _id } = roles.find(({ name }: { name: string }) => name === '采购员')
  const [{ _id: id }] = (await call(owner, 'organization/member/list', { simple: true })).data
  // No permissions of his own, so all rights read below come from the role.
  const data = { name: '小李', telephone: '1', role_ids: [_id], permissions: [] }
  await call(owner, 'organization/member/save', { id, data })
  expect(await rights(clerk, owner.company)).toEqual(['goods-query', 'stock-stream'])
  await role(['goods-edit'], _id)
  expect(await rights(clerk, owner.company)).toEqual(['goods-edit'])
  await call(owner, 'organization/role/delete', { id: _id })
  expect(await rights(clerk, owner.company)).toEqual([])
  // Not only the rights are gone: `deleteRole` has taken the id out of the member's list as well.
  expect((await call(owner, 'organization/member/detail', { id })).role_ids).toEqual([])
  expect(await call(owner, 'organization/role/delete', { id: _id })).toBe('该角色已删除')
  // To choose a role that is gone is refused, as the record does not hold it any more. The same
  // data pass below, where the record still holds it, and the dead id is dropped on the way.
  expect(await call(owner, 'organization/member/save', { id, data })).toBe('所选角色已删除，请重新选择')
  // Older records may hold such a role.
  backend.db.run('update member set role_ids = :ids where id = :id', { id, ids: JSON.stringify([_id]) })
  expect(await call(owner, 'organization/member/save', { id, data })).toBeNull()
  expect((await call(owner, 'organization/member/detail', { id })).role_ids).toEqual([])
})

test("the creator's record can be neither deleted nor disabled; others see names only", async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const clerk = backend.member(owner)
  const rows = (await call(owner, 'organization/member/list')).data
  const { _id: id } = rows.find(({ role }: { role: string }) => role === 'creator')
  expect(await call(owner, 'organization/member/delete', { id })).toBe('商户创建者不能删除')
  const data = { name: '老板', telephone: '1', state: 0, permissions: [] }
  // `state` 0 is the only thing refused here; the creator's record can otherwise be edited.
  expect(await call(owner, 'organization/member/save', { id, data })).toBe('商户创建者不能停用')
  // The clerk has no right to look after members, so the whole reply is compared: telephone and
  // roles must not come along.
  expect(await call(clerk, 'organization/member/detail', { id })).toEqual({ _id: id, name: '老板' })
  for (const row of (await call(clerk, 'organization/member/list')).data) {
    expect(Object.keys(row).sort()).toEqual(['_id', 'member_name', 'name'])
  }
})

test('an office computer gets a session of its own, once, and only with what it has made the code with', async () => {
  using backend = testBackend()
  const one = backend.person()
  const now = Date.now()
  const { id, secret } = makeScene(backend.db, { kind: 'pclogin' }, now)
  // The phone claims another account and sends its own token. Neither may count or be kept: the
  // account is taken from the session that makes the call.
  const data = { user_id: 'another', user_token: one.token }
  expect(await call(one, 'commonv2/scene/updateScene', { sceneId: id, scene: 'pclogin', state: 9, data })).toBeNull()
  expect(JSON.stringify(backend.db.all('select * from scene'))).not.toContain(one.token)
  // The id is in the code that anybody can scan. Without the secret it collects nothing, and the
  // failed attempt uses nothing up, as the next line shows.
  expect(collectAnswer(backend.db, id, 'guessed', now)).toBeUndefined()
  const { token } = collectAnswer(backend.db, id, secret, now)!
  expect(token).not.toBe(one.token)
  const { body } = await backend.call({
    name: 'tessel',
    envelope: { action: 'user/getUserInfo' },
    token,
    requestId: '',
  })
  // The new token belongs to the account that has answered, not to the `user_id` that was sent
  // along.
  expect(body.data._id).toBe(one.account)
  // Collecting has set the state to -1, so the right secret gets nothing the second time.
  expect(collectAnswer(backend.db, id, secret, now)).toBeUndefined()
})
