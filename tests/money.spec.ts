/*
 * Follows money through receipts, payments and the account they are booked on. `sell`, `buy` and
 * `bookAdvance` create and approve documents directly on the server; then a test works through the
 * form in the page and compares what it shows with what the server has recorded. Prices and form
 * fields are in yuan, while `actual_money`, `unsettle_money` and balances are in hundredths, so 50
 * yuan read as 5000. Saving a receipt or payment leaves the debts as they are until its approval,
 * so many checks depend on which of the two steps has been taken.
 */
import type { Page } from '@playwright/test'
import { expect, joinCompany, login, makeOwner, openPage, shown, test } from './app.ts'
import { signUp, type Caller } from '../backend/caller.ts'
import { form } from '../backend/shopTesting.ts'

/**
 * The exact name keeps 收款 from also matching a longer label such as 惠民超市 100.00 收款.
 */
const button = (page: Page, name: string) => shown(page).getByRole('button', { name, exact: true })
/**
 * Popups are looked for in the whole page, not within `shown(page)`, and the visible one is
 * picked.
 */
const sheet = (page: Page, text: string) => page.locator('.au-popup:visible').getByText(text, { exact: true })
const confirm = (page: Page) => page.getByRole('button', { name: '确认', exact: true }).tap()
/**
 * Types key by key, as a person would, so the form can react at each stroke. The tests rely on the
 * typed text replacing what stood there: 90 typed over 100.00 is saved as 90.00.
 */
async function type(page: Page, field: string, text: string) {
  await shown(page).getByLabel(field).tap()
  await page.keyboard.type(text)
}

/** Approved orders of one customer, in yuan. */
async function sell(owner: Caller, store_id: string, totals: number[]): Promise<string[]> {
  const ids: string[] = []
  // One after the other, so that the ids stand in the order of the totals and the first is the
  // oldest order. Which order is paid off first depends on that.
  for (const price of totals) {
    const data = form([{ goods: '', count: 1, price }], { store_id })
    const ordersId = await owner.call('salesv2/orders/saveOrders', { data })
    await owner.call('salesv2/orders/approvedOrders', { ordersId })
    ids.push(ordersId)
  }
  return ids
}

/**
 * The counterpart of `sell` for purchases from a supplier. It returns no ids, since its callers
 * look at the open orders in the form.
 */
async function buy(owner: Caller, supplier_id: string, totals: number[]): Promise<void> {
  for (const price of totals) {
    const data = form([{ goods: '', count: 1, price }], { supplier_id })
    const ordersId = await owner.call('purchasev2/orders/saveOrders', { data })
    await owner.call('purchasev2/orders/approvedOrders', { ordersId })
  }
}

