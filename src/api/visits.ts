/*
 * Wraps the read-only reports on members' visits and sales, each asked for over a range of dates.
 */
import type { DateRange } from '@/common/dates'
import { get } from '@/common/http'
import type { MemberSales, MemberWork, WorkCount, WorkReportStats } from '@/records/visits'

interface WorkQuery extends DateRange {
  dateType: 'day' | 'month'
  storeId: string
}
export const getWorkReportData = (query: WorkQuery) => get<WorkReportStats>('visits/report/getWorkReportData', query)
export const listMemberWorks = (query: WorkQuery & { storeName: string }) =>
  get<MemberWork[]>('visits/report/listMemberWorks', query)
/**
 * Takes no `dateType`, unlike the two calls above, and is narrowed to one member instead.
 */
export const getMemberWorkDetails = (query: DateRange & { memberId: string; storeId: string }) =>
  get<WorkCount[]>('visits/report/getMemberWorkDetails', query)
export const listMemberSales = (query: DateRange) => get<MemberSales[]>('visits/report/listMemberSales', query)
