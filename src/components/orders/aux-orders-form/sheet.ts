import type { Ref } from 'vue'
import type { GoodsRow } from '@/records/selected'
import type { OrdersFormTable } from './form'
import type { FormData } from './head'

/** The table of goods, as far as the parts of the form use it. */
export interface GoodsTable {
  initData(rows?: readonly GoodsRow[], fromServer?: boolean): void
  getData(): GoodsRow[]
  getOriginData(): GoodsRow[]
  getResultData(): GoodsRow[]
  add(row?: GoodsRow, index?: number): void
  addEmpty(): void
  askCount(row: GoodsRow): void
  countScanned(row: GoodsRow): boolean
  autoCalcAllData(): void
  clear(): void
}

/** The open document: what its party, its source, its goods and its saving share. */
export interface Sheet {
  readonly form: OrdersFormTable
  readonly data: FormData
  readonly ordersId: Ref<string>
  /** What a new document was started from, if not from nothing. */
  readonly startedFrom: Ref<string>
  table(): GoodsTable | null | undefined
  /** Adds it up anew, from the lines as they stand, and keeps its draft. */
  changed(): void
}
