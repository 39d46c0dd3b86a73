import { entryOf } from '@/common/entryOf'
import { cloudPrinterOf } from '@/common/printers'
import { OLD_TEMPLATE_IDS } from '@/paper/old/oldTemplate'
import { TEMPLATE_CATALOGUES } from '@/paper/templates/catalogues'
import type { CmdType, RenderData } from '@/records/print'
import type { Template } from './templateService'

/** What printers take that no maker's cloud reaches; a picture is a whole sheet of paper. */
const LANGUAGES: Record<string, readonly CmdType[]> = {
  bluetooth: ['esc', 'ym-html', 'cpcl', 'tspl'],
  'cloud-trans': ['image'],
}
/** Until there is a printer, it is thought of as near. One of an unknown kind would print commands as letters. */
function takes(printerType: string, language: string): boolean {
  const type = printerType || 'bluetooth'
  const languages = cloudPrinterOf(type)?.languages ?? entryOf(LANGUAGES, type) ?? []
  return languages.includes(language as CmdType)
}

/** Whether a printer takes these pages. */
export const suits = (pages: readonly RenderData[], printerType = ''): boolean =>
  pages.every(({ commandData }) => takes(printerType, commandData.type))

export const catalogueOf = (type = '') => entryOf(TEMPLATE_CATALOGUES, type)

/** Whether a printer takes what a template makes. */
export async function isFor({ templateId, templateType, templateData }: Template, printerType = ''): Promise<boolean> {
  const pages = (await catalogueOf(templateType)?.getTemplate(templateId)) ?? templateData
  if (pages) return [pages].flat().every(({ cmdType }) => takes(printerType, cmdType))
  if (!OLD_TEMPLATE_IDS.includes(templateId)) return takes(printerType, 'image')
  return takes(printerType, templateId === 'x58mm' || templateId === 'x80mm' ? 'esc' : 'cpcl')
}
