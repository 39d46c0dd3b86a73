import type { TradeKind } from '@/records/orders'
import type { PermissionCode } from '../permissions'
import { tableColumnPresets, type TableColumn } from '../tableColumns'

const PRESETS: Record<TradeKind, TableColumn[]> = {
  sales: tableColumnPresets.salesOrdersTableColumns,
  'sales-refund': tableColumnPresets.salesRefundTableColumns,
  purchase: tableColumnPresets.purchaseOrdersTableColumns,
  'purchase-refund': tableColumnPresets.purchaseRefundTableColumns,
}

/** How the lines of a document are shown. */
export interface LinesSettings {
  tableMode?: string
  tableItems?: string[]
  tableColumns?: TableColumn[]
  tableSummary?: boolean
}

/** Where nobody has chosen; returns have no settings of their own. */
export const usualSettings: LinesSettings = {
  tableMode: 'table',
  tableItems: ['goods_name', 'goods_spec', 'goods_unit', 'goods_cnt', 'goods_price', 'total_money', 'remark'],
  tableSummary: true,
}

/** A formula that names no function to run it is run by the plain one. */
export const withFormula = (column: TableColumn): TableColumn =>
  column.valueArgs && !column.valueFunc && !column.refFieldFunc
    ? { ...column, valueFunc: 'comExpressionFuncV2' }
    : column

/** The company's own columns, else the usual ones of the document, as far as they are to be shown. */
export const lineColumns = (kind: TradeKind, { tableColumns, tableItems = [] }: LinesSettings): TableColumn[] =>
  (tableColumns?.length ? tableColumns : PRESETS[kind]).filter(({ name }) => tableItems.includes(name)).map(withFormula)

/** Columns that are not shown while a shown one is worked out from them: the lines need their values all the same. */
export function hiddenColumns(kind: TradeKind, settings: LinesSettings): TableColumn[] {
  const shown = lineColumns(kind, settings)
  return (settings.tableColumns ?? [])
    .map(withFormula)
    .filter(
      ({ name, valueFunc, refFieldFunc }) =>
        !settings.tableItems?.includes(name) &&
        !OPEN.includes(name) &&
        !valueFunc &&
        !refFieldFunc &&
        shown.some((column) => reads(column, new Set([name]))),
    )
}

/**
 * Columns of the company's own that are worked out and not shown. Lines that have them from earlier would go on telling
 * what came of another price.
 */
export const hiddenFormulas = ({ tableColumns = [], tableItems }: LinesSettings): TableColumn[] =>
  tableColumns
    .map(withFormula)
    .filter(({ name, valueFunc }) => valueFunc && !tableItems?.includes(name) && !OPEN.includes(name))

/** A line that was typed by hand has no hidden fields: formulas read them as empty instead of failing. */
export function notWaitingFor(hidden: readonly TableColumn[], columns: TableColumn[]): TableColumn[] {
  if (!hidden.length) return columns
  const isShown = (field: string) => !hidden.some(({ name }) => name === field.trim())
  return columns.map((column) => ({
    ...column,
    valueUsing: String(column.valueUsing ?? '')
      .split(',')
      .filter(isShown)
      .join(','),
  }))
}

/** These fields, and the columns that are worked out from them, also by way of another column. */
export function tellingFields(fields: readonly string[], columns: readonly TableColumn[]): Set<string> {
  const telling = new Set(fields)
  for (let known = -1; known < telling.size;) {
    known = telling.size
    for (const column of columns) if (reads(column, telling)) telling.add(column.name)
  }
  return telling
}
const reads = ({ valueUsing, valueArgs }: TableColumn, fields: ReadonlySet<string>): boolean =>
  `${valueUsing ?? ''} ${valueArgs ?? ''}`.match(/[\w\u4e00-\u9fff]+/g)?.some((word) => fields.has(word)) ?? false

/** What goods cost the seller, as the form of a sale copies it into the lines. */
export const BID_PRICES: readonly string[] = ['bid_price', 'last_bid_price']
/** What they cost in the stock, as the books know it. */
const COST_PRICES: readonly string[] = ['cost_price']
/** The prices that a member may not see. */
export const hiddenPrices = (holds: (code: PermissionCode) => boolean): readonly string[] => [
  ...(holds('bid-price') ? [] : BID_PRICES),
  ...(holds('cost-price') ? [] : COST_PRICES),
]
/** Every line has these. What it sells is no secret, whatever its price is worked out from. */
const OPEN = PRESETS.sales.map(({ name }) => name)

/** The fields that tell some prices: also the columns that are worked out from them. */
export const priceFields = (prices: readonly string[], columns: readonly TableColumn[]): Set<string> =>
  tellingFields(
    prices,
    columns.filter(({ name }) => !OPEN.includes(name)),
  )

/** The columns for somebody who may not see these prices: what is worked out without them would be wrong. */
export function withoutPrices(columns: readonly TableColumn[], prices: readonly string[]): TableColumn[] {
  if (!prices.length) return [...columns]
  const secret = priceFields(prices, columns)
  const idle = { valueFunc: '', refFieldFunc: '' }
  return columns.map((column) => {
    if (secret.has(column.name)) return { ...column, ...idle, readonly: true, cancelFill: true }
    return reads(column, secret) ? { ...column, ...idle } : column
  })
}
