import type { TradeKind } from '@/records/orders'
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

/** The company's own columns, else the usual ones of the document, as far as they are to be shown. */
export const lineColumns = (kind: TradeKind, { tableColumns, tableItems = [] }: LinesSettings): TableColumn[] =>
  (tableColumns?.length ? tableColumns : PRESETS[kind]).filter(({ name }) => tableItems.includes(name))
