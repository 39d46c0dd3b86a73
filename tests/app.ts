import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test as base, type Locator, type Page } from '@playwright/test'
import { startServer } from '../backend/server.ts'
import { signUp, type Caller } from '../backend/caller.ts'

export type Server = Awaited<ReturnType<typeof startServer>> & { dataFolder: string }

interface Fixtures {
  /** Faults that the page reported; a test fails when there are any. */
  faults: string[]
}
interface WorkerFixtures {
  server: Server
  stage: Server
  /** The app with the page to try shared components on. */
  gallery: Server
}

async function serve(site: string, use: (server: Server) => Promise<void>) {
  const dataFolder = mkdtempSync(join(tmpdir(), 'quovix-'))
  const server = await startServer({ port: 0, dataFolder, site })
  await use(Object.assign(server, { dataFolder }))
  await server.stop()
  rmSync(dataFolder, { recursive: true, force: true })
}

/** Tests over the real app and its backend, one server for each worker. */
export const test = base.extend<Fixtures, WorkerFixtures>({
  server: [({}, use) => serve('dist', use), { scope: 'worker' }],
  stage: [({}, use) => serve('test-results/stage', use), { scope: 'worker' }],
  gallery: [({}, use) => serve('test-results/components', use), { scope: 'worker' }],
  faults: [
    async ({ page }, use) => {
      const faults: string[] = []
      page.on('pageerror', (error) => faults.push(String(error)))
      await use(faults)
      base.expect(faults).toEqual([])
    },
    { auto: true },
  ],
})
export { expect } from '@playwright/test'

/** Reads what the server sends: answers the text of the newest message of a kind once there is one unread. */
export function readOutbox({ dataFolder }: Server) {
  const file = join(dataFolder, 'outbox.jsonl')
  const texts = (kind: string): string[] => {
    const lines = existsSync(file) ? readFileSync(file, 'utf8').trim().split('\n') : []
    return lines.map((line) => JSON.parse(line)).flatMap((message) => (message.kind === kind ? message.text : []))
  }
  const read = { captcha: texts('captcha').length, sms: texts('sms').length }
  return async (kind: keyof typeof read): Promise<string> => {
    await base.expect.poll(() => texts(kind).length).toBeGreaterThan(read[kind])
    const all = texts(kind)
    read[kind] = all.length
    return kind === 'sms' ? /\d{6}/.exec(all.at(-1)!)![0] : all.at(-1)!
  }
}

let count = 0
const PASSWORD = 'journey-1'

/** A shopkeeper with a company of his own, made behind the scenes. */
export async function makeOwner({ db }: Server): Promise<Caller & { username: string }> {
  const username = `owner${process.pid}x${++count}`
  const owner = await signUp(db, { username, password: PASSWORD, nickname: '陈晓梅' })
  const form = { name: '宏达粮油副食商行', contact: '陈晓梅', telephone: '', trade: 11 }
  owner.company = (await owner.call('company/createCompany', form)).id
  return Object.assign(owner, { username })
}

/** Makes an account a member of somebody's company, with these permission codes. */
export function joinCompany({ db }: Server, company: string, username: string, grants: string[]): void {
  db.run(
    `insert into member (company, id, account, name, grants, create_time)
     select :company, 'm' || id, id, '小李', :grants, 0 from account where username = :username`,
    { company, username, grants: JSON.stringify(grants) },
  )
  db.run('update account set company = :company where username = :username', { company, username })
}

/** Signs in on the login page, as a person does. */
export async function login(page: Page, server: Server, username: string, password = PASSWORD): Promise<void> {
  await page.goto(server.address)
  await page.getByText('您未登录系统').tap()
  await signIn(page, username, password)
  await page.getByText('当前身份').waitFor()
}
/** Fills in the login page that is open. */
export async function signIn(page: Page, username: string, password = PASSWORD): Promise<void> {
  await page.getByPlaceholder('请输入手机号/用户名').fill(username)
  await page.getByPlaceholder('请输入用户密码').fill(password)
  await page.getByRole('checkbox').tap()
  await page.getByRole('button', { name: '登录', exact: true }).tap()
}

/** Opens a page of the app by its address, over the home page as a tap would. */
export async function openPage(page: Page, address: string): Promise<void> {
  await page.evaluate((address) => (window.location.hash = address), address)
}

/** The page on top. */
export const shown = (page: Page): Locator => page.locator('.page:not(.is-covered)')
