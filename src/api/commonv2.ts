import { get } from '@/common/http'
import type { BarcodeGoods } from '@/records/goods'

export const queryBarCode = (barcode: string) => get<BarcodeGoods>('commonv2/query/queryBarCode', { barcode })
