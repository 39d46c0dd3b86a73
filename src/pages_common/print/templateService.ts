import {
  buildPrintRenderData,
  deletePrintTemplate,
  getPrintTemplate,
  getPrintTemplateList,
  savePrintTemplate,
} from '@/api/template'
import { isTradeKind } from '@/common/orders/kinds'
import { cloudPrinterOf } from '@/common/printers'
import { storage } from '@/host'
import { oldTemplate } from '@/paper/old/oldTemplate'
import { PrinterTemplate } from '@/paper/template'
import type { OrdersType } from '@/records/orders'
import type { PrintData, PrintPanel, RenderData } from '@/records/print'
import type { Printer, StoredTemplate } from '@/records/printer'
import { catalogueOf, isFor } from './languages'
import { printPictures } from './printPictures'
import { sheetPictures } from './sheets'

const REMEMBERED = 'app-print-template'

/** Computers in the shop print on what lies in their own printers. */
const OFFICE = ['cloud-trans', 'cn-print', 'cn-cloud-print']
/** The kind of printer that templates are kept for. */
export const templatePrinter = (printerType = ''): string =>
  cloudPrinterOf(printerType)?.own ? printerType : 'bluetooth'

export interface Template {
  templateId: string
  templateName: string
  templateType: string
  /** Its pages, while they are at hand. */
  templateData?: PrintPanel | PrintPanel[]
  /** The company has made it itself. */
  isOwn?: boolean
}
export interface TemplateListItem extends Template {
  group: string
}
interface Build {
  template: Template
  ordersType: OrdersType
  ordersData: PrintData
  printerType?: string
}

const itemOf = ({ _id, name, type, data, group = '默认', company_id }: StoredTemplate): TemplateListItem => ({
  ...{ templateId: _id, templateName: name, templateType: type, templateData: data },
  ...{ group, isOwn: !!company_id },
})
const fail = (text: string): never => {
  throw new Error(text)
}
/** By kind of document and printer, "sales@960123"; by kind alone what was chosen before there was a printer. */
const remembered = (): Record<string, Template> => storage.get(REMEMBERED) || {}
/** Each printer of a box or a computer is one of its own: labels may lie in the next. */
const placeOf = (ordersType: OrdersType, { deviceId }: Partial<Printer>): string =>
  deviceId ? `${ordersType}@${deviceId}` : ordersType

/** Knows where templates live, and what a template makes of a document. */
export const printTemplateService = {
  /** What a document is printed with until somebody has chosen; nothing for kinds without a built-in template. */
  getDefaultTemplate(ordersType: OrdersType, printerType = ''): Template | undefined {
    if (OFFICE.includes(printerType)) {
      // Sheets show goods.
      if (!isTradeKind(ordersType)) return undefined
      return { templateType: 'standard', templateName: 'A4(标准)', templateId: 'a4' }
    }
    const own = cloudPrinterOf(printerType)?.own
    if (own) {
      const kind = { receipt: 'Receipt', payment: 'Payment' }[ordersType as string] ?? ''
      if (!kind && !isTradeKind(ordersType)) return undefined
      return { templateType: 'ticket', templateName: `${own.name}x58mm`, templateId: `${own.code}58mm${kind}` }
    }
    const receipt = { templateType: 'ticket', templateName: '小票x58mm' }
    if (isTradeKind(ordersType)) return { ...receipt, templateId: 'x58mmV2', templateName: '小票x58mmV2' }
    if (ordersType === 'receipt') return { ...receipt, templateId: 'x58mmReceipt' }
    return ordersType === 'payment' ? { ...receipt, templateId: 'x58mmPayment' } : undefined
  },

  /** What this kind of document was last printed with on this printer. */
  getLocalTemplate(ordersType: OrdersType, printer: Partial<Printer>): Template {
    const known = remembered()
    const { getDefaultTemplate } = printTemplateService
    return {
      ...{ templateId: 'x58mmV2', templateName: '小票x58mmV2', templateType: 'ticket' },
      ...(known[placeOf(ordersType, printer)] ??
        known[ordersType] ??
        getDefaultTemplate(ordersType, printer.type) ??
        getDefaultTemplate(ordersType)),
    }
  },
  /** Without its pages: an administrator may change them, and everybody's next print is to have them. */
  setLocalTemplate(
    ordersType: OrdersType,
    { templateData: _, ...template }: Template,
    printer: Partial<Printer>,
  ): void {
    // What was chosen without a printer belongs to the first one.
    const { [ordersType]: __, ...known } = remembered()
    storage.set(REMEMBERED, { ...known, [placeOf(ordersType, printer)]: template })
  },
  /** What has been deleted is looked for no more. */
  forgetTemplate(id: string): void {
    storage.set(
      REMEMBERED,
      Object.fromEntries(Object.entries(remembered()).filter(([, { templateId }]) => templateId !== id)),
    )
  },

  /** What a printer can print: the company's own templates, then the built-in ones, then those that everybody has. */
  async getTemplateList(templateType: string, ordersType: OrdersType, printerType = ''): Promise<TemplateListItem[]> {
    const { data } = await getPrintTemplateList({ templateType, ordersType })
    const stored = (Array.isArray(data) ? data : []).map(itemOf)
    const builtIn = ((await catalogueOf(templateType)?.list()) ?? [])
      .filter(({ orders_type }) => orders_type.includes(ordersType))
      .map(({ value, name, type, group = '默认' }) => ({
        ...{ templateId: value, templateName: name, templateType: type },
        ...{ group, isOwn: false },
      }))
    const all = [...stored.filter(({ isOwn }) => isOwn), ...builtIn, ...stored.filter(({ isOwn }) => !isOwn)]
    const fitting = await Promise.all(all.map((template) => isFor(template, printerType)))
    return all.filter((_, place) => fitting[place])
  },

  async getTemplate({ templateId, templateType, templateData }: Template): Promise<PrintPanel | PrintPanel[]> {
    const known = (await catalogueOf(templateType)?.getTemplate(templateId)) ?? templateData
    return known ?? (await getPrintTemplate(templateId, templateType)).data.data ?? fail('未找到模板数据')
  },

  async buildRenderData({ template, ordersType, ordersData, printerType = '' }: Build): Promise<RenderData[]> {
    const { templateId, templateType } = template
    const old = oldTemplate.buildRenderData({ templateId, ordersType, ordersData })
    if (old) return old.renderDatas
    if (templateType === 'standard') return sheetPictures({ templateId, ordersType, ordersData, printerType })
    const pages = await printTemplateService.getTemplate(template)
    if ([pages].flat()[0]?.serverMode) {
      return (await buildPrintRenderData({ templateId, templateType, ordersType, ordersData })).data
    }
    return new PrinterTemplate({ template: pages, pictures: printPictures }).getData(ordersData)
  },

  saveTemplate: async (record: Parameters<typeof savePrintTemplate>[0]): Promise<string> =>
    (await savePrintTemplate(record)).data,
  deleteTemplate: deletePrintTemplate,
}
