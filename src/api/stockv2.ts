import { get } from '@/common/http'
import type { Warehouse } from '@/records/stock'

export const listWarehouse = () => get<Warehouse[]>('stockv2/warehouse/list')
export const getWarehouseDetail = (id: string) =>
  get<Warehouse>('stockv2/warehouse/detail', { id }, { hideLoading: true })
