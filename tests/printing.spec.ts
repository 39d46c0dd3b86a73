/*
 * Drives the print page of a sales order in a real browser, over Bluetooth, through makers' clouds
 * and through a computer behind a relay. Each test makes its own owner, shop and order by server
 * calls, logs in, opens the page by the order's id and adds its printers there by tapping. The
 * order is 3 × 19.35, so 58.05 is the sum looked for in previews and on paper. The Bluetooth
 * printer and the relay are emptied when a test reads them, so the order of printing and reading
 * matters.
 */
import { rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from '@playwright/test'
import { expect, login, makeOwner, openPage, shown, test } from './app.ts'
import { playMakers } from '../backend/printing/clouds/makerTesting.ts'
import { listTemplates, removeTemplate } from '../backend/printing/templates.ts'
import { form } from '../backend/shopTesting.ts'
import { launchOptions, printerNear } from './printer.ts'
import { playRelay } from './relay.ts'

// Phones wait between two pieces, and there the link can break: a browser on a desk would wait for its end instead.
test.use({ launchOptions, userAgent: 'Mozilla/5.0 (Linux; Android 14) Chrome Mobile' })

/**
 * Without exact, a name would also match buttons that merely contain it.
 */
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** Adds the printer nearby and comes back with it. */
async function choosePrinter(page: Page, name: string) {
  await page.getByText('选择打印机').tap()
  await button(page, '添加蓝牙打印机').tap()
  await button(page, '扫描设备').tap()
  // Matched loosely, unlike in button(), so the entry may carry more text than the printer's name.
  await page.getByRole('button', { name }).tap()
  await expect(page.getByRole('dialog')).toBeHidden()
  await page.getByRole('listitem').filter({ hasText: '蓝牙打印' }).tap()
  // Once the print page shows the name, the choice has arrived there and the caller can print.
  await expect(shown(page).getByText(name)).toBeVisible()
}

test('a new shop finds its printer and prints an order; what goes wrong is told, and the next try works', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  const printer = await printerNear(page, '前台小票机')
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  const data = form([{ goods: '', count: 3, price: 19.35 }], { store_id })
  const ordersId = await owner.call('salesv2/orders/saveOrders', { data })
  await login(page, server, owner.username)
  await openPage(page, `/pages_common/print/orders-print?ordersId=${ordersId}`)
  await expect(page.locator('.print-preview')).toContainText('合计：58.05')

  // No printer has been chosen yet, so the tap must lead to a hint and not to a print.
  await button(page, '立即打印').tap()
  await expect(page.getByText('请先设置打印机及打印模板')).toBeVisible()
  await choosePrinter(page, '前台小票机')

  // Prints once and returns the paper. The button must be back under its usual name before the
  // paper is read, and reading tears it off, so what a failed print left behind never mixes with
  // the next receipt.
  const print = async (answer: string) => {
    await button(page, '立即打印').tap()
    await expect(page.getByText(answer)).toBeVisible()
    await expect(button(page, '立即打印')).toBeVisible()
    const paper = printer.read()
    // A message still in sight from this print could be taken for the answer to the next one.
    await expect(page.getByText(answer)).toBeHidden()
    return paper
  }
  const receipt = await print('打印完成')
  // The s flag lets the dots run across line breaks, so this checks the order of the parts from
  // the heading down to the sum. The same text then serves as the measure for the later prints.
  expect(receipt).toMatch(/宏达粮油副食商行.*惠民超市.*19\.35.*合计：58\.05/s)

  // Each refused write counts this down by one and leaves nothing on the paper. Five refusals are
  // made up for by trying again, and the receipt comes out unchanged; with six the page gives up
  // and says so.
  printer.refusing = 5
  expect(await print('打印完成')).toBe(receipt)
  printer.refusing = 6
  await print('数据传输异常，请重试～')
  expect(await print('打印完成')).toBe(receipt)
  // The count starts from an empty paper, as print() has just read it. Ten pieces are taken, the
  // eleventh write fails and cuts the link, and the printer then sets the limit back to Infinity,
  // so the next print can go through.
  printer.dropsAfter = 10
  await print('设备已断开，请重新连接～')
  expect(await print('打印完成')).toBe(receipt)
  // The link stays, but the service is removed and added again under a new id. A page that went on
  // writing to the one it found earlier would fail here.
  await printer.renew()
  expect(await print('打印完成')).toBe(receipt)

  // The reload switches the played radio off and on again, while the page must still know its
  // printer without another search.
  await page.reload()
  await expect(shown(page).getByText('前台小票机')).toBeVisible()
  await expect(page.locator('.print-preview')).toContainText('合计：58.05')
  // Two quick taps must give one receipt; a second one would show in the comparison with the first
  // print below.
  await button(page, '立即打印').dblclick()
  await expect(page.getByText('打印完成')).toBeVisible()
  // No write carries more than 20 bytes, and at least one is that full. This has to be asked
  // before read(), which empties the paper that the lengths are taken from.
  expect(Math.max(...printer.pieces())).toBe(20)
  expect(printer.read()).toBe(receipt)
})

