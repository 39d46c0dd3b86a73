/** The figures of a statement; money in cents. */
export interface StatementFigures {
  start_unsettle_amount: number
  orders_amount: number
  orders_count: number
  refund_amount: number
  refund_count: number
  receipt_amount: number
  receipt_count: number
  receipt_discount: number
  payment_amount: number
  payment_count: number
  payment_discount: number
  /** What was settled, its discounts included. */
  settled_amount: number
  end_unsettle_amount: number
  /** What was paid and waits for its approval: it is not settled yet. */
  waiting_amount: number
  waiting_count: number
}

/** Whose name stands at the top. */
export interface StatementParty {
  name: string
  contact: string
  telephone: string
  address: string
  imgs: string[]
}

export interface Statement {
  bizInfo: StatementParty
  statsData: Partial<StatementFigures>
  /** Opens the statement without a login; only customers get one. */
  shareId: string
}

/** A spreadsheet that waits to be fetched. */
export interface SheetFile {
  fileId: string
  fileName: string
  fileUrl: string
}
