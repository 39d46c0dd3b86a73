/*
 * Runs documents through a test backend from saving to the printed view and checks what the other
 * side gets to read. The view helper asks as the shop's owner; members with fewer rights call by
 * themselves. The first two tests share the parties made in beforeAll, while the last two make
 * their own, because their expected debts start from a party without history. The last test
 * carries the views on into the picture, the sheet and the narrow ticket.
 */
import { beforeAll, expect, test } from 'vitest'
import { PAINTER_TEMPLATES } from '../../src/paper/board/index.ts'
import { ordersDataFormatter } from '../../src/paper/document.ts'
import { SHEETS, sheetPages } from '../../src/paper/sheets/index.ts'
import { PrinterTemplate } from '../../src/paper/template.ts'
import { tickets } from '../../src/paper/templates/tickets.ts'
import { form, shopOf } from '../shopTesting.ts'
import { testBackend, type Person } from '../testing.ts'

/** Documents as paper and pictures show them to the other side. */
const backend = testBackend()
let owner: Person
let shop: ReturnType<typeof shopOf>
/**
 * Holds both ids, so the same object serves sale and purchase forms. It is filled in place once
 * the backend has made the parties.
 */
const party = { store_id: '', supplier_id: '' }
/**
 * Months count from zero in Date.UTC, so this is 2 January 2027.
 */
const DAY = Date.UTC(2027, 0, 2)

beforeAll(async () => {
  owner = await backend.owner()
  shop = shopOf(owner)
  Object.assign(party, { store_id: await shop.store('老何'), supplier_id: await shop.supplier('粮油站') })
})
const view = (area: string, ordersId: string) => shop.call(`${area}/getOrdersView`, { ordersId, vtype: 'build' })

test('a sale shows what its customer may know, how it was paid, and a code that leads to its page', async () => {
  // Forms take prices in yuan, while documents keep money in hundredths: 2 × 50 is expected back
  // as 10_000.
  const goods = await shop.goods('大米')
  await shop.call('system/setting/saveThemeData', { name: 'salesOrdersPrint', data: { title: '送货单' } })
  const data = form([{ goods, count: 2, price: 50 }], party, { create_remark: '老赖' })
  const ordersId = await shop.call('salesv2/orders/saveOrders', { data })
  await shop.call('salesv2/orders/approvedOrders', { ordersId })
  // Pays 40.00 of the 100.00, so the receipt has 10_000 owed before it and 6000 after it.
  const receipt = await shop.call('finance/receipt/createOrders', {
    data: {
      ...{ orders_no: 'SKD20270102120000', orders_date: DAY, settle_type: 10, biz_type: 1, biz_id: party.store_id },
      ...{ actual_money: 4000, account_id: '11', orders_list: [{ orders_id: ordersId }] },
    },
  })
  await shop.call('finance/receipt/approvedOrders', { ordersId: receipt })

  const paper = await view('salesv2/orders', ordersId)
  expect(paper).toMatchObject({
    bizInfo: { name: '老何' },
    printSet: { title: '送货单' },
    paintSet: { template: 'default', showWxQrcode: true },
    orders: { orders_total_money: 10_000, settle_money: 4000, settle_type: 10, goods_total_count: 2 },
  })
  expect(paper.orders.settle_type_text).not.toBe('')
  expect(paper.orders.orders_qrcode).toMatch(/^data:image/)
  // The whole answer is searched as text, so a remark or a cost is caught at whatever depth it
  // turns up, also inside the lines.
  expect(JSON.stringify(paper)).not.toMatch(/老赖|cost|profit|bid_price/)

  // What he owed before he paid, and what is left.
  expect(await view('finance/receipt', receipt)).toMatchObject({
    bizInfo: { name: '老何' },
    orders: { actual_money: 4000, prev_unsettle_money: 10_000, total_unsettle_money: 6000, approved_name: '老板' },
  })
  // An id counts only in the area of its own kind: a receipt asked for as a payment is refused as
  // if it did not exist.
  await expect(view('finance/payment', receipt)).rejects.toThrow('不存在')
})

test('an entry of the daily books is printed as a receipt or a payment, and a purchase without money where it is hidden', async () => {
  const entry = { orders_date: DAY, settle_type: 50, subject_id: '201', actual_money: 900, account_id: '10' }
  const ordersId = await shop.call('finance/dailyacc/createOrders', { data: { ...entry, vouchers: [], remark: '' } })
  const paid = await view('finance/payment', ordersId)
  expect(paid.orders).toMatchObject({ actual_money: 900, subject_name: '房租水电' })
  expect(paid).not.toHaveProperty('printSet')
  await expect(view('finance/receipt', ordersId)).rejects.toThrow('不存在')

  const bought = await shop.call('purchasev2/orders/saveOrders', {
    data: form([{ goods: await shop.goods('面粉'), count: 1, price: 30 }], party),
  })
  // The code is empty because viewTrade makes an address for sales alone.
  expect((await view('purchasev2/orders', bought)).orders).toMatchObject({
    orders_total_money: 3000,
    orders_qrcode: '',
  })
  const keeper = backend.member(owner, 'purchase-orders-query', 'purchase-orders-intostock')
  const { data } = await keeper.call('purchasev2/orders/getOrdersView', { ordersId: bought })
  // Both forms of the amount are looked for: 3000 in hundredths, and 30 as a bare value after a
  // colon. The word boundary keeps longer numbers that begin with 30 from matching.
  expect(JSON.stringify(data.orders)).not.toMatch(/3000|:30\b/)
})

