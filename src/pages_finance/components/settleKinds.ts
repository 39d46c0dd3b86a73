import { dailyApi, settleApi } from '@/api/finance'
import { ordersApi } from '@/api/orders'
import { listSettleDates, listStoreMonths, listSupplierMonths } from '@/api/reports'
import { constant } from '@/common/constant'
import { formatDate, type DateRange } from '@/common/dates'
import { cent2yuan } from '@/common/money'
import { COUNTED_STATES } from '@/common/orders/kinds'
import type { PermissionCode } from '@/common/permissions'
import { routes } from '@/common/routes'
import { getTypeName } from '@/common/text'
import type { Series } from '@/components/kit/aux-columns/aux-columns.vue'
import type { Orders } from '@/records/orders'
import type { MoneyDate, SettleMonth, SettleStats } from '@/records/reports'
import type { BizType, DailyAccount, SettleOrders } from '@/records/settle'

/** One document under its month. */
export interface MonthOrder {
  id: string
  time: number
  title: string
  text: string
  /** Of a trade document: how far it is settled. */
  state?: string
  maker: string
  pending: boolean
  amount: string
  caption: string
  discount?: string
  page: string
}

/** One month as its card shows it. */
export interface MonthCard {
  date: string
  lines: [label: string, amount: number][]
  discount?: number
  chargeoff?: number
  total: number
  caption: string
}

export interface MonthTab {
  name: string
  empty: string
  /** What a month lists; returns and refunds count in its figures without being listed. */
  listed: string
  view: 'meter' | 'line'
  /** Whether the ring of the shares stands above. */
  ring?: true
  load(party: string, period: DateRange): Promise<{ cards: MonthCard[]; series: MonthSeries[] }>
  /** The documents of one month; its end is the first instant of the next. */
  listOrders(party: string, month: DateRange): Promise<MonthOrder[]>
}
interface MonthSeries {
  name: string
  amounts: Map<string, number>
}

/** The amounts of each month in the order of the columns; a month without any counts 0. */
export const seriesOver = (months: readonly string[], series: readonly MonthSeries[]): Series[] =>
  series.map(({ name, amounts }) => ({ name, values: months.map((month) => amounts.get(month) ?? 0) }))

const seriesOf = <T extends { date: string }>(name: string, rows: readonly T[], amount: (row: T) => number) => ({
  name,
  amounts: new Map(rows.map((row) => [row.date, amount(row)])),
})

export interface SettleKind {
  bizType: BizType
  permission: PermissionCode
  colour: string
  /** Key of the party in the address. */
  key: 'storeId' | 'supplierId' | 'memberId'
  title: string
  card: string
  figure: 'net_unsettle_amount' | 'payment_amount'
  /** Settled or waiting documents against all. */
  counts?: { label: string; name: 'net_settled_count' | 'net_unsettle_count' }
  ring: string[]
  tabs: MonthTab[]
  /** The form that books money for this party. */
  form: string
  create: PermissionCode
  formQuery?: object
  icon: string
}

export const ringParts = ({ ring }: SettleKind, stats: SettleStats) =>
  [stats.net_unsettle_amount, stats.net_settled_amount, stats.net_settled_discount].map((value, place) => ({
    name: ring[place]!,
    value,
    share: `${((value / (stats.total_amount || 0.001)) * 100).toFixed(2)}%`,
  }))

const { sales, purchase, finance } = routes
const LIVE = [0, ...COUNTED_STATES]
/** What the figures count, whoever wrote it down. */
const page = { viewMode: 'settle', pageNo: 1, pageSize: 20 } as const

const settleState = (state = 0) => getTypeName(constant.SETTLE_STATES, state)

const tradeOrder = (order: Orders, title: string, isOpen: boolean, detail: string): MonthOrder => ({
  id: order._id,
  time: order.orders_date,
  title,
  text: `商品 x${order.goods_total_count ?? 1} 、合计 ${cent2yuan(order.orders_total_money)}`,
  state: settleState(order.settle_state),
  maker: order.create_uname ?? '',
  pending: order.state === 0,
  amount: isOpen ? cent2yuan(order.unsettle_money) : '',
  caption: isOpen ? '未结' : '已结清',
  ...((order.settle_discount_money ?? 0) > 0 && { discount: cent2yuan(order.settle_discount_money) }),
  page: `${detail}?id=${order._id}`,
})

interface MoneyList {
  listOrders(query: object): Promise<{ data: { data: (SettleOrders | DailyAccount)[] } }>
}
async function listMoney({ listOrders }: MoneyList, query: object, detail: string): Promise<MonthOrder[]> {
  const { data } = await listOrders({ ...query, ...page })
  return data.data.map((order) => ({
    id: order._id,
    time: order.orders_date,
    title: getTypeName(constant.SETTLE_TYPES, order.settle_type),
    text: order.account_name ?? '',
    maker: order.create_uname ?? '',
    pending: order.state === 0,
    amount: cent2yuan(order.actual_money),
    caption: '金额',
    page: `${detail}?ordersId=${order._id}`,
  }))
}

/** Billed, settled and still open, month by month. */
const billed = (
  words: [billed: string, settled: string],
  names: string[],
  list: (party: string, period: DateRange) => Promise<SettleMonth[]>,
) =>
  async function load(party: string, period: DateRange) {
    const rows = await list(party, period)
    return {
      cards: rows.map(({ date, total, settled, discount, chargeoff, open }) => ({
        date,
        lines: [
          [words[0], total],
          [words[1], settled],
        ] as MonthCard['lines'],
        discount,
        chargeoff,
        total: open,
        caption: '未结',
      })),
      series: [
        seriesOf(names[0]!, rows, ({ total }) => total),
        seriesOf(names[1]!, rows, ({ settled }) => settled),
        seriesOf(names[2]!, rows, ({ discount }) => discount),
      ],
    }
  }

