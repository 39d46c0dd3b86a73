/** How business went in a period, in cents and in numbers of documents and customers. */
export interface WorkReportStats {
  sales_net_amount: number
  store_total_count: number
  store_add_count: number
  store_visit_count: number
  store_sales_count: number
  sales_total_amount: number
  sales_total_count: number
  refund_total_amount: number
  refund_total_count: number
  sales_discount_amount: number
}

export interface MemberWork {
  _id: string
  name: string
  /** Missing for colleagues of whom one may not know it, as in the others. */
  work_count?: number
  /** With how many customers. */
  store_count?: number
}

export type WorkType = 'visit' | 'sales' | 'sales-refund' | 'receipt' | 'payment'
export interface WorkCount {
  type: WorkType
  work_count?: number
}

export interface MemberSales {
  _id: string
  name: string
  sales_count?: number
}
