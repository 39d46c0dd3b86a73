/*
 * Prints one order of sixty lines through two kinds of cloud printer, with makers played locally
 * that record the jobs they get. The operator file must point at them before anything is printed,
 * and the printers go straight into the database. A printer is chosen before a template, because
 * the templates offered depend on it. The jobs recorded are then compared with the sheets shown in
 * the preview.
 */
import { rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import sharp from 'sharp'
import { playMakers } from '../backend/printing/clouds/makerTesting.ts'
import { addPrinter } from '../backend/printing/printers.ts'
import { form } from '../backend/shopTesting.ts'
import { expect, login, makeOwner, openPage, test } from './app.ts'

test('a long order is printed on full sheets of paper, page by page and once', async ({ page, server }) => {
  const makers = await playMakers()
  const operator = join(server.dataFolder, 'operator.json')
  writeFileSync(operator, JSON.stringify({ printClouds: makers.clouds }))
  const owner = await makeOwner(server)
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  const lines = Array.from({ length: 60 }, () => ({ goods: '', count: 3, price: 19.35 }))
  const ordersId = await owner.call('salesv2/orders/saveOrders', { data: form(lines, { store_id }) })
  const addTo = (type: string, name: string, deviceId: string) => {
    const printer = { type: `${type}-cloud-print`, name, deviceId, serverUrl: '', remark: '' }
    addPrinter(server.db, owner.company, printer, { deviceKey: 'right', verifyCode: '' }, Date.now())
  }
  addTo('lk', '云盒', 'lk1')
  addTo('ym', '针式机', 'ym1')
  await login(page, server, owner.username)
  await openPage(page, `/pages_common/print/orders-print?ordersId=${ordersId}`)

  // Pages that lie beneath another stay in the document, so rows are looked up only on the one
  // that isn't covered.
  const shown = page.locator('.page:not(.is-covered)')
  const dialog = page.getByRole('dialog')
  const row = (name: string) => shown.getByText(name, { exact: true })
  const sheets = page.locator('.print-preview img')
  const print = page.getByRole('button', { name: '立即打印' })
  const choosePrinter = async (name: string) => {
    await row('打印方式').tap()
    await page.getByRole('listitem').filter({ hasText: name }).tap()
    await expect(print).toBeVisible()
  }
  const listTemplates = async (kind: string) => {
    await row('打印模板').tap()
    await dialog.getByRole('button', { name: kind }).tap()
  }

  // With no printer chosen yet there is no template to offer; going back closes the dialog.
  await listTemplates('货单')
  await expect(dialog.getByText('没有可用的模板')).toBeVisible()
  await page.goBack()
  const chooseSheet = async () => {
    await listTemplates('货单')
    await dialog.getByRole('button', { name: 'A4(标准)' }).tap()
    await dialog.getByRole('button', { name: '确定' }).tap()
  }
  await choosePrinter('云盒')
  await chooseSheet()
  await expect(sheets).toHaveCount(3)
  await expect(row('GP-80')).toBeVisible()
  // A hasty double tap must still send the order once: three jobs for three sheets, not six.
  await print.dblclick()
  await expect(page.getByText('已发送')).toBeVisible()
  expect(makers.printed).toHaveLength(3)
  const paper = { to: 'lk1', devicePort: '0', printerModel: 'GP-80', dmPaperSize: '9' }
  expect(makers.printed).toMatchObject([paper, paper, paper])
  const files = makers.printed.map(({ jobFile }) => jobFile as File)
  const pages = await Promise.all(files.map(async (file) => Buffer.from(await file.arrayBuffer())))
  // An A4 sheet of 210 by 297 mm at 200 dots to the inch comes to 1654 by 2339.
  expect(await sharp(pages[0]).metadata()).toMatchObject({ width: 1654, height: 2339 })
  // Three different images prove that the pages were not one sheet sent three times.
  expect(new Set(pages.map(String)).size).toBe(3)

  // The old preview is remembered so that the test can wait until the sheet for the second printer
  // has replaced it; printing earlier could send the old one.
  const last = (await sheets.first().getAttribute('src'))!
  await choosePrinter('针式机')
  await chooseSheet()
  await expect(sheets.first()).not.toHaveAttribute('src', last)
  await listTemplates('面单')
  await expect(dialog.getByText('没有可用的模板')).toBeVisible()
  await page.goBack()
  await print.tap()
  // The path singles out the second maker's jobs, as the three from before are still in the same
  // list.
  const sent = () => makers.printed.filter(({ path }) => path === 'sys/PrintFile')
  await expect.poll(() => sent().length).toBe(3)
  expect(sent()[2]).toMatchObject({ to: 'ym1', file_type: 'png', copies: '1' })
  makers.stop()
  // The file names makers that have just been stopped, so it must not stay behind in the server's
  // data folder.
  rmSync(operator)
})
