import type { PainterHandler, PainterTemplateEntry } from '@/records/board'
import type { OrdersType } from '@/records/orders'
import { goodsNotes } from './goodsNotes'
import { moneyNotes } from './moneyNotes'

/** The templates that come with the app. */
export const PAINTER_TEMPLATES: Record<string, PainterHandler> = { ...goodsNotes, ...moneyNotes }

const entry = (type: PainterTemplateEntry['type'], template: string, name = '默认模板'): PainterTemplateEntry => ({
  name,
  template,
  type,
  imgUrl: `/static/painter/${template}.png`,
})

/** What each kind of document offers; the first one is its default. */
export const PAINTER_TEMPLATE_LIST: PainterTemplateEntry[] = [
  entry('sales', 'default'),
  entry('sales', 'default2', '带单位模板'),
  entry('sales', 'simple', '送货单1'),
  entry('sales', 'basic', '送货单2'),
  entry('sales', 'bhTempl', '布行专用'),
  entry('sales-refund', 'salesRefund'),
  entry('purchase', 'purchaseDefault'),
  entry('purchase-refund', 'purchaseRefund'),
  entry('receipt', 'receiptIndex'),
  entry('payment', 'paymentIndex'),
  entry('dailyacc', 'dailyaccIndex'),
]

/** The template that a company has chosen for a kind. The settings call that of returns by another name. */
export const chosenTemplate = (type: OrdersType, name?: string): string =>
  name && name !== 'refundDefault' ? name : (PAINTER_TEMPLATE_LIST.find((each) => each.type === type)?.template ?? '')