test('a document tells what is owed up to and including it, also before it is approved', async () => {
  const goods = await shop.goods('食盐')
  const parties = { store_id: await shop.store('老秦'), supplier_id: await shop.supplier('盐业') }
  // The order of the rows matters, since only approved ones count for those after them. The sale
  // of 40 is approved, so the next starts from 4000 and ends at 5000. It stays a draft, so the
  // refund of 15 starts from 4000 again and ends at 2500. Purchases start from 0, as the
  // supplier's account is separate from the customer's.
  for (const [area, approved, price, before, owed] of [
    ['salesv2/orders', true, 40, 0, 4000],
    ['salesv2/orders', false, 10, 4000, 5000],
    ['salesv2/refund', false, 15, 4000, 2500],
    ['purchasev2/orders', true, 30, 0, 3000],
    ['purchasev2/orders', false, 20, 3000, 5000],
    ['purchasev2/refund', false, 5, 3000, 2500],
  ] as const) {
    const data = form([{ goods, count: 1, price }], parties)
    const ordersId = await shop.call(`${area}/saveOrders`, { data })
    // The area is in both objects only so that a failing row names itself.
    const owes = { area, prev_unsettle_money: before, total_unsettle_money: owed }
    expect({ area, ...(await view(area, ordersId)).orders }).toMatchObject(owes)
    if (!approved) continue
    await shop.call(`${area}/approvedOrders`, { ordersId })
    // Approval must not change the paper: the document was already in its own total as a draft and
    // may not be counted twice.
    expect({ area, ...(await view(area, ordersId)).orders }).toMatchObject(owes)
  }
})

test('debts on paper, sheets and pictures add up after an advance, a discount and a charge-off', async () => {
  const store_id = await shop.store('老钱')
  const goods = await shop.goods('酱油')
  const save = async (area: string, price: number, more: object = {}) => {
    const data = form([{ goods, count: 1, price }], { store_id }, more)
    const ordersId: string = await shop.call(`${area}/saveOrders`, { data })
    await shop.call(`${area}/approvedOrders`, { ordersId })
    return ordersId
  }
  // Raised with each money document, so that no two share an orders_no.
  let number = 20270103120000
  const settle = async (kind: string, no: string, data: object) => {
    const ids = { orders_no: `${no}${number++}`, orders_date: DAY, biz_type: 1, biz_id: store_id, account_id: '12' }
    const ordersId = await shop.call(`finance/${kind}/createOrders`, { data: { ...ids, ...data } })
    await shop.call(`finance/${kind}/approvedOrders`, { ordersId })
    return ordersId
  }
  // The sale is in yuan, the receipt below in hundredths. The advance of 560.00 covers this sale
  // of 220.00 and leaves 340.00 in the customer's favour, hence -340.00.
  const fromAdvance = await save('salesv2/orders', 220)
  const advance = await settle('receipt', 'SKD', { settle_type: 30, actual_money: 56_000 })
  await shop.call('finance/receipt/chargeOffOrders', { ordersId: advance })
  const paid = await save('salesv2/orders', 73.71)
  const orders_list = [{ orders_id: paid }]
  // 50.00 paid and 3.71 let off leave 20.00 of the 73.71 open.
  await settle('receipt', 'SKD', { settle_type: 10, actual_money: 5000, discount_money: 371, orders_list })
  const returned = await save('salesv2/refund', 15)
  // Sets the refund of 15.00 against the sale: the refund is used up, and 5.00 of the sale stays
  // open.
  await settle('chargeoff', 'HXD', {
    ...{ settle_type: 101, actual_money: 1500 },
    orders_list: [{ orders_id: paid }, { orders_id: returned }],
  })

  // The views are taken after all settlements, so they show the final state. The first sale and
  // the refund have nothing left open, so their debt is the same before and after. The second sale
  // still adds its 5.00, which takes -340.00 to -335.00.
  const cases = [
    [fromAdvance, 'salesv2/orders', 'sales', '-340.00', ['本单收款：0.00', '预收抵扣：220.00'], '-340.00'],
    [paid, 'salesv2/orders', 'sales', '-340.00', ['本单收款：50.00', '收款优惠：3.71', '核销：15.00'], '-335.00'],
    [returned, 'salesv2/refund', 'sales-refund', '-335.00', ['本单退款：0.00', '核销：15.00'], '-335.00'],
  ] as const
  for (const [id, area, kind, before, parts, after] of cases) {
    const data = ordersDataFormatter.formatOrders(kind, await view(area, id))
    const printSet = { showUnSettleAccumulate: true, showWxQrcode: false }
    // Picture, sheet and ticket are fed the same data and settings, so a difference between them
    // comes from the drawing alone.
    const shown = { ...data, printSet, themeSet: printSet }
    const template = kind === 'sales' ? 'default' : 'salesRefund'
    const picture = JSON.stringify(PAINTER_TEMPLATES[template]!.build(shown, { themeData: shown.themeSet }))
    expect(picture).toContain(`前期欠款：${before}、${parts.join('、')}`)
    expect(picture).toContain(`累计欠款：${after}`)
    const sheet = JSON.stringify(sheetPages(shown, SHEETS.a4!))
    const paper = JSON.stringify(await new PrinterTemplate({ template: tickets.x58mmV2! }).getData(shown))
    // The first part is checked in the picture only. The others are split at the full-width colon,
    // because the sheet puts a space there and the ticket also drops 收款 from the name: 收款优惠：3.71
    // becomes 优惠：3.71.
    for (const part of parts.slice(1)) {
      const [name, yuan] = part.split('：') as [string, string]
      expect(sheet).toContain(`${name} ${yuan}`)
      expect(paper).toContain(`${name.replace('收款', '')}：${yuan}`)
    }
  }
})
