import { get, post } from '@/common/http'
import type {
  Account,
  AccountMonthStats,
  AccountStats,
  AccTransfer,
  DailyAccount,
  SettleData,
  SettleKind,
  Settlement,
  SettleOrders,
  Subject,
} from '@/records/settle'

type Quiet = { hideLoading?: boolean }

/** What can be done with every document of money, under its own name. */
const moneyApi = <T>(actions: string) => ({
  listOrders: (query: object, options?: Quiet) =>
    get<{ data: T[]; total: number }>(`finance/${actions}/listOrders`, query, options),
  getOrders: (ordersId: string) => get<T>(`finance/${actions}/getOrders`, { ordersId }),
  approvedOrders: (ordersId: string) => post(`finance/${actions}/approvedOrders`, { ordersId }),
  /** Voids it as it was seen: one that a colleague has approved since stays. */
  deleteOrders: (ordersId: string, state?: number) => post(`finance/${actions}/deleteOrders`, { ordersId, state }),
})

const settleApiOf = (kind: SettleKind) => ({
  ...moneyApi<SettleOrders>(kind),
  createOrders: (data: SettleData) => post<string>(`finance/${kind}/createOrders`, { data }, { saves: 'new' }),
  /** Uses an advance up over the party's open orders, or `money` of it. */
  chargeOffOrders: (ordersId: string, money?: number) => post(`finance/${kind}/chargeOffOrders`, { ordersId, money }),
})
const apis = { receipt: settleApiOf('receipt'), payment: settleApiOf('payment'), chargeoff: settleApiOf('chargeoff') }

/** What receipts, payments and charge-offs have alike: `settleApi('receipt').getOrders(id)`. */
export const settleApi = (kind: SettleKind) => apis[kind]

/** The receipts, payments and charge-offs with these ids. */
export const listSettlements = (query: { ordersIds?: readonly string[]; dateSort?: 'asc' | 'desc' }, options?: Quiet) =>
  get<{ data: Settlement[]; total: number }>('finance/settle/listOrders', query, options)

export const dailyApi = {
  ...moneyApi<DailyAccount>('dailyacc'),
  createOrders: (data: object, type: string) =>
    post<string>('finance/dailyacc/createOrders', { data, type, ordersId: '' }, { saves: 'new' }),
}
export const transferApi = {
  ...moneyApi<AccTransfer>('transfer'),
  saveOrders: (data: object) => post<string>('finance/transfer/saveOrders', { data, ordersId: '' }, { saves: 'new' }),
}

export const listAccount = (query: { showBalance?: true } = {}) => get<Account[]>('finance/account/listAccount', query)
export const getAccount = (id: string) => get<Account>('finance/account/getAccount', { id })
export const getAccountStats = (id: string) => get<AccountStats>('finance/account/getAccountStats', { id })
export const listAccountMonths = (query: { accId: string; startDay: number; endDay: number }) =>
  get<AccountMonthStats[]>('finance/account/listAccountDateGroupData', { ...query, dateType: 'month' })
/** The balance is the wanted one of today, under its name on the wire. */
export const saveAccount = (
  data: { accid: string; accno: string; accname: string; beigin_balance: number; old_balance?: number },
  id?: string,
) => post('finance/account/saveAccount', { data, id }, { saves: id ? '' : 'new' })
export const deleteAccount = (id: string) => post('finance/account/deleteAccount', { id })
export const modifyAccountBalance = (
  data: { name: string; old_balance: number; balance: number; remark: string },
  id: string,
) => post('finance/account/modifyAccountBalance', { data, id })

export const listSubject = (type = 'incomepay') => get<Subject[]>('finance/subject/listSubject', { type, tree: true })
export const saveSubject = (data: Partial<Subject> & { name: string; pid: string }, id?: string) =>
  post('finance/subject/saveSubject', { data: { ...data, type: 'incomepay' }, id })
export const deleteSubject = (id: string) => post('finance/subject/deleteSubject', { id })
