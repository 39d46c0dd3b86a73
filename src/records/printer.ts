import type { PrintPanel } from './print'

export interface Printer {
  _id?: string
  /** By which pages address a printer; for printers of the backend the same as `_id`. */
  printerId: string
  type?: string
  name?: string
  [field: string]: unknown
}

/** One of the printers behind a printer's record. */
export interface PrinterDevice {
  name: string
  deviceId: string
  isDefault: boolean
  port?: string
  /** In its maker's words. */
  status?: string
}

/** A print template as the backend keeps it. */
export interface StoredTemplate {
  _id: string
  name: string
  type: string
  data: PrintPanel | PrintPanel[]
  imgUrl?: string
  group?: string
  version?: string
  system?: boolean
  /** On the company's own templates only. */
  company_id?: string
  orders_types?: string[]
  printer_types?: string[]
}
