export interface Printer {
  _id?: string
  /** By which pages address a printer; for printers of the backend the same as `_id`. */
  printerId: string
  type?: string
  name?: string
  [field: string]: unknown
}
