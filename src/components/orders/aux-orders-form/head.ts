import { cent2yuan } from '@/common/money'
import { guid } from '@/common/text'
import type { Orders, OrdersData, OrdersFee, OrdersIdentify, OrdersParty } from '@/records/orders'

/** What a form knows of its document, beside the lines. */
export interface FormData {
  orders_date: number
  orders_no: string
  party_id: string
  party: OrdersParty
  remark: string
  create_remark: string
  create_uname: string
  orders_identifys: OrdersIdentify[]
  rel_orders_id: string
  rel_orders?: Orders['rel_orders']
  reason_type: number
  reason_content: string
  orders_extend_fees: OrdersFee[]
  orders_extend_fee: number
  /** On the whole order, as typed, in yuan. */
  discount: string | number
  /** When the loaded record was last changed. */
  update_time?: number
  new_id: string
  /** Names this form: what it has saved without hearing of it is still its own. */
  entry_id: string
}

export const newForm = (maker = '', reason = 0): FormData => ({
  orders_date: Date.now(),
  orders_no: '',
  party_id: '',
  party: { name: '', contact: '', telephone: '', address: '' },
  remark: '',
  create_remark: '',
  create_uname: maker,
  orders_identifys: [],
  rel_orders_id: '',
  reason_type: reason,
  reason_content: '',
  orders_extend_fees: [],
  orders_extend_fee: 0,
  discount: '',
  new_id: guid(),
  entry_id: guid(),
})

/** A record, a draft or a held document; what it lacks stays as in the empty form. */
export const headOf = (data: OrdersData & Partial<Orders>, side: 'store' | 'supplier', empty: FormData): FormData => ({
  ...empty,
  orders_date: data.orders_date || empty.orders_date,
  orders_no: data.orders_no ?? '',
  party_id: data[`${side}_id`] ?? '',
  party: data[side] ?? empty.party,
  remark: data.remark || data.orders_remark || '',
  create_remark: data.create_remark ?? '',
  create_uname: data.create_uname || empty.create_uname,
  orders_identifys: data.orders_identifys ?? [],
  rel_orders_id: data.rel_orders_id ?? '',
  rel_orders: data.rel_orders,
  reason_type: data.reason_type ?? empty.reason_type,
  reason_content: data.reason_content ?? '',
  orders_extend_fees: data.orders_extend_fees ?? [],
  orders_extend_fee: data.orders_extend_fee ?? 0,
  discount: data.orders_discount_money ? cent2yuan(data.orders_discount_money) : '',
  update_time: data.update_time,
  new_id: data.new_id || empty.new_id,
  entry_id: data.entry_id || empty.entry_id,
})
