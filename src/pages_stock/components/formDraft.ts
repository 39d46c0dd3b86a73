import { watch } from 'vue'
import { draftMixin } from '@/app/draftMixin'
import type { GoodsRow } from '@/records/selected'

interface Table {
  getDraft(): GoodsRow[]
  initData(rows: readonly GoodsRow[]): void
}

interface Form<T> {
  /** "invetak", and what people call it: 盘点单. */
  kind: string
  name: string
  order: T
  origin?: string
  table(): Table | null | undefined
}

/** A form about stock that was left with lines in it comes back as it was, with what the books said then. */
export function formDraft<T extends object>({ kind, name, order, origin = '', table }: Form<T>) {
  const draft = draftMixin<{ order: T; orders_goods: GoodsRow[] }>({
    kind,
    origin: () => origin,
    read: () => ({ ordersId: '', data: { order, orders_goods: table()?.getDraft() ?? [] } }),
  })
  watch(order, draft.saveSoon)

  /** Offers what was left behind; answers whether it stands in the form now. */
  async function offer(): Promise<boolean> {
    const found = await draft.find()
    if (!found) return false
    const { order: kept, orders_goods } = found.data
    const content = `还有${orders_goods.length}种商品未保存，是否继续？`
    const { confirmed, isGone } = await draft.ask({ title: `发现未完成的${name}`, content })
    if (confirmed) {
      Object.assign(order, kept)
      table()?.initData(orders_goods)
    } else if (isGone) draft.giveBack()
    else draft.drop()
    return confirmed
  }
  return { offer, saveSoon: draft.saveSoon, finish: draft.finish }
}
