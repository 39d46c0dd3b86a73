/*
 * Tests the way every call takes: session, access, shop, input, transaction and stored reply. Most
 * tests set up a fresh backend, some with small actions of their own added to the table, and look
 * at the code of the reply, since a failure comes back as a body and is not thrown. Others walk
 * through all actions or all tables, so that a newly added one is covered without a test of its
 * own.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { action, refuse, refuseAndKeep } from './action.ts'
import { NAMING_MEMBERS } from './accounts/binding.ts'
import { resets } from './database/resets.ts'
import { object, text } from './input.ts'
import { testBackend } from './testing.ts'

// Faults are logged through console.error, so it is silenced here; the spy also keeps the last
// error for the test with odd values.
beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => {}))

test('every action refuses guests, strangers and members without the right, as its access says', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const stranger = await backend.owner()
  const member = backend.member(owner)
  for (const [path, { access }] of backend.actions) {
    if (access === 'none') continue
    // Splits a path into function and action: 'ziruzu/goods/listGoods' becomes 'ziruzu' and
    // 'goods/listGoods'. A path that does not match leaves both undefined, so the defaults send it
    // whole to 'tessel'.
    const [, name = 'tessel', action = path] = /^(ziruzu|tessel-\w+|uni-id-co)\/(.*)$/.exec(path) ?? []
    // Access is checked before the input, so an empty form is enough to draw the refusal.
    const code = async (token: string) =>
      (await backend.call({ name, envelope: { action, data: {}, companyId: owner.company }, token, requestId: '' }))
        .body.code
    // The path stands on both sides so that a failing comparison names the action.
    expect([path, await code('')]).toEqual([path, 'uni-id-check-token-failed'])
    if (access === 'login') continue
    // The stranger has a live session and a company of his own, but names the company of the other
    // owner.
    expect([path, await code(stranger.token)]).toEqual([path, 'uni-id-company-auth-failed'])
    // The least a member needs: a role for his own pages, a right for what it opens.
    if (access !== 'member' && access !== 'joined')
      expect([path, await code(member.token)]).toEqual([path, 'no-permission'])
  }
})

test('the same registration sent twice makes one company, other details make another', async () => {
  using backend = testBackend()
  const one = backend.person()
  const register = async (contact: string) =>
    (await one.call('company/createCompany', { name: '测试商行', contact, telephone: '', trade: 10 })).data.id
  const first = await register('老板')
  expect([(await register('老板')) === first, (await register('老板娘')) === first]).toEqual([true, false])
})

test('a right counts in its own company only, and ends with the membership', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const member = backend.member(owner, 'goods-brand-edit')
  const save = () => member.call('goodsv2/brand/saveBrand', { data: { name: '海天' } })
  expect(await save()).toMatchObject({ code: 0 })
  // The brand right does not open the units.
  expect(await member.call('goodsv2/units/saveUnit', { data: { name: '袋' } })).toMatchObject({ code: 'no-permission' })
  // Once disabled, the member is no longer found at all, so the code is that of a stranger and not
  // 'no-permission'.
  backend.db.run('update member set enabled = 0 where account = :account', { account: member.account })
  expect(await save()).toMatchObject({
    code: 'uni-id-company-auth-failed',
    message: expect.stringContaining('请切换商户'),
  })
})

test('a repeated request is answered from the store, also while the first still runs', async () => {
  let runs = 0
  const slow = action({
    access: 'login',
    writes: true,
    // The 20 ms keep the first call running while the second arrives, which then has to wait for
    // the same promise.
    before: () => new Promise<undefined>((done) => setTimeout(done, 20)),
    run: () => ({ runs: ++runs }),
  })
  using backend = testBackend({ 'test/slow': slow })
  const one = backend.person()
  const ask = (requestId: string, who = one) => who.call('test/slow', {}, { requestId })
  const [first, second] = await Promise.all([ask('a'), ask('a')])
  // The third request comes after the first has ended, so it is answered from the stored reply.
  expect([first.data, second.data, (await ask('a')).data]).toEqual([{ runs: 1 }, { runs: 1 }, { runs: 1 }])
  expect((await ask('b')).data).toEqual({ runs: 2 })
  // Replies are kept by account and id, so the same id from somebody else runs anew and counts 3.
  expect((await ask('a', backend.person())).data).toEqual({ runs: 3 })
})

test('a buyer sees the company of his shop, whatever company his phone names, while the shop is open', async () => {
  const look = action({ access: 'none', buyers: true, run: ({ company, shop }) => ({ company, name: shop.name }) })
  using backend = testBackend({ 'ziruzu/test/look': look }, { openShops: ['open'] })
  // Both shops exist, but only 'open' is among the operator's open shops.
  for (const id of ['open', 'waiting']) {
    backend.db.run(
      `insert into shop (id, company, name, maker, create_time, update_time) values (:id, 'own', '门店', 'a', 1, 1)`,
      { id },
    )
  }
  const ask = async (spsId: unknown) => {
    const envelope = { action: 'test/look', companyId: 'other', spsId }
    return (await backend.call({ name: 'ziruzu', envelope, token: '', requestId: '' })).body
  }
  expect(await ask('open')).toEqual({ code: 0, message: '', data: { company: 'own', name: '门店' } })
  expect(await ask('waiting')).toMatchObject({ code: 'shop-closed' })
  for (const unknown of ['', 'x', null, { id: 'open' }]) expect(await ask(unknown)).toMatchObject({ code: 'shop-gone' })
})

test('a form that was changed after a lost reply makes no second record unasked', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const save = (name: string, options: object) =>
    owner.call('storev2/index/saveStore', { storeId: '', data: { name } }, options)
  await save('老街口', { requestId: 'a' })
  // This form has no update_time, so it would make a new record; as the reply to 'a' is stored, it
  // is refused.
  expect(await save('老街口便利店', { requestId: 'b', earlier: ['a'] })).toMatchObject({ code: 'saved-earlier' })
  // The refusal of 'b' stored no reply, so naming 'b' finds nothing and the form is saved as a
  // second record.
  expect(await save('老街口便利店', { requestId: 'c', earlier: ['b'] })).toMatchObject({ code: 0 })
  const { data, total } = (await owner.call('storev2/index/listStore')).data
  expect(total).toBe(2)

  // A change goes on from what got through; somebody else's change in between is still seen.
  const change = (contact: string, options: object) => {
    // The row was read before 'd', so its update_time is out of date for each later change.
    const [{ _id: storeId }] = data
    return owner.call('storev2/index/saveStore', { storeId, data: { ...data[0], contact } }, options)
  }
  await change('吴', { requestId: 'd' })
  // The stale update_time is raised to the time of the reply to 'd', which matches the version in
  // the store.
  expect(await change('吴秀英', { requestId: 'e', earlier: ['d'] })).toMatchObject({ code: 0 })
  // Raised to the time of 'd' again, but 'e' has changed the record since, so the conflict shows.
  expect(await change('周建国', { requestId: 'f', earlier: ['d'] })).toMatchObject({ code: 'refused' })
})

test('a refusal leaves nothing behind, sends nothing and may be tried again; a kept one stays', async () => {
  let open = false
  const write = (keep: boolean) =>
    action({
      access: 'login',
      writes: true,
      run({ db, account, send }) {
        // Each run that is committed adds one x, so the length of the column counts the writes
        // that stayed.
        db.run("update account set company = company || 'x' where id = :account", { account })
        send({ kind: 'sms', to: '1', text: 'x' })
        if (keep) return refuseAndKeep('不行')
        if (!open) refuse('网络交换机库存不足')
      },
    })
  using backend = testBackend({ 'test/refuse': write(false), 'test/keep': write(true) })
  const one = backend.person()
  const written = () =>
    backend.db.one('select length(company) count from account where id = :account', { account: one.account })!.count
  // The phone repeats failures that hold words such as 网络, so a zero-width space is put after the
  // first character. Taking it out gives the text as written.
  const refusal = await one.call('test/refuse', {}, { requestId: 'a' })
  expect([refusal.code, refusal.message.includes('网络'), refusal.message.replace('\u200b', '')]).toEqual([
    'refused',
    false,
    '网络交换机库存不足',
  ])
  // The refusal threw inside the transaction: the write is rolled back, and messages are sent only
  // after a commit.
  expect([written(), backend.sent.length]).toEqual([0, 0])
  open = true
  expect(await one.call('test/refuse', {}, { requestId: 'a' })).toMatchObject({ code: 0 })
  expect(await one.call('test/keep')).toMatchObject({ code: 'refused', message: '不行' })
  // One x comes from the second try of 'a', the other from the kept refusal, which is returned and
  // not thrown, so its write is committed.
  expect(written()).toBe(2)
})

test('a fault of ours tells the phone nothing', async () => {
  const broken = action({
    access: 'none',
    run: (): void => {
      throw new Error('no such table: secret')
    },
  })
  using backend = testBackend({ 'test/broken': broken })
  expect(await backend.guest('test/broken')).toMatchObject({ code: 'failed', message: '操作失败，请稍后再试' })
  // Under the main function a path that begins with the name of another function gets an empty key
  // and finds no action.
  expect(await backend.guest('uni-id-co/login')).toMatchObject({ code: 'not-found' })
  // The actions are in a Map, so names that every object inherits are not found.
  expect(await backend.guest('toString')).toMatchObject({ code: 'not-found' })
})

test('no odd value makes an action fail: what does not fit is refused', async () => {
  using backend = testBackend()
  // Each refused input is logged as a warning, and this test causes a great many.
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const owner = await backend.owner()
  const odd = [null, '', 'x', '\0', '\ud800', "';--", 'x'.repeat(5000), -1, 1.5, 1e300, true, [], [null], {}, { a: 1 }]
  const failures: unknown[] = []
  for (const [path, { input }] of backend.actions) {
    // Closing the account would end the test.
    if (path === 'uni-id-co/closeAccount' || path === 'uni-id-co/logout') continue
    const [, name = 'tessel', action = path] = /^(ziruzu|tessel-\w+|uni-id-co)\/(.*)$/.exec(path) ?? []
    const fields = Object.keys((input as any)?.shape ?? {})
    const inner = Object.keys((input as any)?.shape?.data?.shape ?? {})
    // Each odd value is tried as the whole input, in each field and in each field within data. Two
    // fields and three inner ones make 15 × (1 + 2 + 3) = 90 calls.
    const tries: unknown[] = odd.flatMap((value) => [
      value,
      ...fields.map((field) => ({ [field]: value })),
      ...inner.map((field) => ({ data: { name: '甲', [field]: value } })),
    ])
    for (const data of tries) {
      const envelope = { action, data, companyId: owner.company }
      const { body } = await backend.call({ name, envelope, token: owner.token, requestId: '' })
      // Only 'failed' counts, as it stands for an error that nobody foresaw; any refusal is a
      // fitting answer.
      if (body.code === 'failed')
        failures.push([path, JSON.stringify(data)?.slice(0, 80), vi.mocked(console.error).mock.lastCall?.at(-1)])
    }
  }
  expect(failures).toEqual([])
})

test('every table has its place in the system reset', () => {
  using backend = testBackend()
  const tables = backend.db.all("select name from sqlite_master where type = 'table' and name not like 'sqlite_%'")
  // Equality works both ways: a table without a reset fails, and so does a reset without a table.
  expect(tables.map(({ name }) => name).sort()).toEqual(Object.keys(resets).sort())
})

test('every column that names a member is known to whoever joins or clears their records', () => {
  using backend = testBackend()
  const columns = backend.db.all<{ named: string }>(
    `select tables.name || '.' || columns.name named from sqlite_master tables join pragma_table_info(tables.name) columns
     where tables.type = 'table' and columns.name in ('member', 'seller', 'owner')`,
  )
  const known = Object.entries(NAMING_MEMBERS).flatMap(([table, names]) => names.map((name) => `${table}.${name}`))
  // This goes one way only: the known list may hold further columns, but each one found here must
  // be in it.
  expect(known).toEqual(expect.arrayContaining(columns.map(({ named }) => named)))
})

test('a form learns which of its texts is too long, but never hears a secret back', async () => {
  using backend = testBackend({
    'test/form': action({ access: 'login', input: object({ contact: text(12), password: text(12) }), run: () => {} }),
  })
  const ask = async (data: object) => (await backend.person().call('test/form', data)).message
  // The contact has 14 characters where 12 are allowed; the message quotes its first 10.
  expect(await ask({ contact: '仓库门口穿蓝色工作服的王师傅' })).toBe('“仓库门口穿蓝色工作服…”内容过长，最多12个字')
  // The password is masked before it could be quoted, so only the bare message is left.
  expect(await ask({ password: 'wang-shifu-2027' })).toBe('内容过长，最多12个字')
})
