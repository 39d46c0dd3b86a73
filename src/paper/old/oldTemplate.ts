/*
 * Prints documents with layouts that are functions instead of data. buildRenderData picks one
 * layout by paper and kind of document, then sends each document through prepared before it is
 * drawn, so the layouts work on a copy whose texts have passed harmless and whose goods have
 * passed marked.
 */
import type { OrdersLine, OrdersType } from '@/records/orders'
import type { PrintData, RenderData } from '@/records/print'
import { marked } from '../columns'
import { telephoneText } from '../contact'
import { harmlessData } from './data'
import { goodsReceipt } from './receipt'
import { goodsSheet, labelSheet, moneySheet } from './sheets'

export { getOrdersTypeName } from './data'

/** Layouts that are drawn by code: who has always printed with them may go on. */
export const OLD_TEMPLATE_IDS = ['x58mm', 'x80mm', 'x110mm', 'd76x130mm', 'd100x150mm']

type Draw = (data: PrintData) => RenderData
function layoutOf(id: string, ordersType: string): Draw | undefined {
  if (id === 'x110mm') return ordersType === 'receipt' || ordersType === 'payment' ? moneySheet : goodsSheet
  if (id.startsWith('d')) return (data) => labelSheet(id, data)
  return (data) => goodsReceipt(id, data)
}

function prepared(data: PrintData): PrintData {
  const { ordersDetail, bizInfo, ...others } = harmlessData(data)
  const { telephone } = bizInfo
  return {
    ...others,
    bizInfo: { ...bizInfo, telephone: telephone && telephoneText(others.printSet, telephone) },
    ordersDetail: { ...ordersDetail, orders_goods: ordersDetail.orders_goods?.map(marked) as OrdersLine[] },
  }
}

interface Request {
  templateId: string
  ordersType: OrdersType
  ordersData: PrintData | readonly PrintData[]
}

export const oldTemplate = {
  getTemplate: (templateId: string) => ({ templateId }),
  /** Nothing for templates that are data. */
  buildRenderData({ templateId, ordersType, ordersData }: Request) {
    // The list is asked first because layoutOf has an answer for any id: what is neither x110mm
    // nor begins with d would come out as a receipt.
    const draw = OLD_TEMPLATE_IDS.includes(templateId) && layoutOf(templateId, ordersType)
    if (!draw) return undefined
    // One document and a list of them are treated alike.
    const renderDatas = ([ordersData].flat() as PrintData[]).map((data) => draw(prepared(data)))
    return renderDatas.length ? { template: { templateId }, renderDatas } : undefined
  },
}
