import { constant } from '@/common/constant'
import { formatDate } from '@/common/dates'
import { trades } from '@/common/orders/kinds'
import { REFUND_REASONS } from '@/common/orders/reasons'
import { getTypeName } from '@/common/text'
import type { Orders } from '@/records/orders'
import type { OrdersDetailTable } from './detail'

/** What a tap on a row opens. */
export type RowTarget = 'stock' | 'refunds' | 'settlements' | 'statistics' | 'source'

export interface DetailRow<Target extends string = RowTarget> {
  label: string
  text?: string | number
  /** An amount, and the words before it. */
  cents?: number
  words?: string
  /** Further amounts under it. */
  notes?: { name: string; cents: number }[]
  isTotal?: boolean
  opens?: Target
  /** What a tap does, where it opens nothing. */
  icon?: string
}
export interface DetailGroup {
  title?: string
  rows: DetailRow[]
  note?: string
}

/** Who looks at the document, and what he wants to see. */
export interface DetailView {
  /** A customer with the link: nothing leads further. */
  shared?: boolean
  isAdmin?: boolean
  /** May see the settlement statistics of the party. */
  opensStatistics?: boolean
  showUnSettleAccumulate?: boolean
  showCostProfit?: boolean
}

/** Leaves out the rows whose condition does not hold. */
const some = (...rows: (DetailRow | false | 0 | '' | undefined)[]): DetailRow[] => rows.filter((row) => !!row)

export function headRows(table: OrdersDetailTable, orders: Orders): DetailRow[] {
  const party = orders[trades[table.kind].party]
  return some(
    { label: table.number, text: orders.orders_no },
    // Of its steps a voided document shows the first, like one that was just entered.
    Number(orders.state) < 0 && { label: '单据状态', text: '已废弃' },
    { label: table.date, text: formatDate(orders.orders_date) },
    table.party && { label: table.party, text: party?.name },
    { label: '制 单 人', text: orders.create_uname },
  )
}

/** The backend leaves out what a reader may not know of a purchase: its money, or what its goods cost. */
const tellsMoney = ({ orders_total_money }: Orders): boolean => orders_total_money !== undefined
export const tellsPrices = (orders: Orders): boolean =>
  tellsMoney(orders) && (orders.orders_goods ?? []).every(({ goods_price }) => goods_price !== undefined)

/** What the goods come to, and the document with them. */
export function sumRows({ kind, sum, total }: OrdersDetailTable, orders: Orders): DetailRow[] {
  const isSales = kind === 'sales'
  const {
    goods_total_count = 0,
    goods_total_money = 0,
    goods_original_money = 0,
    goods_discount_money = 0,
    orders_extend_fee = 0,
    orders_extend_fees: fees = [],
    orders_discount_money = 0,
    orders_total_money,
  } = orders
  const whole = { label: total, words: isSales ? '合计' : '', cents: orders_total_money, isTotal: true }
  if (!tellsPrices(orders)) return some({ label: '总数量', text: goods_total_count }, tellsMoney(orders) && whole)
  const count = kind === 'sales-refund' ? '' : `总数量 ${goods_total_count}　合计`
  return some(
    {
      label: sum,
      words: count,
      cents: kind === 'purchase' ? goods_total_money : goods_total_money || orders_total_money,
      notes:
        isSales && goods_discount_money > 0
          ? [
              { name: '原价', cents: goods_original_money },
              { name: '折扣优惠', cents: goods_discount_money },
            ]
          : [],
    },
    isSales &&
      (orders_extend_fee > 0 || fees.length > 0) && {
        label: '其他费用',
        words: '费用合计',
        cents: orders_extend_fee,
        notes: fees.map(({ name, value }) => ({ name: `${name}:`, cents: value })),
      },
    trades[kind].isRefund &&
      Math.abs(orders_discount_money) >= 1 && {
        label: '原单优惠',
        words: '按比例扣除优惠、抹零',
        // The share has tenths of a cent; the document is rounded.
        cents: goods_total_money - (orders_total_money ?? 0),
      },
    !trades[kind].isRefund &&
      orders_discount_money > 0 && {
        label: '优惠金额',
        words: isSales ? '整单优惠' : '优惠',
        cents: orders_discount_money,
      },
    whole,
  )
}

export function remarkRows({ kind, source }: OrdersDetailTable, orders: Orders): DetailRow[] {
  const { reason_type, reason_content, remark, orders_remark, orders_identifys: codes = [] } = orders
  const { isRefund } = trades[kind]
  return some(
    isRefund && { label: '退货原因', text: getTypeName(REFUND_REASONS, reason_type) },
    isRefund && reason_content && { label: '退货说明', text: reason_content },
    { label: '备注信息', text: remark || (isRefund ? '' : orders_remark) },
    codes.length > 0 && { label: '商品条码', text: codes.map(({ content }) => content).join('\n') },
    orders.rel_orders_id && {
      label: '退货原单',
      text: orders.rel_orders?.orders_no || source?.choose,
      opens: 'source',
    },
  )
}

