import type { Ref } from 'vue'
import type { Orders, OrdersData } from '@/records/orders'
import type { GoodsRow } from '@/records/selected'
import type { OrdersFormTable } from './form'
import type { FormData } from './head'

/** The table of goods, as far as the parts of the form use it. */
export interface GoodsTable {
  initData(rows?: readonly GoodsRow[], fromServer?: boolean): void
  getData(): GoodsRow[]
  getResultData(): GoodsRow[]
  /** Those that are saved, as they stand. */
  getLines(): GoodsRow[]
  getUnfinished(): GoodsRow[]
  settled(): Promise<void>
  autoCalcAllData(): void
  clear(): void
}

/** The open document: what the parts of its form share. */
export interface Sheet {
  readonly form: OrdersFormTable
  readonly data: FormData
  readonly ordersId: Ref<string>
  /** What a new document was started from, if not from nothing. */
  readonly startedFrom: Ref<string>
  table(): GoodsTable | null | undefined
  /** Adds it up anew, from the lines as they stand, and keeps its draft. */
  changed(): void
  /** Keeps its draft alone. */
  keep(): void
  /** The document as far as it has been entered, to go on with later. */
  read(): OrdersData
  /** Puts a document into the form: one that was read, a draft, or a held one. */
  put(data: OrdersData & Partial<Orders>): void
  /** An empty document takes the place of one that was held. */
  startNext(): void
}
