import type { Store } from '@/records/store'

/** What a customer's record holds before anybody has filled it in: a new one, and an old one that lacks a later field. */
export const emptyStore = () =>
  ({
    contact: '',
    telephone: '',
    address: '',
    state: 1,
    remark: '',
    imgs: [],
    sale_grade: 0,
    sale_discount_rate: '',
    max_debt_amount: '',
    area_ids: [],
    location: '',
    identity: {},
  }) satisfies Partial<Store>