test('a customer pays three orders with one receipt and a discount; voided, all is as before', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  const store = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  const ids = await sell(owner, store, [50, 40, 10])
  // The account's balance first, then what is still owed on each order, all in hundredths. Reading
  // it before and after each step shows whether the step has moved any money.
  const books = async () => {
    const orders = await Promise.all(ids.map((ordersId) => owner.call('salesv2/orders/getOrders', { ordersId })))
    const { balance } = await owner.call('finance/account/getAccount', { id: '10' })
    return [balance, ...orders.map(({ unsettle_money }) => unsettle_money)]
  }
  await login(page, server, owner.username)
  await openPage(page, '/pages_manage/settle-index')
  const owed = shown(page).locator('.stats-card-value')
  await expect(owed).toHaveText('100.00')

  await button(page, '惠民超市 100.00').tap()
  await button(page, '收款').tap()
  // All that he owes stands there, or he would be asked for it again.
  await expect(shown(page).locator('.unsettled article')).toHaveCount(3)
  await expect(shown(page).getByLabel('收款金额')).toHaveValue('100.00')
  await type(page, '收款金额', '90')
  // 90 received and 15 off make 105, more than the 100 owed. The form cuts the discount to 10.00
  // and says so instead of saving, so the button has to be pressed again.
  await type(page, '优惠金额', '15')
  await button(page, '确认提交').tap()
  await expect(page.getByText('优惠金额，已自动修正')).toBeVisible()
  await expect(shown(page).getByLabel('优惠金额')).toHaveValue('10.00')
  // A double click must produce one document, which the count of cards below confirms.
  await button(page, '确认提交').dblclick()

  const cards = shown(page).locator('.settle-item')
  await expect(cards).toHaveCount(1)
  await expect(cards).toContainText(/待审核.*付款方：客户 - 惠民超市.*合计.*90\.00.*优惠.*10\.00/s)
  // Saved but not approved: the account is still empty and the three orders are owed in full.
  expect(await books()).toEqual([0, 5000, 4000, 1000])
  await cards.getByRole('button', { name: '审核' }).tap()
  await confirm(page)
  await expect(cards).toContainText('已审核')
  // Only 90 yuan reach the account, yet all orders are settled, because the discount covers the
  // other 10.
  expect(await books()).toEqual([9000, 0, 0, 0])
  // What is owed follows on the pages that led here, too.
  await page.goBack()
  await expect(owed).toHaveText('0.00')
  await page.goBack()
  await expect(shown(page).getByText('暂无数据')).toBeVisible()
  await expect(owed).toHaveText('0.00')

  await openPage(page, '/pages_finance/receipt/orders-list')
  await cards.getByRole('heading').tap()
  await expect(shown(page).locator('.settled-card')).toHaveCount(3)
  // The discount has gone to the last order, whose 10 yuan it covers completely.
  await expect(shown(page).locator('.settled-card').last()).toContainText(/已结清.*结算优惠.*10\.00/s)
  await button(page, '删除').tap()
  await confirm(page)
  await expect(shown(page).getByText('暂无数据')).toBeVisible()
  // Deleting the approved receipt takes the money off the account and brings back all three debts,
  // including the part that the discount had covered.
  expect(await books()).toEqual([0, 5000, 4000, 1000])
})

test('a cashier picks the customer himself; what others have settled meanwhile is refused and the form stays', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  const store = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  const [order] = await sell(owner, store, [50])
  const username = `cashier${process.pid}`
  await signUp(server.db, { username, password: 'journey-1', nickname: '小李' })
  // The cashier may create receipts and see all customers. The competing receipt further down is
  // therefore made and approved by the owner.
  joinCompany(server, owner.company, username, ['receipt-orders-create', 'query-store-all'])
  await login(page, server, username)
  await openPage(page, '/pages_finance/receipt/orders-create')
  await button(page, '确认提交').tap()
  await expect(page.getByText('请选择付款方')).toBeVisible()
  // The amount is entered before the customer is known, and choosing him must not overwrite it.
  await type(page, '收款金额', '20')
  await shown(page).getByText('选择客户').tap()
  await shown(page).getByText('惠民超市').tap()
  await expect(shown(page).getByLabel('收款金额')).toHaveValue('20')
  // Once the field is empty, adding an order fills in what that order still owes.
  await shown(page).getByLabel('收款金额').fill('')
  await button(page, '添加订单').tap()
  await page.getByRole('checkbox').tap()
  await sheet(page, '确认').tap()
  await expect(shown(page).getByLabel('收款金额')).toHaveValue('50.00')

  await shown(page).getByLabel('收款金额').fill('五十')
  await button(page, '确认提交').tap()
  await expect(page.getByText('收款金额错误')).toBeVisible()
  await shown(page).getByLabel('收款金额').fill('50')

  // The owner settles the same order while the cashier's form is open, so the form goes on showing
  // a debt that no longer exists.
  const paid = {
    orders_no: 'SKD20270101000001',
    orders_date: Date.now(),
    settle_type: 10,
    biz_type: 1,
    biz_id: store,
    account_id: '10',
    orders_list: [{ orders_id: order }],
    actual_money: 5000,
  }
  const ordersId = await owner.call('finance/receipt/createOrders', { data: paid })
  await owner.call('finance/receipt/approvedOrders', { ordersId })
  // The server refuses and names the settled order. The amount that was typed and the form itself
  // stay, and the button can be used again.
  await button(page, '确认提交').tap()
  await expect(page.getByText(/单据XSD\d+已结清，请勿重复结算/)).toBeVisible()
  await expect(shown(page).getByLabel('收款金额')).toHaveValue('50')
  await expect(shown(page).getByText('所选单据已全部结清')).toBeVisible()
  await expect(button(page, '确认提交')).toBeEnabled()
})

