import { common } from '@/common/common'
import { printUtils } from '@/paper/formatters'
import type { LaidElement, PrintElement, PrintPanel } from '@/records/print'

/** Every element gets a name, which the laid out page repeats: changes are made to what is stored, not to its picture. */
export function nameElements(elements: readonly PrintElement[] = []): void {
  for (const element of elements) {
    element.elId = common.randomStr(8)
    nameElements(element.children)
  }
}

/** The list in which an element lies, and its place there. */
export function placeOf(elements: PrintElement[], elId: string): { list: PrintElement[]; place: number } | undefined {
  const place = elements.findIndex((element) => element.elId === elId)
  if (place >= 0) return { list: elements, place }
  for (const { children } of elements) {
    const found = children && placeOf(children, elId)
    if (found) return found
  }
  return undefined
}

/** What a view holds, but the page doesn't show: it is switched off, and may be wanted again. */
export function hiddenIn(stored: PrintElement | undefined, { children: laid = [] }: LaidElement): LaidElement[] {
  const hidden = (stored?.children ?? []).filter(({ elId }) => !laid.some((child) => child.elId === elId))
  return hidden.map((child) => ({ ...child, visible: false }) as LaidElement)
}

/** The edited page in first place, as it is stored; the others are not shown in the editor, and stay. */
export function storedForm([edited, ...others]: PrintPanel[]): PrintPanel | PrintPanel[] {
  const clean = printUtils.formatTemplate(structuredClone(edited!))
  return others.length ? [clean, ...others] : clean
}
