import { deletePrintTemplate, getPrintTemplate, getPrintTemplateList, savePrintTemplate } from '@/api/template'
import { storage } from '@/host'
import { oldTemplate } from '@/paper/old/oldTemplate'
import { PrinterTemplate } from '@/paper/template'
import { TEMPLATE_CATALOGUES, type TemplateCatalogueEntry } from '@/paper/templates/catalogues'
import type { OrdersType } from '@/records/orders'
import type { PrintData, PrintTemplateRecord, RenderData } from '@/records/print'
import type { StoredTemplate } from '@/records/printer'
import { printPictures } from './printPictures'

const REMEMBERED = 'app-print-template'
const GOODS = ['sales', 'sales-refund', 'purchase', 'purchase-refund']

type Template = Required<Pick<PrintTemplateRecord, 'templateId' | 'templateName' | 'templateType'>> & {
  templateData?: PrintTemplateRecord['templateData'] | null
}
interface Build {
  templateId: string
  templateType: string
  ordersType: OrdersType
  ordersData: PrintData
}

const catalogueOf = (type = '') =>
  Object.hasOwn(TEMPLATE_CATALOGUES, type) ? TEMPLATE_CATALOGUES[type as keyof typeof TEMPLATE_CATALOGUES] : undefined
const remembered = (): Record<string, Template> => storage.get(REMEMBERED) || {}

/** Knows where templates live, and what a template makes of a document. */
export const printTemplateService = {
  /** What a document is printed with until somebody has chosen; nothing for kinds without a built-in template. */
  getDefaultTemplate(ordersType: OrdersType): Template | undefined {
    const receipt = { templateType: 'ticket', templateName: '小票x58mm' }
    if (GOODS.includes(ordersType)) return { ...receipt, templateId: 'x58mmV2', templateName: '小票x58mmV2' }
    if (ordersType === 'receipt') return { ...receipt, templateId: 'x58mmReceipt' }
    return ordersType === 'payment' ? { ...receipt, templateId: 'x58mmPayment' } : undefined
  },

  /** The template that this kind of document was last printed with on this phone. */
  getLocalTemplate(ordersType: OrdersType): Template {
    const fallback = { templateId: 'x58mmV2', templateName: '小票x58mmV2', templateType: 'ticket', templateData: null }
    return { ...fallback, ...(remembered()[ordersType] ?? printTemplateService.getDefaultTemplate(ordersType)) }
  },
  setLocalTemplate(ordersType: OrdersType, template: Template): void {
    storage.set(REMEMBERED, { ...remembered(), [ordersType]: template })
  },

  async getTemplate(templateId: string, templateType: string, ordersType: OrdersType): Promise<Template> {
    const catalogue = catalogueOf(templateType)
    const builtIn = await catalogue?.getTemplate(templateId)
    if (builtIn) {
      const entry = (await catalogue!.list()).find(({ value }) => value === templateId)
      return { templateId, templateType, templateName: entry?.name ?? templateId, templateData: builtIn }
    }
    const known = printTemplateService.getLocalTemplate(ordersType)
    if (known.templateId === templateId && known.templateData) return known
    const { data } = await getPrintTemplate(templateId, templateType)
    if (!data._id || !data.data) throw new Error('未找到模板数据')
    return { templateId: data._id, templateName: data.name!, templateType: data.type!, templateData: data.data }
  },

  /** The company's own templates, then the built-in ones, then those that everybody has. */
  async getTemplateList(
    templateType: string,
    ordersType: OrdersType,
  ): Promise<(StoredTemplate | TemplateCatalogueEntry)[]> {
    const builtIn = (await catalogueOf(templateType)?.list()) ?? []
    const { data } = await getPrintTemplateList({ templateType, ordersType })
    const stored = Array.isArray(data) ? data : []
    return [
      ...stored.filter(({ company_id }) => company_id),
      ...builtIn.filter(({ orders_type }) => orders_type.includes(ordersType)),
      ...stored.filter(({ company_id }) => !company_id),
    ]
  },

  async buildRenderData({ templateId, templateType, ordersType, ordersData }: Build): Promise<RenderData[]> {
    const old = oldTemplate.buildRenderData({ templateId, ordersType, ordersData })
    if (old) return old.renderDatas
    const template = await printTemplateService.getTemplate(templateId, templateType, ordersType)
    return new PrinterTemplate({ template: template.templateData!, pictures: printPictures }).getData(ordersData)
  },

  saveTemplate: async (record: Parameters<typeof savePrintTemplate>[0]): Promise<string> =>
    (await savePrintTemplate(record)).data,
  deleteTemplate: deletePrintTemplate,
}
