import { Decimal } from 'decimal.js'
import { allocate, openMoney } from '@/common/orders/settle'
import type { Orders, TradeKind } from '@/records/orders'
import type { SettleOrdersItem } from '@/records/settle'

/** Whether the box is part of a receipt, a payment or a charge-off. */
export type SettleMethod = 'receipt' | 'payment' | 'chargeoff'

/** Whose money flows back: a sale below 0 is paid out, a purchase below 0 is received. */
const TURNED: Record<SettleMethod, TradeKind | ''> = { receipt: 'purchase', payment: 'sales', chargeoff: '' }

/** A document as a row of the box. */
export function toRow(
  orders: Orders & { orders_type?: TradeKind; total_goods_count?: number },
  kind: TradeKind,
  method: SettleMethod,
): SettleOrdersItem {
  const orders_type = orders.orders_type || kind
  const unsettle_money = openMoney(orders)
  return {
    orders_id: orders._id,
    orders_no: orders.orders_no,
    orders_date: orders.orders_date,
    orders_type,
    orders_goods_cnt: orders.goods_total_count || orders.total_goods_count,
    orders_total_money: orders.orders_total_money,
    settled_state: orders.settle_state ?? 0,
    settled_money: orders.settle_money || 0,
    settled_discount_money: orders.settle_discount_money || 0,
    settled_chargeoff_money: orders.settle_chargeoff_money || 0,
    unsettle_money,
    ...(unsettle_money < 0 && orders_type === TURNED[method] && { unsettle_return_money: -unsettle_money }),
  }
}

/** What a row asks for, in the direction of the money. */
export const openAmount = (row: SettleOrdersItem): number => row.unsettle_return_money || row.unsettle_money

export const totalOf = (rows: readonly SettleOrdersItem[]): number =>
  rows.reduce((all, row) => all.plus(openAmount(row)), new Decimal(0)).toNumber()

/** Adds the documents that are not there yet. Those below 0 come first: they make the money go further. */
export function addRows(rows: readonly SettleOrdersItem[], added: readonly SettleOrdersItem[]): SettleOrdersItem[] {
  const known = new Set(rows.map(({ orders_id }) => orders_id))
  const all = [...rows, ...added.filter(({ orders_id }) => !known.has(orders_id))]
  const isBack = ({ unsettle_money }: SettleOrdersItem) => unsettle_money < 0
  return [...all.filter(isBack), ...all.filter((row) => !isBack(row))]
}

/** Marks how far money and discount go, in cents; `missed` are the ids of the documents that neither reaches. */
export function spread(
  rows: readonly SettleOrdersItem[],
  money: number,
  discount = 0,
): { rows: SettleOrdersItem[]; missed: string[] } {
  const bare = rows.map(
    ({ prepend_settle_money: _, prepend_discount_money: __, prepend_unsettle_money: ___, ...row }) => row,
  )
  if (money <= 0) return { rows: bare, missed: [] }
  const { shares } = allocate(rows.map(openAmount), money, discount)
  const missed: string[] = []
  const marked = bare.map((row, place) => {
    const share = shares[place]!
    if (openAmount(row) > 0 && !share.money && !share.discount) {
      missed.push(row.orders_id)
      return row
    }
    return {
      ...row,
      prepend_settle_money: share.money,
      ...(share.discount > 0 && { prepend_discount_money: share.discount }),
      ...(share.left > 0 && { prepend_unsettle_money: share.left }),
    }
  })
  return { rows: marked, missed }
}

/** The rows as they stand `now`. What has been settled or voided meanwhile leaves. */
export const renewed = (rows: readonly SettleOrdersItem[], now: readonly SettleOrdersItem[]): SettleOrdersItem[] =>
  rows.flatMap((row) =>
    now.filter(({ orders_id, settled_state }) => orders_id === row.orders_id && settled_state !== 9),
  )

/** Why the rows cannot be settled as they stand, "" when they can. */
export function rowsFault(rows: readonly SettleOrdersItem[], title: string): string {
  if (!rows.length) return `【${title}】数据为空`
  return rows.some(({ settled_state }) => settled_state === 9) ? '存在错误订单，请移除后再提交' : ''
}
