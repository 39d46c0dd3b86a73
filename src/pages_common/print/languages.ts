import { entryOf } from '@/common/entryOf'
import { OLD_TEMPLATE_IDS } from '@/paper/old/oldTemplate'
import { TEMPLATE_CATALOGUES } from '@/paper/templates/catalogues'
import type { CmdType, RenderData } from '@/records/print'
import type { Template } from './templateService'

const RECEIPTS: CmdType[] = ['esc', 'ym-html']
const LABELS: CmdType[] = ['cpcl', 'tspl']

/** What each kind of printer takes; a picture is a whole sheet of paper. */
const LANGUAGES: Record<string, CmdType[]> = {
  bluetooth: [...RECEIPTS, ...LABELS],
  'lk-cloud-print': ['esc', ...LABELS, 'image'],
  'ym-cloud-print': [...RECEIPTS, 'image'],
  'fe-cloud-print': ['fe-tk', 'fe-tag'],
  'xh-cloud-print': ['xh-tk', 'xh-tag'],
  'cloud-trans': ['image'],
}
const takes = (printerType: string, language: string): boolean =>
  (LANGUAGES[printerType] ?? LANGUAGES.bluetooth!).includes(language as CmdType)

/** Whether a printer takes these pages. Until there is one, it is thought of as near. */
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