/** Money in the party's usual direction against what went back. */
const moved = (bizType: 1 | 2, word: string, name: string, own: keyof MoneyDate, back: keyof MoneyDate) =>
  async function load(bizId: string, period: DateRange) {
    const { data } = await listSettleDates({ ...period, bizId, bizType, dateType: 'month' })
    const rows = data.map((row) => ({ date: row.date, own: Number(row[own]), back: Number(row[back]) }))
    return {
      cards: rows.map((row) => ({
        date: row.date,
        lines: [
          [word, row.own],
          ['退', row.back],
        ] as MonthCard['lines'],
        total: row.own - row.back,
        caption: '合计',
      })),
      series: [seriesOf(name, rows, (row) => row.own)],
    }
  }

export const store: SettleKind = {
  bizType: 1,
  permission: 'settle-store-stats',
  colour: 'var(--ui-card-settle)',
  key: 'storeId',
  title: '客户结算统计',
  card: '应收欠款',
  figure: 'net_unsettle_amount',
  counts: { label: '待结/总单数', name: 'net_unsettle_count' },
  ring: ['未收金额', '实收金额', '优惠金额'],
  form: finance.receiptCreate,
  create: 'receipt-orders-create',
  icon: 'receipt',
  tabs: [
    {
      name: '结算统计',
      empty: '暂无结算数据',
      listed: '销售单',
      view: 'meter',
      ring: true,
      load: billed(['应收', '已收'], ['应收金额', '实收金额', '优惠金额'], (storeId, period) =>
        listStoreMonths({ storeId, ...period }),
      ),
      async listOrders(storeId, month) {
        const { data } = await ordersApi('sales').listOrders({ storeId, ...month, state: LIVE, ...page })
        return data.data.map((order) =>
          tradeOrder(order, '销售单', (order.unsettle_money ?? 0) > 0, sales.ordersDetail),
        )
      },
    },
    {
      name: '收款统计',
      empty: '暂无收款数据',
      listed: '收款单',
      view: 'line',
      load: moved(1, '收', '收款', 'receipt_amount', 'payment_amount'),
      listOrders: (bizId, month) =>
        listMoney(settleApi('receipt'), { bizId, bizType: 1, ...month }, finance.receiptDetail),
    },
  ],
}

export const supplier: SettleKind = {
  bizType: 2,
  permission: 'settle-supplier-stats',
  colour: 'var(--ui-card-purchase)',
  key: 'supplierId',
  title: '供应商结算统计',
  card: '应付欠款',
  figure: 'net_unsettle_amount',
  counts: { label: '已结/总单数', name: 'net_settled_count' },
  ring: ['未付金额', '实付金额', '优惠金额'],
  form: finance.paymentCreate,
  create: 'payment-orders-create',
  icon: 'payment',
  tabs: [
    {
      name: '结算统计',
      empty: '暂无结算数据',
      listed: '采购单',
      view: 'meter',
      ring: true,
      load: billed(['应付', '已付'], ['应付金额', '实付金额', '优惠金额'], (supplierId, period) =>
        listSupplierMonths({ supplierId, ...period }),
      ),
      async listOrders(supplierId, month) {
        const { data } = await ordersApi('purchase').listOrders({ supplierId, ...month, state: LIVE, ...page })
        return data.data.map((order) => tradeOrder(order, '采购单', order.settle_state !== 9, purchase.ordersDetail))
      },
    },
    {
      name: '付款统计',
      empty: '暂无数据',
      listed: '付款单',
      view: 'line',
      load: moved(2, '付', '付款', 'payment_amount', 'receipt_amount'),
      listOrders: (bizId, month) =>
        listMoney(settleApi('payment'), { bizId, bizType: 2, ...month }, finance.paymentDetail),
    },
  ],
}

export const member: SettleKind = {
  bizType: 3,
  permission: 'settle-member-stats',
  colour: 'var(--ui-card-member)',
  key: 'memberId',
  title: '员工结算统计',
  card: '结算合计',
  figure: 'payment_amount',
  ring: [],
  form: finance.dailyaccCreate,
  create: 'incpay-orders-create',
  // The tab for income stands first, and changing tabs there drops the member.
  formQuery: { type: 'expense' },
  icon: 'daily-account',
  tabs: [
    {
      name: '结算统计',
      empty: '暂无结算数据',
      listed: '日常支出',
      view: 'meter',
      async load(bizId, period) {
        const { data } = await listSettleDates({ ...period, bizId, bizType: 3, dateType: 'month' })
        const rows = data.filter(({ payment_amount }) => payment_amount)
        // What was booked for a member has been paid out already.
        return {
          cards: rows.map(({ date, payment_amount }) => ({
            date,
            lines: [
              ['应付', payment_amount],
              ['实付', payment_amount],
            ],
            total: payment_amount,
            caption: '金额',
          })),
          series: ['应结算', '已结算'].map((name) => seriesOf(name, rows, ({ payment_amount }) => payment_amount)),
        }
      },
      listOrders: (bizId, month) =>
        listMoney(dailyApi, { type: 'expense', bizId, bizType: 3, ...month }, finance.dailyaccDetail),
    },
  ],
}

/** When a document was made out, as its row shows it. */
export const dayText = (time: number): [day: string, hour: string] => [
  formatDate(time, 'MM/DD'),
  formatDate(time, 'HH:mm'),
]