function stockGroup({ kind, stock }: OrdersDetailTable, orders: Orders, count: number, view: DetailView): DetailGroup {
  const { goods } = trades[kind]
  const rows = some(
    { label: `${goods}状态`, text: `${orders.stock_state === 9 ? '已' : '部份'}${goods}` },
    { label: `${goods}单数`, text: `${count}笔` },
    !view.shared && { label: `${goods}记录`, text: `查看${goods}单`, opens: 'stock' },
  )
  return { title: stock.title, rows }
}

/** What only the company reads, and what has become of the goods. */
export function firstGroups(table: OrdersDetailTable, orders: Orders, view: DetailView): DetailGroup[] {
  const { create_remark, stock_orders_ids: { length = 0 } = [] } = orders
  return [
    ...(create_remark && !view.shared ? [{ rows: [{ label: '附加信息', text: create_remark }] }] : []),
    ...(length ? [stockGroup(table, orders, length, view)] : []),
  ]
}

function refundGroup({ refund_orders_ids = [], refund_total_money = 0 }: Orders, view: DetailView): DetailGroup {
  const rows = some(
    refund_total_money > 0 && { label: '退货金额', words: '合计', cents: refund_total_money },
    { label: '退货单数', text: `${refund_orders_ids.length}笔` },
    !view.shared && { label: '退货记录', text: '查看退货单', opens: 'refunds' },
  )
  return { title: '销售退货', rows }
}

function settledGroup({ kind, settled }: OrdersDetailTable, orders: Orders, view: DetailView): DetailGroup {
  const { settle_money = 0, settle_discount_money = 0, settle_chargeoff_money = 0, settle_state } = orders
  // Of a sale that ended below 0 the customer got money back.
  const isShown = (cents: number) => (kind === 'sales' ? cents !== 0 : cents > 0)
  const notes = isShown(settle_discount_money) ? [{ name: '结算优惠', cents: settle_discount_money }] : []
  const rows = some(
    (isShown(settle_money) || notes.length > 0) && { label: settled.paid, words: '合计', cents: settle_money, notes },
    isShown(settle_chargeoff_money) && { label: '核销金额', words: '合计', cents: settle_chargeoff_money },
    { label: '结算状态', text: getTypeName(constant.SETTLE_STATES, settle_state) },
    !view.shared && orders.settle_orders_ids?.length && { label: '结算记录', text: '查看结算单', opens: 'settlements' },
  )
  return { title: settled.title, rows }
}

function arrearsGroup({ kind }: OrdersDetailTable, orders: Orders, view: DetailView): DetailGroup {
  const { prev_unsettle_money = 0, total_unsettle_money = 0, total_unsettle_count = 0 } = orders
  const more = view.opensStatistics && { label: '查看详情', text: '查看结算统计', opens: 'statistics' as const }
  if (kind === 'purchase') {
    const rows = some(
      { label: '欠款金额', words: '合计', cents: total_unsettle_money },
      { label: '欠款笔数', text: total_unsettle_count },
      more,
    )
    return { title: '累计欠款', rows }
  }
  const rows = some(
    { label: '前期欠款', cents: prev_unsettle_money },
    { label: '累计欠款', words: '截止到本单', cents: total_unsettle_money },
    { label: '待结单数', text: `${total_unsettle_count}条` },
    more,
  )
  return { title: '欠款统计', rows }
}

const costGroup = ({ orders_cost_money, orders_profit_money, orders_profit_rate }: Orders): DetailGroup => ({
  title: '成本利润',
  rows: [
    { label: '销售成本', cents: orders_cost_money },
    { label: '销售毛利', cents: orders_profit_money },
    { label: '毛利率', text: `${orders_profit_rate ?? 0}%` },
  ],
  note: '成本利润仅管理员可以查看，其他成员不可见',
})

/** What has come of the document since: returns, money, and what the party owes. */
export function laterGroups(table: OrdersDetailTable, orders: Orders, view: DetailView): DetailGroup[] {
  const isSales = table.kind === 'sales'
  const hasProfit = isSales && view.isAdmin && view.showCostProfit && !!orders.orders_cost_money
  return [
    ...(isSales && orders.refund_orders_ids?.length ? [refundGroup(orders, view)] : []),
    ...((orders.settle_state ?? 0) > 0 ? [settledGroup(table, orders, view)] : []),
    ...(view.showUnSettleAccumulate && tellsPrices(orders) ? [arrearsGroup(table, orders, view)] : []),
    ...(hasProfit ? [costGroup(orders)] : []),
  ]
}
