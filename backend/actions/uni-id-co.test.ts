/*
 * Plays a phone against the account service and checks its answers on registration, sign-in, SMS
 * codes, captchas, password changes and closing an account. Each test gets a backend of its own
 * from service() and releases it through using. The phone's helpers take captcha texts and SMS
 * codes from the newest entry of backend.sent, the outbox, so they must be awaited one after
 * another. Tests sign in by writing phone.token, which ask reads at each call. Waiting is played
 * by faking Date alone and moving it with pass.
 */
import sharp from 'sharp'
import { afterEach, expect, test, vi } from 'vitest'
import { testBackend } from '../testing.ts'

const MOBILE = '13800138000'
const PASSWORD = 'right-one'

/** The account service as one phone sees it, which reads its messages. */
function service() {
  // The spread also copies the disposer that using calls at the end of a test.
  const backend = testBackend()
  const phone = {
    ...backend,
    token: '',
    async ask(
      action: string,
      data: object = {},
      { client = 'phone', requestId = '' } = {},
    ): Promise<Record<string, any>> {
      // A client inside data wins over the default one, since data is spread last.
      const envelope = { action, data: { client, ...data } }
      const { body } = await backend.call({ name: 'uni-id-co', envelope, token: phone.token, requestId })
      return { ...body, said: body.errMsg }
    },
    async captcha(scene: string, client = 'phone') {
      await phone.ask('getImageCaptcha', { scene }, { client })
      return backend.sent.at(-1)!.text
    },
    async sms(type: string, mobile = MOBILE) {
      const reply = await phone.ask('sendSmsCode', { type, mobile, captcha: await phone.captcha(type) })
      // On a refusal the newest message is still the captcha's text, which has no six digits in a
      // row, so the caller gets the refusal's text instead of a code.
      return /\d{6}/.exec(backend.sent.at(-1)!.text)?.[0] ?? reply.said
    },
    async register(username: string, requestId = '') {
      const captcha = await phone.captcha('register')
      return phone.ask('registerUser', { username, nickname: 'N', password: PASSWORD, captcha }, { requestId })
    },
  }
  return phone
}

test('after five wrong old passwords the page refuses for an hour, the right one too', async () => {
  using phone = service()
  phone.token = (await phone.register('owner')).token
  const change = async (oldPassword: string) =>
    (await phone.ask('updatePwd', { oldPassword, newPassword: 'another-one' })).errCode
  // The five guesses overlap, so this also proves that guesses sent at once are each counted.
  await Promise.all(['1', '2', '3', '4', '5'].map(change))
  vi.useFakeTimers({ toFake: ['Date'] })
  expect(await change(PASSWORD)).toBe('refused')
  // 3,700,000 ms are 61 minutes and 40 seconds, just past the hour. updatePwd refuses a locked
  // account before it counts, so the try above did not prolong the lock.
  pass(3_700_000)
  expect(await change(PASSWORD)).toBe(0)
})

test('one network address gets so many messages and misreads so many captchas an hour; others go on', async () => {
  using phone = service()
  const send = async (address: string, number: number, captcha: string) => {
    const data = { type: 'login-by-sms', mobile: `139${String(number).padStart(8, '0')}`, client: 'phone', captcha }
    const envelope = { action: 'sendSmsCode', data }
    return (await phone.call({ name: 'uni-id-co', envelope, token: '', requestId: '', address })).body.errCode
  }
  const codes = new Set<unknown>()
  // A new mobile each time keeps the limits of a single number out of play.
  for (let number = 0; number < 121; number++) {
    codes.add(await send('10.0.0.1', number, await phone.captcha('login-by-sms')))
  }
  // A Set keeps the order of first appearance: sending worked at first and was refused by the
  // 121st message at the latest.
  expect([...codes]).toEqual([0, 'too-often'])
  expect(await send('10.0.0.2', 999, await phone.captcha('login-by-sms'))).toBe(0)
  // sendSmsCode counts a message only after its captcha has held, so these 240 misreads leave the
  // message limit alone and fill the one for captchas.
  for (let number = 0; number < 240; number++) await send('10.0.0.3', 1, 'none')
  expect(await send('10.0.0.3', 1, 'none')).toBe('too-often')
})