test('an administrator changes a template by tapping on it, and the next print has it', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const printer = await printerNear(page, 'P58')
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  const data = form([{ goods: '', count: 3, price: 19.35 }], { store_id })
  const ordersId = await owner.call('salesv2/orders/saveOrders', { data })
  await login(page, server, owner.username)
  await openPage(page, `/pages_common/print/orders-print?ordersId=${ordersId}`)
  await choosePrinter(page, 'P58')

  await button(page, '编辑').tap()
  const editor = page.locator('.editor')
  const sheet = page.getByRole('dialog')
  // Opens the form of the first line with this text. One tap selects the line and another opens
  // its form, hence the two rounds.
  const change = async (text: string) => {
    for (const _ of ['choose', 'open']) await editor.locator('.printer-line', { hasText: text }).first().tap()
    await expect(sheet).toBeVisible()
    // What is edited stays in sight above its form.
    const boxes = () => Promise.all([editor.locator('.is-selected').first(), sheet].map((each) => each.boundingBox()))
    // The lower edge of the selected line may not lie below the upper edge of the form: a line at
    // 200 with a height of 30 needs a form that starts at 230 or further down. Both are measured
    // anew on each try, since they may still be moving.
    await expect.poll(async () => (([edited, form]) => edited!.y + edited!.height <= form!.y)(await boxes())).toBe(true)
  }
  await change('合计：58.05')
  await sheet.getByLabel('元素标题').fill('总计')
  await expect(editor).toContainText('总计：58.05')
  // The editor shows a change while it is being typed, so cancelling has to bring the old title
  // back.
  await button(page, '取消').tap()
  await expect(editor).toContainText('合计：58.05')
  await change('(销售单)')
  // With the field emptied, the line has only its default text left to show.
  await sheet.getByLabel('元素字段').fill('')
  await sheet.getByLabel('默认内容').fill('送货单')
  await button(page, '确认').tap()
  await change('合计：58.05')
  await sheet.getByLabel('元素标题').fill('应收')
  await button(page, '确认').tap()
  await expect(editor).toContainText('应收：58.05')
  await change('单价')
  // Switching the column off takes 19.35 away, while the sum in its own line stays.
  await sheet.getByRole('switch', { name: '单价' }).tap()
  await button(page, '确认').tap()
  await expect(editor).not.toContainText('19.35')
  await button(page, '保存模板').tap()
  await button(page, '确认').tap()
  await expect(editor).toBeHidden()

  await page.reload()
  await expect(shown(page).getByText('小票x58mmV2（本店）')).toBeVisible()
  await expect(page.locator('.print-preview')).toContainText('应收：58.05')
  await button(page, '立即打印').tap()
  await expect(page.getByText('打印完成')).toBeVisible()
  const paper = printer.read()
  expect(paper).toContain('应收：58.05')
  // The line read (销售单) before. The pattern wants a character other than the opening bracket in
  // front of the new text, so the old bracket must be gone too.
  expect(paper).toMatch(/[^(]送货单/)
  expect(paper).not.toContain('19.35')

  // Somebody else deletes it.
  for (const { _id } of listTemplates(server.db, owner.company, 'ticket')) removeTemplate(server.db, owner.company, _id)
  await page.reload()
  await expect(page.locator('.print-preview')).toContainText('合计：58.05')
  // Exact, because the name of the shop's own template begins with this one and would match as
  // well. With its own template deleted, the shop is back at the standard one and its old title.
  await expect(shown(page).getByText('小票x58mmV2', { exact: true })).toBeVisible()
})

