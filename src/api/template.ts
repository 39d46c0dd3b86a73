/*
 * Wraps the calls that list, read, save and delete print templates, and the one that has a
 * document laid out. They all pass the same request target.
 */
import { get, post } from '@/common/http'
import type { OrdersType } from '@/records/orders'
import type { PrintData, PrintPanel, PrintTemplateRecord, RenderData } from '@/records/print'
import type { StoredTemplate } from '@/records/printer'

/**
 * Goes in as the request options of each call below; a new call must pass it too, or it won't be
 * sent to this target.
 */
const target = { target: 'tessel-printer' }

/** The company's own templates and those that everybody has, of one type. */
export const getPrintTemplateList = (query: { templateType: string; ordersType?: string; printerType?: string }) =>
  get<StoredTemplate[]>('template/getTemplateList', query, target)
export const getPrintTemplate = (templateId: string, templateType?: string) =>
  get<Partial<StoredTemplate>>('template/getTemplate', { templateId, templateType }, target)

interface Build {
  templateId: string
  templateType: string
  ordersType: OrdersType
  ordersData: PrintData
}
/** For templates that only the backend lays out. */
export const buildPrintRenderData = (query: Build) => post<RenderData[]>('template/buildRenderData', query, target)

/**
 * The layout travels as `data` instead of `templateData`, and may be one panel or a list of them.
 */
export interface SavedTemplate extends Omit<PrintTemplateRecord, 'templateData'> {
  ordersType: string[]
  printerType: string
  data: PrintPanel | PrintPanel[]
}
export const savePrintTemplate = (record: SavedTemplate) => post<string>('template/saveTemplate', record, target)
export const deletePrintTemplate = (templateId: string) => post('template/deleteTemplate', { templateId }, target)