/**
 * Steps add up, as each starts from the Date that was already moved.
 */
const pass = (ms: number) => vi.setSystemTime(Date.now() + ms)
// Runs after a failed test too, so a moved clock cannot reach the next one.
afterEach(() => vi.useRealTimers())

test('a captcha is a picture whose text stands in the outbox alone, good once, for one phone and one purpose', async () => {
  using phone = service()
  const { picture } = await phone.ask('getImageCaptcha', { scene: 'register' })
  const { format, width } = await sharp(Buffer.from(picture.split(',')[1], 'base64')).metadata()
  expect([format, width]).toEqual(['png', 240])
  const send = (captcha: string, client = 'phone') =>
    phone.ask('sendSmsCode', { type: 'login-by-sms', mobile: MOBILE, captcha }, { client })
  const refused = { errCode: 'uni-id-captcha-required' }
  expect(await send('')).toMatchObject(refused)
  // A captcha fails when it was drawn for another scene or, as on the next line, shown to another
  // client.
  expect(await send(await phone.captcha('register'))).toMatchObject(refused)
  expect(await send(await phone.captcha('login-by-sms', 'other'))).toMatchObject(refused)
  const text = await phone.captcha('login-by-sms')
  expect(await send('????')).toMatchObject(refused)
  // The wrong guess above used the captcha up, so even its true text fails now.
  expect(await send(text)).toMatchObject(refused)
  const next = await phone.captcha('login-by-sms')
  const sent = await send(next.toLowerCase())
  expect(sent).toMatchObject({ errCode: 0 })
  const { text: message, to } = phone.sent.at(-1)!
  expect([to, message]).toEqual([MOBILE, expect.stringMatching(/验证码\d{6}，用于登录/)])
  // The code may stand in the message only: not in the answer, nor readable in the table of codes,
  // nor in the kept replies.
  const stored = JSON.stringify([sent, phone.db.all('select * from sms_code'), phone.db.all('select * from reply')])
  expect(stored).not.toContain(/\d{6}/.exec(message)![0])
  expect(await send(next)).toMatchObject(refused)
})

test('an SMS code is good once, for one number and purpose, for five minutes and a few tries', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  using phone = service()
  const login = async (code: string, mobile = MOBILE, captcha = '') =>
    (await phone.ask('loginBySms', { mobile, code, captcha })).said
  expect(await login('123456')).toBe('请先获取短信验证码')
  const code = await phone.sms('login-by-sms')
  expect(await phone.sms('login-by-sms')).toBe('验证码已发送，请60秒后再试')
  // Neither another number nor another purpose can use the code, and these two failed tries do not
  // spoil it for the right one below.
  expect(await login(code, '13900139000')).toBe('请先获取短信验证码')
  expect((await phone.ask('resetPwdBySms', { mobile: MOBILE, code, password: PASSWORD })).said).toMatch('请先获取')
  expect(await login(code)).toBeUndefined()
  expect(await login(code)).toBe('请先获取短信验证码')

  pass(60_000)
  const late = await phone.sms('login-by-sms')
  // Exactly 300,000 ms after it was sent, the code already counts as expired.
  pass(300_000)
  expect(await login(late)).toBe('验证码已过期，请重新获取')

  const guessed = await phone.sms('login-by-sms')
  // Keeps the guess wrong even when the code drawn happens to be 000000.
  const wrong = guessed === '000000' ? '000001' : '000000'
  for (let tries = 0; tries < 2; tries++) expect(await login(wrong)).toMatch('验证码错误，')
  // After two wrong tries even the right code needs a captcha. Three more wrong ones with captchas
  // make five, and then the right code is refused for good.
  expect(await login(guessed)).toBe('请输入图形验证码')
  for (let tries = 0; tries < 3; tries++) {
    expect(await login(wrong, MOBILE, await phone.captcha('login-by-sms'))).toMatch('验证码错误，')
  }
  expect(await login(guessed, MOBILE, await phone.captcha('login-by-sms'))).toMatch('次数过多')

  // Three codes went out above, and this loop sends seven more, for sent from 3 to 9. The eleventh
  // is refused although it has another purpose, so the ten of a day belong to the number.
  for (let sent = 3; sent < 10; sent++) {
    pass(60_000)
    expect(await phone.sms('login-by-sms')).toMatch(/^\d{6}$/)
  }
  pass(60_000)
  expect(await phone.sms('reset-pwd-by-sms')).toMatch('请明天再试')
})

