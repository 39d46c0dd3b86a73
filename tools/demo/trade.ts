/*
 * Plays through 120 days of trade by moving a pretended clock forward and entering documents
 * through the ordinary calls. An opening purchase fills the shelves; after that each day brings
 * sales, and on fixed days of the week or month goods are bought again and bills are settled. The
 * functions inside fillTrade share the clock and a tally of stock, which keeps sales within what
 * was bought. How old a document is decides how far it gets, so that the latest ones are left at
 * different stages.
 */
import type { Database } from '../../backend/database/index.ts'
import type { Caller } from '../../backend/caller.ts'
import { dice } from '../../build/dice.ts'
import type { Goods } from '../../src/records/goods.ts'
import type { Staff } from './staff.ts'

const DAY = 86_400_000
const DAYS = 120
/** How many articles the shop keeps on its shelves. */
const KEPT = 140

/**
 * Holds the article object itself and not its id, because the stock tally is keyed by that very
 * object.
 */
interface Line {
  goods: Goods
  count: number
  /** In cents for one base unit. */
  price: number
}
const linesOf = (lines: readonly Line[]) =>
  lines.map(({ goods, count, price }) => {
    // The line is in the article's own unit, so the matching variant is the one with that unit;
    // without one, its id and name stay empty. Line totals are rounded to a tenth of a cent: 7 at
    // 33.33 come to 233.3.
    const sku = goods.sku_datas.find(({ unit }) => unit === goods.unit)
    return {
      goods_id: goods._id,
      goods_sku_id: sku?.sku_id ?? '',
      goods_name: goods.name,
      goods_no: goods.code,
      goods_img: goods.img,
      goods_spec: sku?.name ?? '',
      goods_unit: goods.unit,
      goods_cnt: count,
      goods_price: price,
      total_money: Math.round(count * price * 10) / 10,
      remark: '',
    }
  })
/**
 * Rounds again after adding, since sums of tenths drift in floating point: 0.1 + 0.2 would
 * otherwise not be 0.3.
 */
const sumOf = (lines: readonly { total_money: number }[]) =>
  Math.round(lines.reduce((all, { total_money }) => all + total_money, 0) * 10) / 10

type Party = Record<'_id' | 'name' | 'contact' | 'telephone' | 'address', string>
/** What a document keeps of whom it was made out to. */
const kept = ({ name, contact, telephone, address }: Party) => ({ name, contact, telephone, address })

/** The number that the phone gives a receipt: made of date and second. */
export const secondOf = (time: number) => new Date(time + 8 * 3_600_000).toISOString().replace(/\D/g, '').slice(0, 14)

/**
 * Four months of buying and selling, with money that has come in, and a few documents that still wait. Each is entered by
 * whose work it is; the owner approves.
 */
