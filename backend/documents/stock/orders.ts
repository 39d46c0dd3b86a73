import { z } from 'zod'
import { mayDo } from '../../accounts/members.ts'
import { newId } from '../../database/index.ts'
import { dayOf, piecesIn, times, toTenths, toThousandths } from '../../exact.ts'
import { amount, count, counted, date, id, list, givenId, object, shownGoods, text, time } from '../../input.ts'
import { checkBoxes, checkTraces, countLines, type CountedLine } from '../../ledgers/lines.ts'
import { isSame } from '../../ledgers/parts.ts'
import type { Picks } from '../../ledgers/picks.ts'
import { book, unbook, type Mover, type StockLine } from '../../ledgers/stock.ts'
import { refuse } from '../../refuse.ts'
import { constant, isTradeKind, trades, type TradeKind } from '../../shared.ts'
import { storedLines } from '../trade/lines.ts'
import { seesMoney } from '../trade/sight.ts'
import { reopen } from '../trade/steps.ts'
import { findTrade } from '../trade/trade.ts'
import { withoutGifts } from './delivery.ts'
import { digestOf, savedBefore } from './savedBefore.ts'

const optional = z.preprocess((value) => (value === '' || value === null ? undefined : value), count.optional())
/** A day comes as a time or as text; it is kept as a number like 20270131, 0 for none. */
const day = z
  .preprocess((value) => value || 0, z.union([time, text(30)]))
  .transform((value, context) => {
    if (!value) return 0
    const text = String(value).replaceAll('/', '-')
    const moment = typeof value === 'number' ? value : Date.parse(text)
    const day = Number.isNaN(moment) ? 0 : dayOf(moment)
    // The 30th of February would pass for the 2nd of March.
    const [, wanted = day % 100] = /^\d+-\d+-(\d+)$/.exec(text) ?? []
    if (day && day % 100 === Number(wanted)) return day
    context.addIssue({ code: 'custom', message: '批次的生产日期或到期日期有误' })
    return z.NEVER
  })

/** A goods line as all documents about stock send it. */
export const stockLine = {
  goods_id: id,
  goods_sku_id: id,
  ...shownGoods,
  goods_name: text(200),
  goods_spec: text(200),
  goods_unit: text(20),
  unit_scale: count.positive().optional().catch(undefined),
  goods_cnt: counted,
  goods_price: z.preprocess((value) => value || 0, amount),
  remark: text(500),
}
const line = object({
  ...stockLine,
  // Left blank it is not 0: somebody who sees no purchase prices has picked the goods.
  goods_price: z.preprocess((value) => (value === '' || value === null ? undefined : value), amount.optional()),
  total_money: z.preprocess((value) => value || 0, amount),
  /** Which line of the document it was read from, and what that said it costs. */
  line_id: id,
  orders_price: amount.optional().catch(undefined),
  trace_type: z.coerce.number().optional(),
  snlist: list(object({ sn: text(100), remark: text(200) }), 5000).optional(),
  bnlist: list(
    object({
      ...{ bn: text(100), bn_id: id, prod_date: day, expire_date: day, period_num: optional },
      ...{ quantity: count, unit: text(20) },
    }),
    500,
  ).optional(),
})

export const stockForm = object({
  data: object({
    new_id: givenId,
    orders_date: date,
    stk_type: z.coerce.number().int(),
    warehouse_id: id,
    biz_type: text(10),
    biz_id: id,
    biz_name: text(100),
    rel_orders_type: text(30),
    rel_orders_id: id,
    remark: text(1000),
    orders_goods: list(line, 1000),
  }),
})
type Form = z.infer<typeof stockForm>['data']

/** Batches give whole units of their line, or single pieces where they hold no whole ones. */
const picksOf = ({ snlist, bnlist }: Form['orders_goods'][number], { scale, piece }: CountedLine): Picks => ({
  ...(snlist && { serials: snlist }),
  ...(bnlist && {
    batches: bnlist.map(({ bn, bn_id, prod_date, expire_date, period_num, quantity, unit }) => ({
      id: bn_id,
      no: bn,
      prodDay: prod_date,
      expireDay: expire_date,
      period: period_num ?? 0,
      base: piecesIn(unit && unit === piece ? 1000 : scale, toThousandths(quantity)),
    })),
  }),
})

/** Goods that leave take their batch as it is: its dates may be older than this check. */
function checkDates({ name }: CountedLine, { batches = [] }: Picks): void {
  const wrong = batches.find(({ prodDay, expireDay }) => prodDay && expireDay && expireDay < prodDay)
  if (wrong) refuse(`“${name}”批次${wrong.no}的到期日期早于生产日期`)
}

/** Types whose goods never come in at the price that stands on the line: that is what customers pay. */
const SOLD = [-1, 3]

/** The total of a line where its price is that, rounded to one unit: 24 pieces at 1.667 that came as a box for 40.00. */
function exactWorth(total: number, price: number, { count }: CountedLine): number | undefined {
  const difference = Math.abs(total - times(price, count))
  return total && difference && difference <= Math.abs(count) / 2000 ? Math.abs(total) : undefined
}

