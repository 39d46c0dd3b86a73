/*
 * Fetches the figures of the reports, for a period that nearly every query extends. Most functions
 * pass the query on and return the whole reply. The two monthly lists of a party differ: they fix
 * the grouping, unwrap `data` and bring differently named fields into one `SettleMonth`, so that a
 * page can treat customers and suppliers alike. Nothing is added up here.
 */
import type { DateRange } from '@/common/dates'
import { get } from '@/common/http'
import type {
  ArrearsTotals,
  AssetTotals,
  HomeTotals,
  HubTotals,
  MoneyDate,
  MoneyStats,
  ProfitReportRow,
  PurchaseReportRow,
  SalesReportKind,
  SalesStats,
  SalesStatsDetailRow,
  SettleMonth,
  SettleStats,
} from '@/records/reports'
import type { BizType } from '@/records/settle'

type DateType = 'day' | 'month' | 'year'

export const getHomeTotals = (period: DateRange) => get<HomeTotals>('app/dashboard/getHomeStatsDataBySimple', period)
export const getSalesTotals = (period: DateRange) => get<HubTotals>('salesv2/report/getSalesStatsData', period)
export const getPurchaseTotals = (period: DateRange) => get<HubTotals>('purchasev2/report/getPurchaseStatsData', period)

/**
 * Shared by the totals and the list, so that one query object can serve both and their figures
 * cover the same parties.
 */
interface ArrearsQuery extends DateRange {
  bizType: BizType
  bizId?: string
  /** Leaves out whose figure is 0. */
  filterZero?: boolean
}
export const getArrearsTotals = (query: ArrearsQuery) =>
  get<ArrearsTotals>('finance/settle/getBizSettleStatsData', query)
export const listSettleStats = (query: ArrearsQuery) =>
  get<SettleStats[]>('finance/settle/listBizSettleStatsData', query)
export const getAssetTotals = (period: DateRange) => get<AssetTotals>('finance/report/getTotalStatsData', period)

/** What a customer was billed and has settled, month by month. */
export async function listStoreMonths(query: DateRange & { storeId: string }): Promise<SettleMonth[]> {
  // `dateType` stands after the spread, so that the rows come by month whatever else the query
  // object carries.
  const { data } = await get<Record<string, any>[]>('salesv2/report/listSalesDateData', { ...query, dateType: 'month' })
  // The rows are `any`, so the compiler won't notice a misspelt or renamed field: it would arrive
  // as undefined. Each figure is copied, not calculated: a row with `total_amount` 100 and
  // `net_unsettle_amount` 40 gives total 100 and open 40.
  return data.map((row) => ({
    date: row.date,
    total: row.total_amount,
    settled: row.net_settled_amount,
    discount: row.net_settled_discount,
    chargeoff: row.settled_chargeoff_amount,
    open: row.net_unsettle_amount,
  }))
}
/** The same of a supplier. */
export async function listSupplierMonths(query: DateRange & { supplierId: string }): Promise<SettleMonth[]> {
  const params = { ...query, dateType: 'month' }
  const { data } = await get<Record<string, any>[]>('purchasev2/report/listPurchaseDateData', params)
  // The names differ from those of a customer's rows: the total is `orders_total_amount` here and
  // `total_amount` there. Only the date and the charge-off are called the same, so the two
  // mappings can't be swapped.
  return data.map((row) => ({
    date: row.date,
    total: row.orders_total_amount,
    settled: row.settled_orders_amount,
    discount: row.settled_discount_amount,
    chargeoff: row.settled_chargeoff_amount,
    open: row.unsettle_orders_amount,
  }))
}

/** Receipts and payments by date, of one party or of all. */
export const listSettleDates = (query: DateRange & { dateType: DateType; bizId?: string; bizType?: BizType }) =>
  get<MoneyDate[]>('finance/report/listDateSettleGroupData', query)
/** Daily income and expense by date. */
export const listIncExpDates = (query: DateRange & { dateType: DateType }) =>
  get<MoneyDate[]>('finance/report/listDateIncExpGroupData', query)
export const getRecPayStats = (period: DateRange) => get<MoneyStats>('finance/report/getRecPayStatsData', period)
export const getIncExpStats = (period: DateRange) => get<MoneyStats>('finance/report/getIncExpStatsData', period)

interface SalesStatsQuery extends DateRange {
  type: SalesReportKind
  keyword?: string
  targetId?: string
  filterOthers?: true
}
/**
 * `version` comes last, so a query can't replace the 2.
 */
export const getSalesStatsData = (query: SalesStatsQuery) =>
  get<SalesStats>('salesv2/report/getSalesStatsData', { ...query, version: 2 })

/**
 * `type` says whose figures are wanted, `targetId` which one of them, and `groupBy` what a row
 * stands for: a 'store' by 'goods' gives a row for each goods.
 */
export interface SalesDetailQuery extends DateRange {
  type: 'store' | 'member' | 'goods'
  groupBy: 'goods' | 'date' | 'store'
  targetId: string
}
export const listSalesStatsDetail = (query: SalesDetailQuery) =>
  get<SalesStatsDetailRow[]>('salesv2/report/listSalesStatsDetail', query)

/**
 * `storeId` is required here, while the report below has no such filter.
 */
export const getSalesProfitReport = (query: DateRange & { dateType: DateType; storeId: string }) =>
  get<ProfitReportRow[]>('salesv2/report/getSalesProfitReportData', query)
export const getSalesPurchaseReport = (query: DateRange & { dateType: DateType }) =>
  get<PurchaseReportRow[]>('salesv2/report/getSalesPurchaseReportData', query)