test('a discount typed last lowers the amount while it is typed: one tap saves both', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  const supplier_id = await owner.call('supplierv2/index/saveSupplier', { data: { name: '丰收饮料厂' } })
  await sell(owner, store_id, [60, 40])
  await buy(owner, supplier_id, [60, 40])
  await login(page, server, owner.username)
  // Receipts and payments have to behave alike, so both go through the same steps with their own
  // words and parties.
  for (const [kind, word, party] of [
    ['receipt', '收款', `bizId=${store_id}&bizType=1`],
    ['payment', '付款', `bizId=${supplier_id}&bizType=2`],
  ]) {
    await openPage(page, `/pages_finance/${kind}/orders-create?${party}`)
    await expect(shown(page).getByLabel(`${word}金额`)).toHaveValue('100.00')
    // The field is not left after typing: the amount has to follow at once, from 100.00 to 95.00,
    // so that a single tap saves both figures.
    await type(page, '优惠金额', '5')
    await expect(shown(page).getByLabel(`${word}金额`)).toHaveValue('95.00')
    // The first order takes 60 of the 95 received, which leaves 35 for the second; the discount of
    // 5 closes the gap to its 40.
    await expect(chosen(page).last()).toContainText(/未结 *40\.00.*可核销 *35\.00.*优惠 *5\.00/s)
    await expect(chosen(page).last()).not.toContainText('不可核销')
    await button(page, '确认提交').tap()
    await expect(shown(page).locator('.settle-item')).toContainText(/合计.*95\.00.*优惠.*5\.00/s)
    // It has settled nothing before its approval: whoever opens the form now would enter it again.
    await openPage(page, `/pages_finance/${kind}/orders-create?${party}`)
    await expect(shown(page).getByText(`1笔${word}单待审核`)).toHaveText(/¥95\.00/)
    await button(page, '查看').tap()
    await expect(shown(page).locator('.settle-item')).toHaveCount(1)
  }
})

/**
 * The orders listed in the form. The test above may use it as well, because test bodies run only
 * after the whole file has been loaded.
 */
const chosen = (page: Page) => shown(page).locator('.unsettled article')
/** Money that came or went before there was an order for it. */
async function bookAdvance(owner: Caller, kind: 'receipt' | 'payment', biz_id: string, yuan: number): Promise<string> {
  // Customers and supplier ids need different party types: 1 goes with a store id, 2 with a
  // supplier id.
  const [prefix, settle_type, biz_type] = kind === 'receipt' ? ['SKD', 30, 1] : ['FKD', 40, 2]
  // There is no list of orders here, so the approved sum stays available as an advance. The amount
  // is given in hundredths: 45 yuan are sent as 4500.
  const data = {
    orders_no: `${prefix}20270101000009`,
    orders_date: Date.now(),
    settle_type,
    biz_type,
    biz_id,
    account_id: '10',
    actual_money: yuan * 100,
  }
  const ordersId = await owner.call(`finance/${kind}/createOrders`, { data })
  await owner.call(`finance/${kind}/approvedOrders`, { ordersId })
  return ordersId
}

