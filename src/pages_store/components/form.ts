import { emptyStore } from '@/common/emptyStore'
import { cent2yuan, yuan2cent } from '@/common/money'
import type { Store } from '@/records/store'

/** A customer as his form holds him: the credit limit in yuan, the discount as typed. */
export type StoreForm = Omit<
  Store,
  '_id' | 'create_uid' | 'is_common' | 'create_time' | 'is_top' | 'last_visit_date' | 'cates_names' | 'tags' | 'tag_ids'
> & { tags: { _id: string; name: string }[] }

export const newForm = (create_uname = ''): StoreForm => ({
  ...emptyStore(),
  name: '',
  area_names: [],
  cate_ids: [],
  cate_names: [],
  tags: [],
  create_mid: '',
  create_uname,
})

export function formOf(store: Store): StoreForm {
  const form = newForm()
  for (const key of Object.keys(form) as (keyof StoreForm)[]) Object.assign(form, { [key]: store[key] })
  return {
    ...form,
    update_time: store.update_time,
    sale_discount_rate: store.sale_discount_rate || '',
    max_debt_amount: cent2yuan(store.max_debt_amount || 0),
    tags: store.tag_ids.map((_id, place) => ({ _id, name: store.tags[place]! })),
  }
}

/** A discount lies between 0.1 and 9.9 tenths: 12 becomes 9.9. What is no number, or 0, stays as typed. */
export function normalRate(typed: number | string): number | string {
  const rate = Number(typed)
  if (!rate) return typed
  if (rate < 0) return 0.1
  return Math.min(Number(rate.toFixed(2)), 9.9)
}

/** What is sent. */
export function recordOf({ tags, ...form }: StoreForm) {
  return {
    ...form,
    sale_discount_rate: normalRate(form.sale_discount_rate),
    max_debt_amount: Number(form.max_debt_amount) ? yuan2cent(form.max_debt_amount) : form.max_debt_amount && 0,
    area_id: form.area_ids.at(-1) ?? '',
    tag_ids: tags.map(({ _id }) => _id),
    tags: tags.map(({ name }) => name),
  }
}
