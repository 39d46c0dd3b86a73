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
/** What looks like a sign that no printer has, or stands in one column where printers would take two. */
const PLAINER: Record<string, string> = {
  ...{ '×': 'x', '✕': 'x', '✖': 'x', '╳': 'x', '⨯': 'x', '·': '.', '•': '.', '±': '+-', '÷': '/', '\u2044': '/' },
  ...{ '\u2212': '-', Ø: 'φ', ø: 'φ', '∅': 'φ', '⌀': 'φ', '°': '度', '¥': '￥', '£': '￡', '✓': '√', '✔': '√' },
}
const INVISIBLE = /[\p{Cf}\p{M}\p{Default_Ignorable_Code_Point}]/u
/** Printers have these two columns wide, and a line with them would get too long. */
const isNarrow = (unit: number): boolean => unit >= 0x80 && unit <= 0xff
const isKnown = (text: string): boolean =>
  Array.from(text).every(
    (sign) => sign.length === 1 && !isNarrow(sign.charCodeAt(0)) && isPrintable(sign.charCodeAt(0)),
  )

/** What printers make of a sign: "㎥" is "m3", and one that has no plain form leaves a blank of its width. */
function plainOf(sign: string): string {
  if (isKnown(sign)) return sign
  if (INVISIBLE.test(sign)) return ''
  const plain = Array.from(sign.normalize('NFKC'), (part) => PLAINER[part] ?? part).join('')
  // "é" without its accent can still be read.
  return [plain, plain.normalize('NFKD')[0]!].find(isKnown) ?? (isNarrow(sign.charCodeAt(0)) ? ' ' : '\u3000')
}

/**
 * Names, addresses and remarks come from anywhere: none of their characters may act as a command of the printer, and what
 * no printer has becomes what it looks like.
 */
export function harmless(text: string, { breaks, markup }: Writing = {}): string {
  if (PLAIN.test(text)) return text
  const signs = text
    .normalize('NFC')
    .replace(/\r\n?|[\u2028\u2029]/g, '\n')
    .replaceAll('°C', '℃')
  let result = ''
  for (const sign of signs) {
    const unit = sign.charCodeAt(0)
    if (sign === '\n') result += breaks ? '\n' : ' '
    else if (sign === '\t') result += ' '
    else if (unit < 0x20 || (unit >= 0x7f && unit < 0xa0)) continue
    else {
      const plain = plainOf(sign)
      // "1½" is "1 1/2": side by side they would be another number.
      result += plain !== sign && /^\d/.test(plain) && /\d$/.test(result) ? ` ${plain}` : plain
    }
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