export async function fillTrade(db: Database, owner: Caller, staff: Staff): Promise<void> {
  const { below, pick } = dice(11)
  const { data: stores } = await owner.call<{ data: Party[] }>('storev2/index/listStore', { pageSize: 100 })
  // The same list, asked for as the salesman. The customers in his answer are served by him, the
  // others by the owner.
  const { data: won } = await staff.sales.call<{ data: Party[] }>('storev2/index/listStore', { pageSize: 100 })
  const sellers = new Map(won.map(({ _id }) => [_id, staff.sales]))
  const { data: suppliers } = await owner.call<{ data: Party[] }>('supplierv2/index/listSupplier')
  const [{ _id: warehouse }] = await owner.call<[{ _id: string }]>('stockv2/warehouse/list')
  const goods: Goods[] = []
  // Pages are read until enough articles are found or a page comes back empty. The test for the
  // end looks at the page before filtering, as a page with nothing but traced articles is not the
  // last one. What goes beyond KEPT is cut off afterwards.
  for (let pageNo = 1; goods.length < KEPT; pageNo++) {
    const query = { pageNo, pageSize: 100, showSkus: true }
    const { data } = await owner.call<{ data: Goods[] }>('goodsv2/index/listGoods', query)
    if (!data.length) break
    goods.push(...data.filter(({ trace_type }) => !trace_type))
  }
  goods.length = Math.min(goods.length, KEPT)
  // Pieces bought and not yet sold, by this function's own reckoning. It starts at zero and must
  // be changed with every document that moves stock.
  const stock = new Map(goods.map((one) => [one, 0]))

  // The true clock is kept for two uses: it must be put back at the end, and the loop and the
  // settling still compare with the real present.
  const real = Date.now
  const start = real() - DAYS * DAY
  // Read by the replaced Date.now and by the documents' own dates, so both agree. It stays at the
  // start during the opening purchase.
  let clock = start
  // What happened then carries the time of then.
  Date.now = () => clock
  // Nothing here is worth a wait for the disk.
  db.script('pragma synchronous = off')

  // Enters a document as the given person and answers its id. The party and any further fields are
  // spread last, so they win over the common ones.
  const save = (maker: Caller, actions: string, party: object, lines: readonly Line[], more: object = {}) => {
    const orders_goods = linesOf(lines)
    const data = { orders_date: clock, orders_goods, orders_total_money: sumOf(orders_goods), ...party, ...more }
    return maker.call<string>(`${actions}/saveOrders`, { data })
  }
  // A document is approved first and then booked against the first listed warehouse, both by the
  // owner.
  async function move(actions: string, ordersId: string): Promise<void> {
    await owner.call(`${actions}/approvedOrders`, { ordersId })
    await owner.call(`${actions}/applyStockOrders`, { ordersId, warehouseId: warehouse })
  }
  async function buy(wanted: readonly Goods[]): Promise<void> {
    for (const [place, supplier] of suppliers.entries()) {
      // Deals the articles out in turn: with 5 suppliers the first gets those at 0, 5, 10 and so
      // on. A short list leaves some suppliers with nothing, and they are passed over.
      const own = wanted.filter((_, index) => index % suppliers.length === place)
      if (!own.length) continue
      const lines = own.map((one) => ({ goods: one, count: 40 + below(60), price: Number(one.bid_price) }))
      const party = { supplier_id: supplier._id, supplier: kept(supplier) }
      const id = await save(staff.purchase, 'purchasev2/orders', party, lines)
      await move('purchasev2/orders', id)
      // Added once the goods are booked in, so the return below takes away from a tally that
      // already holds them.
      for (const { goods: one, count } of lines) stock.set(one, stock.get(one)! + count)
      if (below(8)) continue
      // Torn bags and crushed boxes go back.
      const [line] = lines
      // A copy of the first line with a new count; the purchase line itself stays as it was.
      const back = { ...line!, count: 1 + below(4) }
      const reason = { rel_orders_id: id, reason_type: 10 }
      await move('purchasev2/refund', await save(staff.purchase, 'purchasev2/refund', party, [back], reason))
      stock.set(back.goods, stock.get(back.goods)! - back.count)
    }
  }
  async function sell(day: number): Promise<void> {
    // The set drops articles picked twice. Two lines of one article would each be checked against
    // the same tally and could together sell more than there is.
    const chosen = new Set(Array.from({ length: 2 + below(7) }, () => pick(goods)))
    const lines = [...chosen].flatMap((one): Line[] => {
      // With 3 left and 9 wanted, 3 are sold; with none left the article gets no line.
      const count = Math.min(2 + below(14), stock.get(one)!)
      return count > 0 ? [{ goods: one, count, price: Number(one.price) }] : []
    })
    if (!lines.length) return
    const store = pick(stores)
    const party = { store_id: store._id, store: kept(store) }
    // Runs from 120 on the first day to 1 on the last.
    const age = DAYS - day
    // The newest ones still go through the hands of the shop.
    const moved = age > 2 || below(3) > 0
    const seller = sellers.get(store._id) ?? owner
    const id = await save(seller, 'salesv2/orders', party, lines)
    // Left either approved or just entered. No goods have moved, so the tally is not touched.
    if (!moved) return below(2) ? void (await owner.call('salesv2/orders/approvedOrders', { ordersId: id })) : undefined
    await move('salesv2/orders', id)
    for (const { goods: one, count } of lines) stock.set(one, stock.get(one)! - count)
    // An order one day old stops after the stock is booked, one of 2 to 4 days is delivered too,
    // and older ones are completed.
    if (age > 1) await owner.call('salesv2/orders/deliverOrders', { ordersId: id })
    if (age > 4) await owner.call('salesv2/orders/completeOrders', { ordersId: id })
    // Goes on to a return only when the draw is zero; one piece of the first line then comes back
    // and is added to the tally again.
    if (below(20)) return
    const [line] = lines
    const back = { ...line!, count: 1 }
    const returned = await save(seller, 'salesv2/refund', party, [back], { rel_orders_id: id })
    await move('salesv2/refund', returned)
    stock.set(back.goods, stock.get(back.goods)! + 1)
    if (age > 4) await owner.call('salesv2/refund/completeOrders', { ordersId: returned })
  }
  /** Most customers pay by the week, most suppliers are paid by the month. */
  async function settle(kind: 'sales' | 'purchase', parties: readonly { _id: string }[]): Promise<void> {
    const isSales = kind === 'sales'
    for (const { _id } of parties) {
      if (!below(3)) continue
      const query = { bizId: _id, settleState: 'unsettle', viewMode: 'settle', dateSort: 'asc', pageSize: 20 }
      const { data } = await owner.call<{ data: { _id: string; unsettle_money: number }[] }>(
        `${kind}v2/orders/listOrders`,
        query,
      )
      // The list is asked for by rising date, so the cut from the front pays the oldest first. The
      // fallback to 1 keeps the draw from being given zero when nothing is open.
      const open = data.filter(({ unsettle_money }) => unsettle_money > 0).slice(0, 1 + below(data.length || 1))
      if (!open.length) continue
      // The sum covers the chosen orders in full. The number is the prefix and the pretended time,
      // eight hours ahead of UTC: 04:00:05 UTC on 2025-03-18 makes 20250318120005.
      const form = {
        orders_no: `${isSales ? 'SKD' : 'FKD'}${secondOf(clock)}`,
        orders_date: clock,
        settle_type: isSales ? 10 : 20,
        biz_type: isSales ? 1 : 2,
        biz_id: _id,
        account_id: pick(['10', '11', '12', '13']),
        orders_list: open.map((order) => ({ orders_id: order._id })),
        actual_money: Math.round(open.reduce((all, { unsettle_money }) => all + unsettle_money, 0) * 10) / 10,
      }
      const action = `finance/${isSales ? 'receipt' : 'payment'}`
      const ordersId = await staff.finance.call<string>(`${action}/createOrders`, { data: form })
      // Money entered within the last two days is left waiting for approval.
      if (clock < real() - 2 * DAY) await owner.call(`${action}/approvedOrders`, { ordersId })
    }
  }

  try {
    // Must come before the first day: with an empty tally no sale would have a line.
    await buy(goods)
    for (let day = 0; day < DAYS; day++) {
      for (let order = 2 + below(5); order > 0; order--) {
        // Each order gets an hour of its own, and none is dated later than the real present.
        clock = Math.min(start + day * DAY + (9 + below(9)) * 3_600_000, real())
        await sell(day)
      }
      // Restocks on days 5, 12, 19 and so on, what has fallen below 15. Customers settle the day
      // after, suppliers on days 29, 59, 89 and 119.
      if (day % 7 === 5) await buy(goods.filter((one) => stock.get(one)! < 15))
      if (day % 7 === 6) await settle('sales', stores)
      if (day % 30 === 29) await settle('purchase', suppliers)
    }
  } finally {
    // Put back even when a call fails, or the whole process would go on with a clock that stands
    // still.
    Date.now = real
  }
}
