import { PAINTER_TEMPLATE_LIST, PAINTER_TEMPLATES } from '@/paper/board'
import type { PainterBoard, PainterOptions, PainterTemplateEntry } from '@/records/board'
import type { OrdersType } from '@/records/orders'
import type { PrintData } from '@/records/print'

/** Which templates a kind of document offers, and the board that a document gives with one of them. */
export const painterService = {
  async getTemplateList(ordersType: OrdersType): Promise<PainterTemplateEntry[]> {
    return PAINTER_TEMPLATE_LIST.filter(({ type }) => type === ordersType)
  },
  async getTemplateData(template: string, printData: PrintData, options: PainterOptions = {}): Promise<PainterBoard> {
    const handler = PAINTER_TEMPLATES[template]
    if (!handler) throw new Error('没有这个模板，请选择其他模板')
    return (await handler.build(printData, options)).data
  },
}