test("a printer of a maker's cloud is added, prints an order once, and says what is wrong", async ({
  page,
  server,
}) => {
  const makers = await playMakers()
  // The played clouds are entered in a file in the server's data folder. The last step of the test
  // removes it, so that it does not outlast them.
  const operator = join(server.dataFolder, 'operator.json')
  writeFileSync(operator, JSON.stringify({ printClouds: makers.clouds }))
  const owner = await makeOwner(server)
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  const data = form([{ goods: '', count: 3, price: 19.35 }], { store_id })
  const ordersId = await owner.call('salesv2/orders/saveOrders', { data })
  await login(page, server, owner.username)
  await openPage(page, `/pages_common/print/orders-print?ordersId=${ordersId}`)

  const sheet = page.getByRole('dialog')
  // Fills in and submits the form but does not wait for it to close, because the first caller
  // expects a refusal.
  const add = async (kind: string, name: string, number: string, key: string) => {
    await button(page, '添加云打印机').tap()
    await sheet.getByText(kind, { exact: true }).tap()
    await sheet.getByLabel('设备名称').fill(name)
    await sheet.getByLabel('设备编号').fill(number)
    await sheet.getByLabel('设备密钥').fill(key)
    await button(page, '保存提交').tap()
  }
  await page.getByText('选择打印机').tap()
  await add('飞鹅云', '仓库打印', '960123', 'wrong')
  await expect(page.getByText('识别码不正确')).toBeVisible()
  // After the refusal the form is still open with its name and number, so only the key is put
  // right.
  await sheet.getByLabel('设备密钥').fill('right')
  await button(page, '保存提交').tap()
  await expect(sheet).toBeHidden()
  await page.getByRole('listitem').filter({ hasText: '飞鹅云打印' }).tap()
  await expect(shown(page).getByText('飞鹅x58mm')).toBeVisible()
  await expect(page.locator('.print-preview')).toContainText('合计：58.05')
  await button(page, '立即打印').dblclick()
  await expect(page.getByText('已发送，打印机离线')).toBeVisible()
  // The list must hold exactly one job in spite of the double tap, and it counts as sent although
  // the printer is offline.
  expect(makers.printed).toEqual([expect.objectContaining({ to: '960123', apiname: 'Open_printMsg' })])
  expect(makers.printed[0]!.content).toMatch(/<CB>.*宏达粮油副食商行.*惠民超市.*19\.35.*合计：58\.05/s)

  await shown(page).getByText('打印方式').tap()
  // This number is accepted when the printer is added; the refusal comes with the first print.
  await add('芯烨云', '前台', 'odd', '')
  await expect(sheet).toBeHidden()
  await page.getByRole('listitem').filter({ hasText: '芯烨云打印' }).tap()
  await expect(shown(page).getByText('芯烨x58mm')).toBeVisible()
  await button(page, '立即打印').tap()
  await expect(page.getByText('打印机编号不存在')).toBeVisible()

  await shown(page).getByText('打印方式').tap()
  await add('芯烨云', '后仓', 'slow', '')
  await expect(sheet).toBeHidden()
  await page.getByRole('listitem').filter({ hasText: '后仓' }).tap()
  await button(page, '立即打印').tap()
  await expect(page.getByText('可能已经打印，请先查看打印机')).toBeVisible()
  await button(page, '确认').tap()
  // The job with the unclear outcome was recorded too. Taking it out leaves the first cloud's job
  // at place 0, so the next one lands at place 1, where it is looked for below.
  makers.printed.pop()

  await shown(page).getByText('打印方式').tap()
  await add('链科云盒', '云盒', '960124', 'right')
  await expect(sheet).toBeHidden()
  await page.getByRole('listitem').filter({ hasText: '链科云打印' }).tap()
  await expect(shown(page).getByText('小票x58mmV2')).toBeVisible()
  await expect(shown(page).getByText('GP-80')).toBeVisible()
  await shown(page).getByText('打印设备').tap()
  await page.getByText('LQ-630').tap()
  await expect(sheet).toBeHidden()
  await button(page, '立即打印').tap()
  // The box has two printers, and the job must name the port of the one just chosen. It is polled
  // for, as it arrives some time after the tap.
  await expect.poll(() => makers.printed[1]).toMatchObject({ to: '960124', devicePort: '1' })

  await expect(button(page, '立即打印')).toBeVisible()
  await shown(page).getByText('小票x58mmV2').tap()
  await sheet.getByText('小票x80mmV2').tap()
  await button(page, '确定').tap()
  // Each way of printing remembers its own template: going to the first cloud and back must not
  // lose the 80 mm one chosen for the box.
  for (const [kind, template] of [
    ['飞鹅云打印', '飞鹅x58mm'],
    ['链科云打印', '小票x80mmV2'],
  ] as const) {
    await shown(page).getByText('打印方式').tap()
    await page.getByRole('listitem').filter({ hasText: kind }).tap()
    await expect(page.locator('.print-settings').getByText(template)).toBeVisible()
  }
  // Labels may lie in the box's other printer.
  await expect(page.locator('.print-settings')).toContainText('LQ-630')
  // The template belongs to the printer in the box as well: the 80 mm one was chosen with LQ-630,
  // so GP-80 still has the 58 mm one.
  await page.locator('.print-settings').getByText('打印设备').tap()
  await sheet.getByText('GP-80').tap()
  await expect(page.locator('.print-settings')).toContainText('小票x58mmV2')

  await page.locator('.print-settings').getByText('小票x58mmV2').tap()
  await sheet.getByText('货单').tap()
  await sheet.getByText('A4(标准)').tap()
  await button(page, '确定').tap()
  await page.locator('.print-preview .printer-page:has(img)').tap()
  await expect(page.locator('.van-image-preview img')).toBeVisible()
  // Going back closes the enlarged picture and not the print page, whose settings are used right
  // after.
  await page.goBack()
  await shown(page).getByText('打印方式').tap()
  await page.getByRole('listitem').filter({ hasText: '飞鹅云打印' }).getByRole('button').tap()
  await page.getByText('删 除').tap()
  await button(page, '确认').tap()
  await expect(page.getByRole('listitem').filter({ hasText: '仓库打印' })).toBeHidden()
  // Deleting the printer in the shop must also take it off the list at its maker.
  expect(makers.known.has('960123')).toBe(false)
  makers.stop()
  rmSync(operator)
})

