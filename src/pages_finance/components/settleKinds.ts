/*
 * Describes the settlement statistics of customers, suppliers and members as three `SettleKind`
 * values, so that what differs between them is data. Each tab has a `load` that turns the monthly
 * report rows of a party into cards and chart series, and a `listOrders` that fetches the
 * documents of one month. Customers and suppliers share the loader factories `billed` and `moved`,
 * with words and columns passed in; members have a loader of their own. `seriesOver` then lines
 * the series up with the months of the chart.
 */
import { listSettleDates, listStoreMonths, listSupplierMonths } from '@/api/reports'
import type { DateRange } from '@/common/dates'
import type { PermissionCode } from '@/common/permissions'
import { routes } from '@/common/routes'
import type { Series } from '@/components/kit/aux-columns/aux-columns.vue'
import type { MoneyDate, SettleMonth, SettleStats } from '@/records/reports'
import type { BizType } from '@/records/settle'
import { listExpenses, listMoney, listTrades, type MonthOrder } from './monthOrders'

/** One month as its card shows it. */
export interface MonthCard {
  /**
   * Month of the report row; the series use the same value as their key.
   */
  date: string
  lines: [label: string, amount: number][]
  discount?: number
  chargeoff?: number
  /**
   * What the caption names: the open amount under 未结, or own money less what went back under 合计.
   */
  total: number
  caption: string
}

export interface MonthTab {
  name: string
  empty: string
  view: 'meter' | 'line'
  /** Whether the ring of the shares stands above. */
  ring?: true
  load(party: string, period: DateRange): Promise<{ cards: MonthCard[]; series: MonthSeries[] }>
  /** The documents of one month; its end is the first instant of the next. */
  listOrders(party: string, month: DateRange): Promise<MonthOrder[]>
}
/**
 * Amounts are keyed by month, so a series may have gaps: `seriesOver` fills them with 0.
 */
interface MonthSeries {
  name: string
  amounts: Map<string, number>
}

/** The amounts of each month in the order of the columns; a month without any counts 0. */
export const seriesOver = (months: readonly string[], series: readonly MonthSeries[]): Series[] =>
  series.map(({ name, amounts }) => ({ name, values: months.map((month) => amounts.get(month) ?? 0) }))

/**
 * If two rows had the same date, the later one would replace the earlier, not add to it.
 */
const seriesOf = <T extends { date: string }>(name: string, rows: readonly T[], amount: (row: T) => number) => ({
  name,
  amounts: new Map(rows.map((row) => [row.date, amount(row)])),
})

/**
 * `permission` and `key` repeat what `partyKinds` holds for the same `bizType` as `right` and as
 * the parameter in `stats`. Change them together, or links to these statistics no longer fit.
 */
export interface SettleKind {
  bizType: BizType
  permission: PermissionCode
  colour: string
  /** Key of the party in the address. */
  key: 'storeId' | 'supplierId' | 'memberId'
  title: string
  card: string
  figure: 'net_unsettle_amount' | 'payment_amount'
  /** What money is called that was paid before there was an order. */
  advance?: string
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

/**
 * Labels are matched by place, so `ring` must list open, settled and discount in this order. With
 * 300, 600 and 100 of a total of 1000 the shares are 30.00%, 60.00% and 10.00%. A total of 0 is
 * replaced by 0.001, so that three zeros give 0.00% and not NaN.
 */
export const ringParts = ({ ring }: SettleKind, stats: SettleStats) =>
  [stats.net_unsettle_amount, stats.net_settled_amount, stats.net_settled_discount].map((value, place) => ({
    name: ring[place]!,
    value,
    share: `${((value / (stats.total_amount || 0.001)) * 100).toFixed(2)}%`,
  }))

const { finance } = routes

/** Billed, settled and still open, month by month. */
const billed = (
  words: [billed: string, settled: string],
  names: string[],
  list: (party: string, period: DateRange) => Promise<SettleMonth[]>,
) =>
  async function load(party: string, period: DateRange) {
    const rows = await list(party, period)
    // `names` goes by place: billed, settled, discount. The open amount and the charge-off appear
    // on the cards but have no series.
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
    // `own` and `back` may be any key of `MoneyDate`, whose `date` is text, so the values are made
    // numbers before they are subtracted.
    const rows = data.map((row) => ({ date: row.date, own: Number(row[own]), back: Number(row[back]) }))
    // With 900 in the usual direction and 200 back, the card shows both lines and a total of 700,
    // while the series keeps the 900.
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

/**
 * Customers owe us: receipts are the usual direction and payments count as money back. The count
 * shown is that of documents still waiting.
 */
export const store: SettleKind = {
  bizType: 1,
  permission: 'settle-store-stats',
  colour: 'var(--ui-card-settle)',
  key: 'storeId',
  title: '客户结算统计',
  card: '应收欠款',
  figure: 'net_unsettle_amount',
  advance: '预收款',
  counts: { label: '待结/总单数', name: 'net_unsettle_count' },
  ring: ['未收金额', '实收金额', '优惠金额'],
  form: finance.receiptCreate,
  create: 'receipt-orders-create',
  icon: 'receipt',
  tabs: [
    {
      name: '结算统计',
      empty: '暂无结算数据',
      view: 'meter',
      ring: true,
      load: billed(['应收', '已收'], ['应收金额', '实收金额', '优惠金额'], (storeId, period) =>
        listStoreMonths({ storeId, ...period }),
      ),
      listOrders: (storeId, month) => listTrades('sales', storeId, month),
    },
    {
      name: '收款统计',
      empty: '暂无收款数据',
      view: 'line',
      load: moved(1, '收', '收款', 'receipt_amount', 'payment_amount'),
      listOrders: (bizId, month) => listMoney('receipt', { bizId, bizType: 1, ...month }),
    },
  ],
}

/**
 * The mirror of `store`: payments are the usual direction, receipts count as money back, and the
 * trades are purchases. Its count is of settled documents, not of waiting ones.
 */
export const supplier: SettleKind = {
  bizType: 2,
  permission: 'settle-supplier-stats',
  colour: 'var(--ui-card-purchase)',
  key: 'supplierId',
  title: '供应商结算统计',
  card: '应付欠款',
  figure: 'net_unsettle_amount',
  advance: '预付款',
  counts: { label: '已结/总单数', name: 'net_settled_count' },
  ring: ['未付金额', '实付金额', '优惠金额'],
  form: finance.paymentCreate,
  create: 'payment-orders-create',
  icon: 'payment',
  tabs: [
    {
      name: '结算统计',
      empty: '暂无结算数据',
      view: 'meter',
      ring: true,
      load: billed(['应付', '已付'], ['应付金额', '实付金额', '优惠金额'], (supplierId, period) =>
        listSupplierMonths({ supplierId, ...period }),
      ),
      listOrders: (supplierId, month) => listTrades('purchase', supplierId, month),
    },
    {
      name: '付款统计',
      empty: '暂无数据',
      view: 'line',
      load: moved(2, '付', '付款', 'payment_amount', 'receipt_amount'),
      listOrders: (bizId, month) => listMoney('payment', { bizId, bizType: 2, ...month }),
    },
  ],
}

/**
 * Members have no trade documents here, hence no advance and no counts. `ring` is empty, so the
 * tab must not set its own `ring` flag: `ringParts` would find no labels.
 */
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
      view: 'meter',
      async load(bizId, period) {
        const { data } = await listSettleDates({ ...period, bizId, bizType: 3, dateType: 'month' })
        // Months without a payment get no card; `seriesOver` still counts them as 0 in the chart.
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
      listOrders: listExpenses,
    },
  ],
}