/** Whoever types what the invoice says would else pay the old price, or take the goods in again. */
function tellPrices(mover: Mover, ordered: readonly StockLine[], gifts: readonly StockLine[], id: string): void {
  const { db, company } = mover
  const agreed = db.all<{ place: number }>(
    'select place from moved_part where company = :company and orders = :id and agreed = 1',
    { company, id },
  )
  const places = new Set(agreed.map(({ place }) => place))
  const namesOf = (lines: readonly StockLine[]) => [...new Set(lines.map(({ name }) => `“${name}”`))].join('、')
  const isIn = (names: string, { name }: StockLine) => names.includes(`“${name}”`)
  const priced = namesOf(ordered.filter(({ price }) => price !== 0))
  const alone = namesOf(gifts.filter((gift) => !isIn(priced, gift)))
  const unlike = namesOf(
    ordered.filter((line, place) => places.has(place) && (line.price || !isIn(priced + alone, line))),
  )
  if (unlike) mover.tell?.(`${unlike}的入库价与进货单不同，应付款仍按进货单计算`)
  if (alone) mover.tell?.(`${alone}按赠品入库，不计入进货单的数量`)
}

/** Books what a stock-in or stock-out form sends. */
export function bookForm(mover: Mover, form: Form, direction: 1 | -1): string {
  const saved = savedBefore(mover, 'stock_order', form)
  if (saved) return saved
  const { db, company } = mover
  const { stk_type: type, rel_orders_type: kind, rel_orders_id: source, biz_id, biz_name, biz_type, remark } = form
  const isKnown = constant.STOCK_TYPES.some(({ value }) => value === type)
  if (!isKnown || Math.sign(type) !== direction) refuse(`请选择${direction > 0 ? '入库' : '出库'}类型`)
  if (source && !isTradeKind(kind)) refuse('没有找到原单据')
  const trade = source && isTradeKind(kind) ? findTrade(db, company, kind, source) : undefined
  // A storekeeper may send what was sold, and yet take nothing out of his own accord.
  const isItsMove = trade && type === trades[trade.kind].stockType
  if (!mayDo(mover.member, isItsMove ? trades[trade.kind].move : direction > 0 ? 'stock-into' : 'stock-out')) {
    refuse('无操作权限', 'no-permission')
  }
  const known = trade ? storedLines(db, company, trade.id) : []
  const counted = countLines(db, company, form.orders_goods, known)
  checkTraces(form.orders_goods, counted)
  if (!trade) checkBoxes(form.orders_goods, counted, '请核对数量后重新提交')
  // A document may hold returns among its goods; without one, a count below 0 is the other way round.
  const turned = !trade && counted.some(({ base }) => base < 0)
  if (turned && !mayDo(mover.member, direction > 0 ? 'stock-out' : 'stock-into')) {
    refuse(`没有${direction > 0 ? '出库' : '入库'}权限，数量必须大于零`, 'no-permission')
  }
  const isSecret = !!trade && !seesMoney(mover.member, trade.kind)
  const lines = counted.map((one, at): StockLine => {
    const sent = form.orders_goods[at]!
    const price = toTenths(sent.goods_price)
    // What nobody has changed costs what the document says by now.
    const isOpened = trade?.kind === 'purchase' && sent.goods_price === sent.orders_price
    // Who may not see what goods are bought for leaves that open. As 0 it would make those that lie there cheaper, too.
    const isOpen = sent.goods_price === undefined && (trade?.kind === 'purchase' || !mayDo(mover.member, 'bid-price'))
    const isPriced = !SOLD.includes(type) && !isOpen && !isOpened && !(isSecret && price)
    if (price < 0 && (!trade || isPriced)) refuse(`“${one.name}”的成本价不能小于零`)
    const picks = picksOf(sent, one)
    if (one.base * direction > 0) checkDates(one, picks)
    const { goods_img, goods_no, goods_spec, remark } = sent
    return {
      ...{ ...one, ...picks, show: { goods_img, goods_no, goods_spec, remark } },
      // Another article may have been typed over the one that stood there.
      line: known.some((line) => line.id === sent.line_id && isSame(line, one)) ? sent.line_id : '',
      ...(trade?.kind === 'purchase' && sent.goods_price !== undefined && { isFree: !price }),
      ...(isPriced && { price, worth: exactWorth(toTenths(sent.total_money), price, one) }),
    }
  })
  const order = {
    type,
    warehouse: form.warehouse_id,
    date: form.orders_date,
    data: { biz_type, biz_id, biz_name, remark, digest: digestOf(form) },
    find: [biz_name, remark].join('\n'),
  }
  if (!trade) return book(mover, { ...order, id: form.new_id, lines })
  const from = { kind: trade.kind, id: trade.id, no: trade.no }
  if (trade.kind !== 'purchase') return book(mover, { ...order, id: form.new_id, lines, source: from })
  const { ordered, gifts } = withoutGifts(lines, known)
  const id = form.new_id || newId()
  if (ordered.length || !gifts.length) {
    book(mover, { ...order, id, lines: ordered, source: from })
  }
  if (gifts.length) {
    const [own, given_with] = ordered.length ? ['', id] : [id, trade.id]
    book(mover, { ...order, id: own, lines: gifts, data: { ...order.data, given_with } })
  }
  tellPrices(mover, ordered, gifts, id)
  return id
}

/** What the order has moved goes back, and its document is open again. */
export function deleteStockOrder(mover: Mover, id: string): void {
  const { db, company } = mover
  const document = db.one<{ id: string; kind: TradeKind }>(
    `select trade.id, trade.kind from stock_order booked
     join trade on trade.company = booked.company and trade.id = booked.source
     where booked.company = :company and booked.id = :id`,
    { company, id },
  )
  if (document) reopen(mover, findTrade(db, company, document.kind, document.id))
  unbook(mover, id)
}
