/*
 * Wraps the calls for the user's own profile, companies, signatures and addresses. Fetching a
 * company is the special case: as a switch or a quiet refresh it sets `retry` to 0, and the quiet
 * one also carries a signal that is already aborted.
 */
import { get, post } from '@/common/http'
import type { CompanyInfo, Signature, UserInfo } from '@/records/session'
import type { AddressForm, UserAddress } from '@/records/shop'

/**
 * Both parts may be missing, so a caller must test for each before using it.
 */
export const getUserLoginInfo = () => get<{ userInfo?: UserInfo; companyInfo?: CompanyInfo }>('user/getUserLoginInfo')
export const getUserInfo = () => get<UserInfo>('user/getUserInfo')
export const updateUserInfo = (data: Partial<UserInfo>) => post<{ updated: number }>('user/updateUserInfo', data)
/** Asked again by itself, it tells nobody of a dead line. */
export const getUserCompany = (companyId: string, setDefault?: boolean, isQuiet = false) =>
  get<CompanyInfo>(
    'user/getUserCompany',
    { companyId, ...(setDefault && { setDefault }) },
    // A switch holds the whole app: it had better fail soon.
    { retry: setDefault || isQuiet ? 0 : undefined, ...(isQuiet && { until: AbortSignal.abort() }) },
  )
/**
 * Typed with three fields only; the rest of a company's data, such as its permissions, has to come
 * from `getUserCompany`.
 */
export const getUserCompanys = () => get<Pick<CompanyInfo, '_id' | 'name' | 'role_name'>[]>('user/getUserCompanys')

export const listSign = (paging: object) => get<{ data: Signature[]; total: number }>('user/listSign', paging)
export const saveSign = (signUrl: string) => post('user/saveSign', { data: { signUrl } })
export const setDefaultSign = (signId: string) => post('user/setDefaultSign', { signId })
export const deleteSign = (signId: string) => post('user/deleteSign', { signId })

export const listAddress = (query: object) => get<UserAddress[]>('user/listAddress', query)
/** Without an id a new one. */
export const saveAddress = (data: AddressForm, addrId: string) =>
  post('user/saveAddress', { data, addrId }, { saves: addrId || 'new' })
export const deleteAddress = (addrId: string) => post('user/deleteAddress', { addrId })
