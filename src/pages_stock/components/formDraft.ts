import { watch } from 'vue'
import { draftMixin } from '@/app/draftMixin'
import { errorRegistry, type ApiReply } from '@/common/http'
import { guid } from '@/common/text'
import { messages, pages } from '@/host'
import type { GoodsRow } from '@/records/selected'

// The form asks instead.
errorRegistry.register('saved-already', () => {})

interface Table {
  getDraft(): GoodsRow[]
  initData(rows: readonly GoodsRow[]): void
}

/** By its own id a document is known when it is sent once more. */
export interface NewDocument {
  new_id: string
}

interface Form<T> {
  /** "invetak", and what people call it: 盘点单. */
  kind: string
  name: string
  order: T
  origin?: string
  /** Where the saved document can be looked at. */
  page(id: string): string
  table(): Table | null | undefined
}

/** A form about stock that was left with lines in it comes back as it was, with what the books said then. */
export function formDraft<T extends NewDocument>({ kind, name, order, origin = '', page, table }: Form<T>) {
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
    } else if (isGone) draft.setAside(found).giveBack()
    else draft.drop()
    return confirmed
  }

  /** Whoever sends the form again now has read that it will be another document. */
  let isTold = false
  /**
   * An earlier try has got through though nobody heard of it, and has moved goods: what was changed since can't go into
   * that document. Until it is sent again the form keeps the id, so that whoever takes up its draft is told as well.
   */
  async function tellSaved({ data }: ApiReply<{ id: string; no: string; isVoided: boolean }>): Promise<void> {
    isTold = true
    const { confirmed } = await messages.ask({
      title: '该单据已保存过',
      content: data.isVoided
        ? `${name}${data.no}已作废。如需重新保存，请再次提交。`
        : `${name}${data.no}已保存，之后修改的内容没有保存。请先核对，再次提交会另存一单。`,
      confirmText: '查看单据',
      cancelText: '关闭',
    })
    if (confirmed) void pages.push(page(data.id))
  }

  /** Sends the form; what has arrived is not unfinished any more. */
  async function save<Reply>(send: () => Promise<Reply>): Promise<Reply> {
    if (isTold) order.new_id = guid()
    isTold = false
    const reply = await send().catch((failure) => {
      if (failure.code === 'saved-already') void tellSaved(failure)
      throw failure
    })
    draft.finish()
    return reply
  }
  return { offer, saveSoon: draft.saveSoon, save }
}
