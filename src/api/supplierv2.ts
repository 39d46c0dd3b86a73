import { get } from '@/common/http'
import type { Supplier } from '@/records/supplier'

export const listSupplier = (query: object) =>
  get<{ data: Supplier[]; total: number }>('supplierv2/index/listSupplier', query)
export const getSupplier = (supplierId: string, options?: object) =>
  get<Supplier>('supplierv2/index/getSupplier', { supplierId, ...options })
