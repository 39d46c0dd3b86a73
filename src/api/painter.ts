import { cloud } from '@/host'
import type { PainterBoard, PainterOptions, PainterTemplateEntry } from '@/records/board'
import type { PrintData } from '@/records/print'

const painter = () => cloud.object('tessel-painter')

/** Lays a document out with a template that the company has of its own. */
export const buildPicture = (query: {
  template: string
  companyId: string
  data: PrintData
  options: PainterOptions
}): Promise<{ data?: PainterBoard }> => painter().build!(query)

/** The picture templates that the company has of its own. */
export const listPictureTemplates = async (ordersType: string, companyId: string): Promise<PainterTemplateEntry[]> =>
  (await painter().getTemplates!({ ordersType, companyId })).data

/** Where the file of a typeface lies that phones don't know. */
export const getFontAddress = async (fontName: string, companyId: string): Promise<string> =>
  (await painter().getFontInfo!({ fontName, companyId })).url
