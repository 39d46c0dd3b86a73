/*
 * Turns an order as the backend delivers it into the record that templates read. formatOrders
 * copies the order, then lays over it the fields that detailOf works out for the kind of document,
 * chiefly amounts turned from cents into yuan. Trade documents go through goodsFields, which also
 * converts the goods lines and the extra fees.
 */
import { constant } from '@/common/constant'
import { formatDate } from '@/common/dates'
import { cent2yuan, mapMoneyFields } from '@/common/money'
import { isTradeKind } from '@/common/orders/kinds'
import { getTypeName } from '@/common/text'
import type { OrdersType } from '@/records/orders'
import type { OrdersViewData, PrintData } from '@/records/print'

const GOODS_MONEY = [
  'goods_discount_money',
  'orders_total_money',
  'orders_discount_money',
  'orders_extend_fee',
  'settle_money',
  'settle_chargeoff_money',
  'settle_discount_money',
  'settle_advance_money',
  'unsettle_money',
  'prev_unsettle_money',
  'total_unsettle_money',
]
const SUMS = ['goods_total_money', 'goods_original_money', ...GOODS_MONEY]
const SETTLED_MONEY = [
  'orders_total_money',
  'actual_money',
  'discount_money',
  'total_unsettle_money',
  'prev_unsettle_money',
]

const yuan = (orders: Record<string, any>, names: readonly string[]): Record<string, string> =>
  Object.fromEntries(names.map((name) => [name, cent2yuan(orders[name])]))

interface Fee {
  name?: string
  subject?: string
  value?: number
  fee?: number
}
/**
 * Both spellings are filled, so a template may read name or subject, value or fee. An entry with
 * subject "运费" and fee 500 gets that name twice and the converted 500 twice. A value of 0 gives
 * way to fee.
 */
function feeRow(entry: Fee) {
  const name = entry.name || entry.subject
  const value = cent2yuan(entry.value || entry.fee)
  return { ...entry, name, value, subject: name, fee: value }
}

function goodsFields(orders: Record<string, any>): Record<string, any> {
  const counts = { goods_total_count: orders.goods_total_count || orders.orders_goods_count }
  // Who may not see what was paid is told no sum: at 0.00 the goods would seem to be given away.
  if (orders.orders_total_money === undefined)
    return { ...counts, ...Object.fromEntries(SUMS.map((name) => [name, ''])) }
  // An order of nothing but gifts comes to 0, which is no missing total.
  const total = orders.goods_total_money ?? orders.orders_total_money
  // The original total falls back to the goods total where it is missing. Each goods line is
  // copied before its money is mapped, which keeps the lines of the view as they were.
  return {
    orders_goods: (orders.orders_goods ?? []).map((line: object) => mapMoneyFields({ ...line }, cent2yuan)),
    ...counts,
    goods_total_money: cent2yuan(total),
    goods_original_money: cent2yuan(orders.goods_original_money ?? orders.goods_total_money),
    ...yuan(orders, GOODS_MONEY),
    orders_extend_fees: (orders.orders_extend_fees ?? []).map(feeRow),
  }
}

/**
 * The result overrides the order's fields of the same name. A kind not handled here returns
 * nothing, so its amounts stay as they were sent.
 */
function detailOf(kind: string, orders: Record<string, any>): Record<string, any> {
  const settled = getTypeName(constant.SETTLE_TYPES, orders.settle_type)
  if (isTradeKind(kind)) return goodsFields(orders)
  if (kind === 'receipt' || kind === 'payment') return { ...yuan(orders, SETTLED_MONEY), settle_type_text: settled }
  if (kind !== 'dailyacc') return {}
  // Joins the way of settling and the subject with "/". Without a subject the text ends in the
  // slash.
  const settle_type_text = `${settled}/${orders.subject_name ?? ''}`
  return { ...yuan(orders, ['actual_money', 'discount_money']), settle_type_text }
}

export const ordersDataFormatter = {
  /** The record that every template and picture is filled from. What the backend sent stays as it was. */
  formatOrders(ordersType: OrdersType, view: OrdersViewData): PrintData {
    // The settings can arrive under two names; printSet and paintSet win over print_data and
    // theme_data. The other party is bizInfo, else the order's store, else its supplier. The empty
    // objects at the end let formatters read fields without checking first.
    const { orders, company, bizInfo, printSet, print_data, paintSet, theme_data } = view
    return {
      ordersType,
      ordersDetail: {
        ...orders,
        orders_date: formatDate(orders.orders_date),
        remark: orders.remark || orders.orders_remark,
        approved_uname: orders.approved_uname ?? '',
        ...detailOf(ordersType, orders),
      },
      company,
      bizInfo: bizInfo ?? orders.store ?? orders.supplier ?? {},
      themeSet: paintSet ?? theme_data ?? {},
      printSet: printSet ?? print_data ?? {},
    }
  },
}