test('orders and amount of a receipt stay what the cashier has made them, whatever he uses up or adds', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  // Only the third order, of 30 yuan, is opened in the form. The other two stay open beside it and
  // can be added later.
  const [, , last] = await sell(owner, store_id, [50, 284.4, 30])
  const back = form([{ goods: '', count: 1, price: 20 }], { store_id })
  const refund = await owner.call('salesv2/refund/saveOrders', { data: back })
  await owner.call('salesv2/refund/approvedOrders', { ordersId: refund })
  await bookAdvance(owner, 'receipt', store_id, 60)
  const amount = shown(page).getByLabel('收款金额')
  await login(page, server, owner.username)
  const query = `bizId=${store_id}&bizType=1&ordersId=${last}&ordersType=sales&settleType=10`
  await openPage(page, `/pages_finance/receipt/orders-create?${query}`)
  await expect(amount).toHaveValue('30.00')
  await type(page, '优惠金额', '2')
  // Tapping another field leaves the discount, after which the amount has to be 30 − 2 = 28.00.
  await shown(page).getByLabel('备注信息').tap()
  await expect(amount).toHaveValue('28.00')
  await type(page, '优惠金额', '0')
  await shown(page).getByLabel('备注信息').tap()
  await expect(amount).toHaveValue('30.00')
  // From here on the amount is the cashier's own. Looking at the set-off page and coming back must
  // not change it, nor must using up the advance.
  await type(page, '收款金额', '25')

  await button(page, '去核销').tap()
  await expect(shown(page).getByText('本次核销金额')).toBeVisible()
  await page.goBack()
  await button(page, '抵扣订单').tap()
  // The advance of 60 goes to the oldest debts: it settles the 50 and takes 10 off the 284.40,
  // leaving 274.40. The order of 30 in the form is untouched.
  await page.getByRole('button', { name: '立即抵扣' }).tap()
  await expect(page.getByText('抵扣成功')).toBeVisible()
  await expect(button(page, '抵扣订单')).toHaveCount(0)
  await expect(chosen(page)).toHaveCount(1)
  await expect(amount).toHaveValue('25')

  // More than the order asks for waits for the next one.
  await type(page, '收款金额', '300')
  await shown(page).getByLabel('备注信息').tap()
  await expect(amount).toHaveValue('30.00')
  await button(page, '添加订单').tap()
  await page.getByRole('checkbox').first().tap()
  await sheet(page, '确认').tap()
  await expect(chosen(page)).toHaveCount(2)
  await expect(amount).toHaveValue('300')
  // What is unticked in the choice leaves the form.
  await button(page, '添加订单').tap()
  await page.getByRole('checkbox').first().tap()
  await sheet(page, '确认').tap()
  await expect(chosen(page)).toHaveCount(1)
  await expect(amount).toHaveValue('30.00')
  // With no order left there is no limit either, so the remembered 300 returns.
  await shown(page).getByLabel(/^移除/).tap()
  await expect(amount).toHaveValue('300')

  // Nobody is paid out for a return while he owes more.
  await openPage(page, `/pages_finance/payment/orders-create?bizId=${store_id}&bizType=1&settleType=11`)
  // The two open orders are the rest of 274.40 and the untouched 30.00, together 304.40. The
  // return of 20 is not deducted from that.
  await expect(shown(page).getByText('笔订单未结')).toHaveText(/2笔订单未结 ¥304\.40/)
  await expect(button(page, '去核销')).toBeVisible()
})

test('a payment that a colleague has overtaken follows all its orders at once', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const supplier_id = await owner.call('supplierv2/index/saveSupplier', { data: { name: '丰收饮料厂' } })
  await buy(owner, supplier_id, [10, 20, 30, 40])
  const advance = await bookAdvance(owner, 'payment', supplier_id, 45)
  await login(page, server, owner.username)
  await openPage(page, `/pages_finance/payment/orders-create?bizId=${supplier_id}&bizType=2`)
  await expect(chosen(page)).toHaveCount(4)
  await expect(button(page, '抵扣订单')).toBeVisible()
  // Done after the form has loaded, so the form is out of date. The advance of 45 settles the
  // orders of 10 and 20 and pays 15 of the 30.
  await owner.call('finance/payment/chargeOffOrders', { ordersId: advance })

  await button(page, '确认提交').tap()
  // One refusal covers both settled orders, and the form brings itself up to date: 15 and 40
  // remain, which makes 55.00. The second tap can then succeed.
  await expect(page.getByText(/单据\w+等2笔已结清，请勿重复结算/)).toBeVisible()
  await expect(chosen(page)).toHaveCount(2)
  await expect(shown(page).getByLabel('付款金额')).toHaveValue('55.00')
  await expect(button(page, '抵扣订单')).toHaveCount(0)
  await button(page, '确认提交').tap()
  await expect(shown(page).locator('.settle-item').first()).toContainText('55.00')
})

