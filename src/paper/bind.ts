import type { PrintData, PrintElement } from '@/records/print'
import { callFunction } from './formatters'
import { isPrintable } from './gb18030'
import { valueAt } from './valueAt'

/** How outside text stands on paper: whether it may break lines, and whether "<CUT>" would be a command there. */
export interface Writing {
  breaks?: boolean
  markup?: boolean
}

const PLAIN = /^[ -;=-~\u4e00-\u9fa5\u3000-\u3002\uff01-\uff5e]*$/
const NEIGHBOURS: Record<string, string> = { '×': 'x', '·': '.', '±': '+-', '÷': '/', '¥': '￥', '£': '￡' }

/** One column, whatever printers make of the sign: they print "×" two columns wide, and the line gets too long. */
function neighbour(character: string): string {
  const known = NEIGHBOURS[character] ?? character.normalize('NFKD')[0]!
  return known.charCodeAt(0) < 0x80 || known.charCodeAt(0) > 0xff ? known : ' '
}

/** "1½寸" is "1 1/2寸", and "Ø8" is "φ8": half a number would be another one. */
const inFigures = (text: string): string =>
  text
    .replace(/(\d?)([¼-¾⅐-⅞])/g, (_, whole: string, part: string) => {
      const figures = part.normalize('NFKD').replace('\u2044', '/')
      return whole ? `${whole} ${figures}` : figures
    })
    .replace(/\u2212/g, '-')
    .replace(/[Øø⌀]/g, 'φ')

/**
 * Names, addresses and remarks come from anywhere: none of their characters may act as a command of the printer, and what
 * no printer has becomes a blank of the same width.
 */
export function harmless(text: string, { breaks, markup }: Writing = {}): string {
  if (PLAIN.test(text)) return text
  let result = ''
  for (const character of inFigures(text).replace(/\r\n?/g, '\n').replaceAll('°C', '℃')) {
    const unit = character.charCodeAt(0)
    if (character === '\n') result += breaks ? '\n' : ' '
    else if (character === '\t') result += ' '
    else if (unit < 0x20 || (unit >= 0x7f && unit < 0xa0)) continue
    else if (unit < 0x80) result += character
    else if (unit <= 0xff) result += neighbour(character)
    else result += character.length === 1 && isPrintable(unit) ? character : '\u3000'
  }
  return markup ? result.replace(/<(?=\/?[a-z])/gi, '＜') : result
}

export interface Binding {
  /** Nothing becomes the empty text. */
  value: any
  visible: boolean
}
interface Wanted extends Writing {
  /** Some kinds print whatever their record says of it. */
  alwaysVisible?: boolean
}

/** Fills an element from the document. What the template itself says stays as it is. */
export function bind(element: PrintElement, data: PrintData, parent: unknown, wanted: Wanted = {}): Binding {
  const { label = '', text = '', field, formatter, visibleFormatter, visible = true } = element
  const found = valueAt(data, field)
  const isOwn = found === undefined || found === null
  let value: any = isOwn ? text : found
  if (formatter) value = callFunction(formatter, label, value, element, data, parent)
  if (typeof value === 'string' && (!isOwn || formatter)) value = harmless(value, wanted)
  const isShown =
    wanted.alwaysVisible ||
    (visibleFormatter ? !!callFunction(visibleFormatter, label, value, element, data, parent) : visible !== false)
  // Without the sum its caption says nothing.
  const isHidden = found === '' && /_money$/.test(field ?? '')
  return { value: value ?? '', visible: isShown && !isHidden }
}

/** A caption and what it is about: "日期：2027-01-02". */
export const captioned = ({ label = '', hideLabel }: PrintElement, value: unknown): string =>
  hideLabel || !label ? String(value) : `${label}：${value as string}`