test('after three wrong passwords a captcha is asked for, whether the name exists or not', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  using phone = service()
  await phone.register('owner')
  // The first name finds the account despite its capital letter, the second finds none; both must
  // get the same replies.
  for (const username of ['Owner', 'nobody']) {
    const login = (password: string, captcha = '') => phone.ask('login', { username, password, captcha })
    const replies = [await login('wrong'), await login('wrong'), await login('wrong'), await login(PASSWORD)]
    // The third wrong password already brings the captcha code; from then on the right password
    // fails as well without a captcha.
    expect(replies.map(({ errCode, said }) => [errCode, said])).toEqual([
      ['refused', '用户名或密码错误'],
      ['refused', '用户名或密码错误'],
      ['uni-id-captcha-required', '用户名或密码错误'],
      ['uni-id-captcha-required', '请输入图形验证码'],
    ])
    expect(await login('wrong', await phone.captcha('login-by-pwd'))).toMatchObject({ errCode: 'refused' })
  }
  const captcha = await phone.captcha('login-by-pwd')
  expect(await phone.ask('login', { username: 'owner', password: PASSWORD, captcha })).toMatchObject({ errCode: 0 })
  // Signing in has cleared the count for this name, while the unknown name needs a captcha until
  // the hour is over.
  expect(await phone.ask('login', { username: 'owner', password: 'wrong' })).toMatchObject({ errCode: 'refused' })
  expect(await phone.ask('login', { username: 'nobody', password: 'wrong' })).toMatchObject({
    said: '请输入图形验证码',
  })
  pass(3_600_000)
  expect(await phone.ask('login', { username: 'nobody', password: 'wrong' })).toMatchObject({ errCode: 'refused' })
})

test('a registration whose reply was lost signs in on the second try; the name is then taken in any letter case', async () => {
  using phone = service()
  const first = await phone.register('owner', 'same')
  // The same requestId brings back the whole first reply, token included.
  expect(await phone.register('owner', 'same')).toEqual(first)
  phone.token = first.token
  expect(await phone.register('owner', 'same')).toEqual(first)
  await phone.ask('logout')
  // Once the session has ended, the reply is no longer repeated: the registration runs anew and
  // meets its own name.
  expect(await phone.register('owner', 'same')).toMatchObject({ said: '该用户名已存在，请换一个' })
  expect(await phone.register('OWNER')).toMatchObject({ said: '该用户名已存在，请换一个' })
  // login looks up a name that passes isMobile as a number, so such a username could not be found
  // again.
  expect(await phone.register(MOBILE)).toMatchObject({ said: '用户名不能是手机号' })
  expect(await phone.ask('registerUser', { username: 'x', password: 'short' })).toMatchObject({ errCode: 'bad-data' })
  expect(phone.db.all('select 1 from account')).toHaveLength(1)
})

