/*
 * Describes the drill-down pages of the sales report: for each kind of target its tabs, what their
 * rows are grouped by and where a tapped row leads. A row opens either one page or a choice of
 * order lists, which ordersBehind works out from the row's sums. Rows of a date tab first have
 * their dates cut to the chosen period. figuresOf stands beside this and turns a target's summary
 * row into labelled texts.
 */
import type { SalesDetailQuery } from '@/api/reports'
import type { DateRange } from '@/common/dates'
import { cent2yuan, knownRate, knownYuan } from '@/common/money'
import type { OrdersQuery } from '@/api/orders'
import { COUNTED_STATES, trades } from '@/common/orders/kinds'
import { routes } from '@/common/routes'
import { getParams } from '@/common/text'
import type { SalesStatsDetailRow, SalesStatsRow } from '@/records/reports'
import dayjs from 'dayjs'
import { countText } from './rows'

export type TargetKind = 'store' | 'member' | 'goods'

/** What a page of a drill-down is about, as the pages behind it want to know it. */
export interface Target {
  /**
   * Belongs to the customer, member or goods the page is about, not to a row on it.
   */
  id: string
  period: DateRange
  statsDateType: string
}

/** A page behind a row. */
export interface Way {
  text: string
  /** What it comes to. */
  subText?: string
  /**
   * A full address with its query, ready to be opened.
   */
  page: string
}

interface TargetTab {
  name: string
  groupBy: SalesDetailQuery['groupBy']
  /** Rows count goods, else orders. */
  inGoods: boolean
  title(row: SalesStatsDetailRow): string
  /** The page behind a row, or the ways to choose from; none for what has no page. */
  open(row: SalesStatsDetailRow, target: Target): string | Way[] | undefined
}

const { sales, goods, store } = routes

/** The lists that a row's sum leads to: returns, which it takes off, have their own. */
export function ordersBehind(row: SalesStatsRow, filters: OrdersQuery): Way[] {
  // Figures come in two shapes: sums under orders and refund, or a bare refund_count without them.
  const { orders, refund, refund_count } = row
  // state and viewMode stand after the spread, so they replace whatever the filters say. Both
  // lists get the same query.
  const query = getParams({ filters: JSON.stringify({ ...filters, state: COUNTED_STATES, viewMode: 'settle' }) })
  const way = (kind: 'sales' | 'sales-refund', sum = orders): Way => ({
    text: trades[kind].name,
    ...(sum && { subText: `${sum.orders_count}笔，合计 ${cent2yuan(sum.orders_amount)}` }),
    page: trades[kind].listUrl + query,
  })
  // Where a refund sum is given it alone decides, even when it is zero; refund_count is asked only
  // without one.
  const hasRefund = !!(refund ? refund.orders_count : refund_count)
  // Goods also come back on orders.
  const hasOrders = !hasRefund || !orders || orders.orders_count > 0
  // Sales come first, and the result is never empty, since hasOrders is true whenever there are no
  // returns. 7 orders and 0 returns give sales alone, 7 and 1 give both, 0 and 1 give returns
  // alone.
  return [...(hasOrders ? [way('sales')] : []), ...(hasRefund ? [way('sales-refund', refund)] : [])]
}
/** The day, month or year of a row, as far as the chosen period reaches. */
const daysOf = ({ date, date_type = 'day' }: SalesStatsDetailRow, { startDay, endDay }: DateRange): DateRange => ({
  startDay: Math.max(startDay, dayjs(date).startOf(date_type).valueOf()),
  endDay: Math.min(endDay, dayjs(date).endOf(date_type).valueOf()),
})
/**
 * One date tab serves the three kinds; filter is what differs, as it turns the target's id into
 * the matching field of the orders query.
 */
const dateTab = (name: string, inGoods: boolean, filter: (id: string) => OrdersQuery): TargetTab => ({
  name,
  groupBy: 'date',
  inGoods,
  title: ({ date, biz_id = '' }) => date ?? biz_id,
  // For a period from 20 October to 10 December, the row of 2026-10 asks for 20 to 31 October, and
  // that of 2026-12 for the 1st to the 10th.
  open: (row, { id, period }) => ordersBehind(row, { ...filter(id), ...daysOf(row, period) }),
})

