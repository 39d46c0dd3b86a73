/*
 * Copies texts with one fixed success message; customer fields that are missing are written as
 * empty text.
 */
import { copyText } from '@/common/copyText'
import type { OrdersParty } from '@/records/orders'

export const copy = (text: string): Promise<boolean> => copyText(text, '复制完成')

/** For the courier's own form. */
export const copyCustomer = ({ name = '', address = '', telephone = '' }: Partial<OrdersParty> = {}) =>
  copy(`客户：${name} 、地址：${address} 、电话：${telephone}`)
