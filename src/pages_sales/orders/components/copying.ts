import { common } from '@/common/common'
import { device } from '@/host'
import type { OrdersParty } from '@/records/orders'

export const copy = (text: string): Promise<void> =>
  device.copy(text).then(
    () => common.msg('复制完成'),
    () => common.msg('复制失败，请重试'),
  )

/** For the courier's own form. */
export const copyCustomer = ({ name = '', address = '', telephone = '' }: Partial<OrdersParty> = {}): Promise<void> =>
  copy(`客户：${name} 、地址：${address} 、电话：${telephone}`)