test('a number belongs to one account; a new password ends the sessions of those who knew the old one', async () => {
  using phone = service()
  const sessions = () => phone.db.all('select 1 from session').length
  phone.token = (await phone.register('owner')).token
  const bind = async () =>
    phone.ask('bindMobileBySms', { mobile: MOBILE, code: await phone.sms('bind-mobile-by-sms'), captcha: '' })
  expect(await phone.ask('setPwd', { password: 'next-one-1', code: '123456' })).toMatchObject({
    said: '请先绑定手机号',
  })
  expect(await bind()).toMatchObject({ errCode: 0 })
  expect(await phone.ask('getAccountInfo')).toMatchObject({ isMobileBound: true, isPasswordSet: true })

  await phone.ask('login', { mobile: MOBILE, password: PASSWORD })
  // The token of the second sign-in is dropped; phone.token still holds the one from the
  // registration, which setPwd spares and updatePwd does not.
  expect(sessions()).toBe(2)
  const code = await phone.sms('set-pwd-by-sms')
  expect(await phone.ask('setPwd', { password: 'next-one-1', code })).toMatchObject({ errCode: 0 })
  expect(sessions()).toBe(1)
  expect(await phone.ask('updatePwd', { oldPassword: PASSWORD, newPassword: 'x'.repeat(9) })).toMatchObject({
    said: '旧密码错误',
  })
  await phone.ask('updatePwd', { oldPassword: 'next-one-1', newPassword: 'next-one-2' })
  expect(sessions()).toBe(0)

  const form = { mobile: MOBILE, password: PASSWORD }
  await phone.ask('resetPwdBySms', { ...form, code: await phone.sms('reset-pwd-by-sms') })
  expect(await phone.ask('login', form)).toMatchObject({ errCode: 0 })
  const stranger = { ...form, mobile: '13900139000', code: await phone.sms('reset-pwd-by-sms', '13900139000') }
  expect(await phone.ask('resetPwdBySms', stranger)).toMatchObject({ said: '该手机号未绑定账号' })

  phone.token = (await phone.register('second')).token
  // A minute must lie between two codes for the same number and purpose. The clock is real here,
  // so the stored times move back instead.
  phone.db.run('update sms_code set create_time = create_time - 60000')
  expect(await bind()).toMatchObject({ said: '该手机号已绑定其他账号' })
})

test('an account that came by SMS has no password until it sets one', async () => {
  using phone = service()
  const login = { mobile: MOBILE, code: await phone.sms('login-by-sms') }
  phone.token = (await phone.ask('loginBySms', login)).token
  expect(await phone.ask('getAccountInfo')).toMatchObject({ isUsernameSet: false, isPasswordSet: false })
  // The empty password stored for such an account must not match an empty one typed in.
  expect(await phone.ask('login', { mobile: MOBILE, password: '' })).toMatchObject({ errCode: 'refused' })
  const change = { oldPassword: '', newPassword: 'next-one-1' }
  expect(await phone.ask('updatePwd', change)).toMatchObject({ said: '您还没有设置密码，请用短信验证码设置' })
})

test('a closed account is out everywhere; its name and number are free, its company goes on', async () => {
  using phone = service()
  const owner = await phone.owner()
  const member = phone.member(owner)
  phone.db.run('update account set mobile = :mobile where id = :id', { mobile: MOBILE, id: owner.account })
  phone.token = owner.token
  // Nobody would be in charge of those who stay.
  expect(await phone.ask('closeAccount')).toMatchObject({ said: expect.stringContaining('请先在店员中选一位') })
  const { account } = member
  // The member now holds the managing role, so the owner may go.
  phone.db.run(`update member set role_ids = '["manager-admin"]' where account = :account`, { account })
  expect(await phone.ask('closeAccount')).toMatchObject({ errCode: 0 })
  expect(await owner.call('user/getUserInfo')).toMatchObject({ code: 'uni-id-check-token-failed' })
  expect((await member.call('user/getUserCompanys')).data).toMatchObject([{ name: '测试商行' }])
  const clerk = phone.member(owner)
  phone.token = member.token
  expect(await phone.ask('closeAccount')).toMatchObject({ said: expect.stringContaining('请先在店员中选一位') })
  // A disabled clerk does not count among those who stay, so the last one in charge may close the
  // account.
  phone.db.run('update member set enabled = 0 where account = :account', { account: clerk.account })
  expect(await phone.ask('closeAccount')).toMatchObject({ errCode: 0 })
  phone.token = ''
  const { uid } = await phone.ask('loginBySms', { mobile: MOBILE, code: await phone.sms('login-by-sms') })
  // The number is free again: this sign-in opened a new account instead of finding the owner's.
  expect(uid).not.toBe(owner.account)
})