test('a computer in the shop prints an order; whatever sleeps on the way is told, and the next try works', async ({
  page,
  server,
}) => {
  const relay = await playRelay('our-word-')
  const operator = join(server.dataFolder, 'operator.json')
  writeFileSync(operator, JSON.stringify({ printRelay: { url: relay.url, token: 'our-word-' } }))
  const owner = await makeOwner(server)
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  const data = form([{ goods: '', count: 3, price: 19.35 }], { store_id })
  const ordersId = await owner.call('salesv2/orders/saveOrders', { data })
  await login(page, server, owner.username)
  await openPage(page, `/pages_common/print/orders-print?ordersId=${ordersId}`)

  const sheet = page.getByRole('dialog')
  const computer = (name: string) => page.getByRole('listitem').filter({ hasText: name })
  await page.getByText('选择打印机').tap()
  // The relay lets both numbers in, as their tokens share the prefix, but the assistant behind it
  // answers for PC01 only. PC02 therefore connects and hears nothing.
  for (const [name, number, answer] of [
    ['仓库电脑', 'PC02', '打印助手没有应答'],
    ['办公室电脑', 'PC01', '已连接'],
  ] as const) {
    await button(page, '添加云打印机').tap()
    await expect(sheet.getByLabel('服务地址')).toHaveValue(relay.url)
    await sheet.getByLabel('设备名称').fill(name)
    await sheet.getByLabel('设备编号').fill(number)
    await button(page, '保存提交').tap()
    await expect(sheet).toBeHidden()
    await computer(name).getByRole('button').tap()
    await page.getByText('测试连接').tap()
    await expect(computer(name)).toContainText(answer)
  }
  // Choosing a computer that is asleep is told at once, but the choice holds: the print below
  // works without choosing again.
  relay.isAwake = false
  await computer('办公室电脑').tap()
  await expect(page.getByText('打印助手没有应答')).toBeVisible()
  relay.isAwake = true

  // Returns the jobs of this print and clears the list. The double tap may give one job at most,
  // and the message must be gone before the next call looks for its own.
  const print = async (answer: string) => {
    await button(page, '立即打印').dblclick()
    await expect(page.getByText(answer)).toBeVisible()
    await expect(page.getByText(answer)).toBeHidden()
    return relay.printed.splice(0)
  }
  // No device has been chosen yet, so the job goes to the one that the computer marks as its
  // default.
  expect(await print('已发送到电脑')).toMatchObject([{ printer: 'EPSON LQ-630K' }])
  await shown(page).getByText('选择打印设备').tap()
  await expect(page.getByText('EPSON LQ-630K (默认)')).toBeVisible()
  await page.getByText('HP LaserJet').tap()
  await expect(sheet).toBeHidden()
  expect(await print('已发送到电脑')).toMatchObject([
    {
      title: expect.stringMatching(/^\d+\.pdf$/),
      ...{ printer: 'HP LaserJet', imgToBase64: true, html: '', ordersId, ordersType: 'sales' },
      templateId: expect.any(String),
      printData: { bizInfo: { name: '惠民超市' }, ordersDetail: { orders_total_money: '58.05' } },
    },
  ])
  // The relay answers with this text instead of keeping the job, and the page must show it word
  // for word.
  relay.fault = '打印机缺纸'
  expect(await print('打印机缺纸')).toEqual([])
  relay.fault = ''
  relay.isAwake = false
  expect(await print('打印助手没有应答')).toEqual([])
  // Now the connection itself fails, which has a message of its own, apart from an assistant that
  // is silent behind a running relay.
  await relay.stop()
  expect(await print('连接打印设备失败, 请检查设备是否正常')).toEqual([])
  relay.isAwake = true
  // It starts again on its former port, so the address saved with the printer still leads to it.
  await relay.start()
  expect(await print('已发送到电脑')).toHaveLength(1)
  await relay.stop()
  rmSync(operator)
})
