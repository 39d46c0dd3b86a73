/*
 * Wraps the backend's calls for suppliers and for their bill report, which comes as data or as a
 * sheet file. Each function only names an action and shapes its payload.
 */
import { get, post } from '@/common/http'
import type { SheetFile, Statement } from '@/records/statement'
import type { Supplier } from '@/records/supplier'

export const listSupplier = (query: object) =>
  get<{ data: Supplier[]; total: number }>('supplierv2/index/listSupplier', query)
/**
 * `options` are more query fields and are spread last, so a `supplierId` among them would replace
 * the argument.
 */
export const getSupplier = (supplierId: string, options?: object) =>
  get<Supplier>('supplierv2/index/getSupplier', { supplierId, ...options })
/** Without an id a new supplier is made. */
export const saveSupplier = (supplierId: string, data: object) =>
  post('supplierv2/index/saveSupplier', { supplierId, data }, { saves: supplierId || 'new' })
export const deleteSupplier = (supplierId: string) => post('supplierv2/index/deleteSupplier', { supplierId })

interface BillQuery {
  bizId: string
  startDay: number
  endDay: number
}
export const getSupplierBillReportData = (query: BillQuery) =>
  get<Statement>('supplierv2/report/getBillReportData', query)
export const exportSupplierBillReportData = (query: BillQuery) =>
  post<SheetFile>('supplierv2/report/exportBillReportData', query)