/**
 * The Record type asks for an entry for each kind, and the tabs stand in the order of their
 * arrays.
 */
export const targets: Record<TargetKind, { mark: string; colour: string; key: string; tabs: TargetTab[] }> = {
  store: {
    mark: '客',
    colour: 'var(--ui-card-purchase)',
    key: 'storeId',
    tabs: [
      {
        name: '按商品统计',
        groupBy: 'goods',
        inGoods: true,
        title: ({ goods_name = '' }) => goods_name,
        // Hands on the period and its type, so the goods report covers the same days. A row
        // without goods_id yields a falsy value and opens nothing.
        open: ({ goods_id: goodsId }, { period, statsDateType }) =>
          goodsId && sales.goodsReport + getParams({ goodsId, statsDateType, ...period }),
      },
      dateTab('按日期统计', false, (storeId) => ({ storeId })),
    ],
  },
  member: {
    mark: '员',
    colour: 'var(--ui-card-member)',
    key: 'memberId',
    tabs: [
      {
        name: '按客户',
        groupBy: 'store',
        inGoods: false,
        title: ({ biz_name = '' }) => biz_name,
        // Joins the member of the page with the customer of the row: the lists hold what this
        // member sold to this customer.
        open: (row, { id: memberId, period }) =>
          ordersBehind(row, { memberId, bySeller: true, storeId: row.biz_id, ...period }),
      },
      {
        name: '按商品',
        groupBy: 'goods',
        inGoods: true,
        title: ({ goods_name = '' }) => goods_name,
        open: ({ goods_id }) => goods_id && `${goods.detail}?id=${goods_id}`,
      },
      dateTab('按日期', false, (memberId) => ({ memberId, bySeller: true })),
    ],
  },
  goods: {
    mark: '品',
    colour: 'var(--ui-card-goods)',
    key: 'goodsId',
    tabs: [
      {
        name: '按客户统计',
        groupBy: 'store',
        inGoods: true,
        title: ({ store_name = '' }) => store_name,
        // Here the customer's id is taken from _id, unlike the member's tab, where it is biz_id.
        open: ({ _id }) => _id && `${store.home}?storeId=${_id}`,
      },
      dateTab('按日期统计', true, (goodsId) => ({ goodsId })),
    ],
  },
}

/** All figures of one customer, member or goods, with their names. */
export function figuresOf(kind: TargetKind, row: SalesStatsRow, isAdmin: boolean): [label: string, value: string][] {
  // A missing figure counts as zero, here and in count.
  const money = (value = 0) => cent2yuan(value)
  const count = (value = 0) => countText(value)
  // These do not go through money, which would show an unknown cost as 0.
  const profit: [string, string][] = [
    ['成本金额', knownYuan(row.total_cost_amount)],
    ['毛利额', knownYuan(row.total_profit_amount)],
    ['毛利率', knownRate(row.total_profit_rate)],
  ]
  // A goods row carries its figures flat, while customers and members have theirs nested under
  // orders and refund, either of which may be absent.
  const own: [string, string][] =
    kind === 'goods'
      ? [
          ['销售金额', money(row.sales_amount)],
          ['销售数量', count(row.sales_count)],
          ['赠送数量', count(row.gift_count)],
          ['退货金额', money(row.refund_amount)],
          ['退货数量', count(row.refund_count)],
          ['合计数量', count(row.total_count)],
          ['合计金额', money(row.total_amount)],
        ]
      : [
          ['销售金额', money(row.orders?.orders_amount)],
          ['销售单量', count(row.orders?.orders_count)],
          ['退货金额', money(row.refund?.orders_amount)],
          ['退货单量', count(row.refund?.orders_count)],
          ['商品合计', money(row.total_goods_amount)],
          ['费用合计', money(row.total_extentfee_amount)],
          ['优惠合计', money(row.total_discount_amount)],
          ...(row.total_waived_amount ? [['含结算优惠', money(row.total_waived_amount)] as [string, string]] : []),
          ['单量合计', count(row.total_count)],
          ['金额合计', money(row.total_amount)],
        ]
  // The share comes first for everyone; cost and profit are added for administrators only.
  return [['销售占比', `${row.total_rate}%`], ...(isAdmin ? profit : []), ...own]
}