test('a supplier who gives money back pays for returns: there is nothing to choose', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const supplier_id = await owner.call('supplierv2/index/saveSupplier', { data: { name: '丰收饮料厂' } })
  // A return of goods to the supplier, so that he is the one who owes. The odd price shows that
  // the amount keeps its fraction.
  const back = form([{ goods: '', count: 1, price: 30.3 }], { supplier_id })
  const ordersId = await owner.call('purchasev2/refund/saveOrders', { data: back })
  await owner.call('purchasev2/refund/approvedOrders', { ordersId })
  await login(page, server, owner.username)
  await openPage(page, '/pages_finance/receipt/orders-create')
  // The form starts with customers as the paying party, so the kind has to be changed before a
  // supplier can be picked.
  await shown(page).getByRole('button', { name: '客 户', exact: true }).tap()
  await page.locator('.au-popup:visible').getByText('供应商', { exact: true }).tap()
  await sheet(page, '确认').tap()
  await shown(page).getByText('丰收饮料厂').tap()
  // The purpose follows from the party: it stands there without having been selected.
  await expect(shown(page).getByText('进货退款')).toBeVisible()
  await button(page, '添加订单').tap()
  await page.getByRole('checkbox').tap()
  await sheet(page, '确认').tap()
  await expect(shown(page).getByLabel('收款金额')).toHaveValue('30.30')
})

test('what is open with a party appears at once: no row comes in above one that is being tapped', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  const supplier_id = await owner.call('supplierv2/index/saveSupplier', { data: { name: '丰收饮料厂' } })
  await buy(owner, supplier_id, [10])
  await bookAdvance(owner, 'payment', supplier_id, 45)
  await login(page, server, owner.username)
  let answer = () => {}
  // A gate for the handler below: requests wait on it until `answer` is called, and later ones
  // pass straight through.
  const held = new Promise<void>((go) => (answer = go))
  await page.route('**/call/tessel', async (route) => {
    if (/finance\/payment\/listOrders/.test(route.request().postData()!)) await held
    await route.fallback()
  })
  await openPage(page, `/pages_finance/payment/orders-create?bizId=${supplier_id}&bizType=2`)
  // The form already knows the orders, as its amount shows, but keeps the list hidden until the
  // advances have arrived too. Otherwise the row of the advance would push the others down under a
  // finger.
  await expect(shown(page).getByLabel('付款金额')).toHaveValue('10.00')
  await expect(chosen(page)).toBeHidden()
  answer()
  await expect(chosen(page)).toBeVisible()
  await expect(button(page, '抵扣订单')).toBeVisible()
})

