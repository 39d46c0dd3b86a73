/*
 * Finds the templates for a kind of document and builds a board with the chosen one. Templates
 * come from two sources: those built into the app, and the company's own, which are requested and
 * kept for a while. A board is built on the device when the app knows the template, otherwise by a
 * request.
 */
import { buildPicture, listPictureTemplates } from '@/api/painter'
import { entryOf } from '@/common/entryOf'
import { PAINTER_TEMPLATE_LIST, PAINTER_TEMPLATES } from '@/paper/board'
import type { PainterBoard, PainterOptions, PainterTemplateEntry } from '@/records/board'
import type { OrdersType } from '@/records/orders'
import type { PrintData } from '@/records/print'
import { appStore } from '@/store'

/**
 * Milliseconds, so three minutes; after that the next call asks again.
 */
const LIFETIME = 180_000
/** The companies' own templates, by company and kind. */
const kept = new Map<string, { list: Promise<PainterTemplateEntry[]>; ends: number }>()

function ownTemplates(ordersType: OrdersType, companyId: string): Promise<PainterTemplateEntry[]> {
  const key = `${companyId} ${ordersType}`
  const known = kept.get(key)
  if (known && known.ends > Date.now()) return known.list
  const list = listPictureTemplates(ordersType, companyId)
  // The promise is kept, not its result, so calls that come while the request is under way share
  // it.
  kept.set(key, { list, ends: Date.now() + LIFETIME })
  // A failed request is forgotten, so the next call tries again; the present caller still receives
  // the error through the returned promise.
  list.catch(() => kept.delete(key))
  return list
}

/** Which templates a kind of document offers, and the board that a document gives with one of them. */
export const painterService = {
  builtIn: (ordersType: OrdersType): PainterTemplateEntry[] =>
    PAINTER_TEMPLATE_LIST.filter(({ type }) => type === ordersType),

  async getTemplateList(ordersType: OrdersType): Promise<PainterTemplateEntry[]> {
    // Built-in templates come first. A failed request for the others rejects the whole list. The
    // use of "this" requires a call on painterService itself.
    return [...this.builtIn(ordersType), ...(await ownTemplates(ordersType, appStore.companyId))]
  },

  async getTemplateData(template: string, data: PrintData, options: PainterOptions = {}): Promise<PainterBoard> {
    const handler = entryOf(PAINTER_TEMPLATES, template)
    const { companyId } = appStore
    const built = await (handler ? handler.build(data, options) : buildPicture({ template, companyId, data, options }))
    // An answer without a board becomes an error whose text is written for the user.
    if (!built.data) throw new Error('模板没有内容，请选择其他模板')
    return built.data
  },
}
