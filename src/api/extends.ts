import { get, post } from '@/common/http'
import type { SheetFile, Statement } from '@/records/statement'

/** The statement that a trader has shared; the id alone opens it. */
export const getSharedBill = (shareId: string) =>
  get<Omit<Statement, 'shareId'> & { startDay: number; endDay: number }>('extends/shared/getBizBillData', { shareId })
export const exportSharedBill = (shareId: string) => post<SheetFile>('extends/shared/exportBizBillData', { shareId })