test('a customer who could not be read is read again; his advance pays all that he owes', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  await sell(owner, store_id, [10, 20])
  await bookAdvance(owner, 'receipt', store_id, 45)
  await login(page, server, owner.username)
  const readsCustomer = /storev2\/index\/getStore/
  // Just the reading of the customer fails; other calls are passed on.
  await page.route('**/call/tessel', (route) =>
    readsCustomer.test(route.request().postData()!) ? route.abort() : route.fallback(),
  )
  await openPage(page, `/pages_finance/receipt/orders-create?bizId=${store_id}&bizType=1&settleType=30`)
  await expect(button(page, '重新加载')).toBeVisible()
  // Without its customer the form offers no way to submit, only to load again.
  await expect(button(page, '确认提交')).toHaveCount(0)
  await page.unroute('**/call/tessel')
  await button(page, '重新加载').tap()
  await expect(shown(page).getByText('惠民超市')).toBeVisible()
  await expect(chosen(page)).toHaveCount(2)

  // The advance of 45 pays both orders, 10 + 20 = 30, and 15.00 of it remain. Nothing is left to
  // collect, so the amount ends up empty.
  await button(page, '抵扣订单').tap()
  await expect(page.getByText('抵扣未结订单 ¥30.00')).toBeVisible()
  await page.getByRole('button', { name: '立即抵扣' }).tap()
  await expect(shown(page).getByText('所选单据已全部结清')).toBeVisible()
  await expect(shown(page).getByText('预收款余额')).toHaveText(/15\.00/)
  await expect(button(page, '抵扣订单')).toHaveCount(0)
  await expect(shown(page).getByLabel('收款金额')).toHaveValue('')
})

test('a payment that waits for its approval is named after a dead line, too, or the form says that it is not known', async ({
  page,
  server,
}) => {
  const owner = await makeOwner(server)
  const supplier_id = await owner.call('supplierv2/index/saveSupplier', { data: { name: '丰收饮料厂' } })
  await buy(owner, supplier_id, [190])
  const data = {
    orders_no: 'FKD20270101000008',
    orders_date: Date.now(),
    settle_type: 40,
    biz_type: 2,
    biz_id: supplier_id,
    account_id: '10',
    actual_money: 19000,
  }
  // Deliberately not approved: the order stays open at 190.00 although a payment for the same sum
  // is waiting.
  await owner.call('finance/payment/createOrders', { data })
  await login(page, server, owner.username)
  // The handler looks at this pattern at each request, so assigning a new one cuts or restores
  // calls without another route.
  let dead = /listOrders|getSupplier/
  await page.route('**/call/tessel', (route) =>
    dead.test(route.request().postData()!) ? route.abort() : route.fallback(),
  )
  const paid = shown(page).getByText('1笔付款单待审核')
  const unknown = shown(page).getByText('预付款、退货和待审核单据没有加载成功')
  await openPage(page, `/pages_finance/payment/orders-create?bizId=${supplier_id}&bizType=2`)
  await expect(button(page, '重新加载')).toBeVisible()
  // Matches nothing but an empty body, so the page's calls get through again.
  dead = /^$/
  await button(page, '重新加载').tap()
  await expect(paid).toHaveText(/¥190\.00/)
  await expect(chosen(page)).toHaveCount(1)

  // This time the supplier and his order can be read and just the list of payments fails. The form
  // stays usable, but has to say that advances and waiting payments are unknown.
  dead = /finance\/payment\/listOrders/
  await openPage(page, `/pages_finance/payment/orders-create?bizId=${supplier_id}&bizType=2&settleType=40`)
  await expect(unknown).toBeVisible()
  await expect(chosen(page)).toHaveCount(1)
  dead = /^$/
  await button(page, '重新加载').tap()
  await expect(paid).toHaveText(/¥190\.00/)
  await expect(unknown).toHaveCount(0)
})

test('returns of two orders are set off against the older one; the other waits', async ({ page, server }) => {
  const owner = await makeOwner(server)
  const store_id = await owner.call('storev2/index/saveStore', { data: { name: '惠民超市' } })
  const ids = await sell(owner, store_id, [50, 40])
  for (const rel_orders_id of ids) {
    // Each return refers to its own order, yet it remains a separate item: the form lists two
    // orders and two returns.
    const data = form([{ goods: '', count: 1, price: 10 }], { store_id }, { rel_orders_id, reason_type: 1 })
    const ordersId = await owner.call('salesv2/refund/saveOrders', { data })
    await owner.call('salesv2/refund/approvedOrders', { ordersId })
  }
  await login(page, server, owner.username)
  await openPage(page, `/pages_finance/receipt/orders-create?bizId=${store_id}&bizType=1&settleType=30`)
  await button(page, '去核销').tap()
  await expect(chosen(page)).toHaveCount(4)
  // The returns bring 10 + 10 = 20, which all goes to the older order of 50. Nothing is left for
  // the one of 40, so it is marked as not settled this time.
  await expect(chosen(page).last()).toContainText('金额不足，本次不结算')
  await button(page, '确认提交').tap()
  const card = shown(page).locator('.settle-item')
  await card.getByRole('button', { name: '审核' }).tap()
  await confirm(page)
  await expect(card).toContainText('已审核')
  const read = (ordersId: string) => owner.call('salesv2/orders/getOrders', { ordersId })
  // The older order comes down from 50 to 30 yuan, and the other keeps its 40.
  expect((await Promise.all(ids.map(read))).map(({ unsettle_money }) => unsettle_money)).toEqual([3000, 4000])
})

test('rent is booked, the till is counted, and both show on the account', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await login(page, server, owner.username)
  await openPage(page, '/pages_finance/dailyacc/orders-list')
  await button(page, '新建单据').tap()
  await button(page, '确认提交').tap()
  await expect(page.getByText('请选择账目类型')).toBeVisible()
  await shown(page).getByText('选择所属科目').tap()
  await sheet(page, '房租水电').tap()
  await shown(page).getByText('选择业务方').tap()
  await sheet(page, '成 员').tap()
  await confirm(page)
  await shown(page).getByText('创建者').tap()
  await type(page, '付款金额', '350.5')
  // Two clicks must save one document: a second card would make the assertion on `cards` fail.
  await button(page, '确认提交').dblclick()
  const cards = shown(page).locator('.settle-item')
  await expect(cards).toContainText(/房租水电.*待审核.*收款方：员工.*350\.50/s)
  await cards.getByRole('button', { name: '审核' }).tap()
  await confirm(page)
  await expect(cards).toContainText('已审核')

  // Saved without approval, so the account still stands at −350.50 from the rent alone. The 45
  // yuan matter as soon as the till is counted.
  const lunch = { orders_date: Date.now(), settle_type: 50, subject_id: '206', actual_money: 4500, account_id: '10' }
  await owner.call('finance/dailyacc/createOrders', { data: lunch })
  await shown(page).getByRole('tab', { name: '调账' }).tap()
  await button(page, '新建单据').tap()
  await shown(page).getByText('选择调整账户').tap()
  await sheet(page, '确认').tap()
  await expect(shown(page).getByText('-350.50')).toBeVisible()
  await type(page, '实际余额', '1000')
  // The lunch has left the drawer, and will be taken off what is counted now.
  await expect(shown(page).getByText('审核后余额 955.00')).toBeVisible()
  await button(page, '确认提交').tap()
  // The adjustment is the distance between the books and the count: 1000 − (−350.50) = 1350.50.
  // The waiting lunch is not part of it.
  await expect(cards).toContainText(/微 信.*1350\.50/s)

  await openPage(page, '/pages_finance/account/account-list')
  await shown(page).getByText('微 信').tap()
  // Inflow 1350.50 less outflow 350.50 gives the counted 1000.00.
  await expect(shown(page).locator('.stats-card')).toContainText(/1000\.00.*流入 1350\.50.*流出 350\.50/s)
  await expect(shown(page).locator('.date-card-head')).toHaveCount(1)

  // Somebody else counts the till meanwhile: the dialog starts from his figure.
  const counted = { name: '微 信', old_balance: 100_000, balance: 90_000, remark: '' }
  // The page still shows 1000.00 while the server now has 90,000 hundredths. The dialog must read
  // the account again to offer 900.00.
  await owner.call('finance/account/modifyAccountBalance', { id: '10', data: counted })
  await shown(page).getByText('设置').tap()
  await sheet(page, '修改账户').tap()
  await expect(page.getByLabel('余 额')).toHaveValue('900.00')
})
