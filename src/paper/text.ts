import { isSingle, partsOf, wordsOf } from './words'

/** Printers set text in columns: a Chinese character takes two of them, a Latin letter one. */

export interface LineOptions {
  fillWith?: string
  /** How many times as wide as normal the text is printed. */
  fontWidth?: number
  maxCharLine?: number
  /** For letters that are not set in columns. */
  widthOf?: (text: string) => number
}

export const isHaveChina = (character: string): 0 | 1 => (character.charCodeAt(0) > 0xff ? 1 : 0)

export function getStringWidth(text: string): number {
  let width = text.length
  for (let i = 0; i < text.length; i++) if (text.charCodeAt(i) > 0xff) width++
  return width
}

const columnsOf = ({ maxCharLine = 32, fontWidth = 1 }: LineOptions): number => Math.ceil(maxCharLine / fontWidth)
const filled = (count: number, fill = ' '): string => (fill[0] ?? ' ').repeat(Math.max(0, count))

/** What stands side by side goes under each other where it's too long: a value beside its caption is read at one glance. */
const CAPTION = / {2,}(?=[^ ：:]+[：:])/

/** As many words to a line as fit; a character that is wider than a whole line stands alone. */
export function splitText(
  text: string,
  { maxCharLine = 32, fontWidth = 1, widthOf = getStringWidth }: LineOptions = {},
): string[] {
  const limit = maxCharLine / fontWidth
  if (widthOf(text) <= limit) return text ? [text] : []
  const caption = text.search(CAPTION)
  if (caption > 0) {
    const options = { maxCharLine, fontWidth, widthOf }
    return [text.slice(0, caption), text.slice(caption).trimStart()].flatMap((part) => splitText(part, options))
  }
  const lines: string[][] = [[]]
  let width = 0
  const put = (word: string): void => {
    const own = widthOf(word)
    const parts = own > limit ? partsOf(word) : []
    if (parts.length > 1) return parts.forEach(put)
    if (width && width + own > limit) {
      if (lines.at(-1)!.at(-1) === ' ') lines.at(-1)!.pop()
      lines.push([])
      width = 0
    }
    lines.at(-1)!.push(word)
    width += own
  }
  const words = wordsOf(text)
  for (const [place, word] of words.entries()) {
    // The blank between two words begins no line; several set a text to its place.
    const isGap = word === ' ' && words[place - 1] !== ' ' && words[place + 1] !== ' '
    if (isGap && width + widthOf(word) > limit) width = limit
    else put(word)
  }
  for (const [place, line] of lines.entries()) {
    const [before = [], last = line.join('')] = [lines[place - 1]]
    if (before.length > 2 && isSingle(last) && widthOf(before.at(-1)! + last) <= limit) line.unshift(before.pop()!)
  }
  const texts = lines.map((line) => line.join(''))
  // Blanks at the end of a full line are no further one.
  return texts.at(-1)!.trim() ? texts : texts.slice(0, -1)
}

/** What a column needs, so that no line of it ends within a word. */
export const longestWord = (text: string): number => Math.max(0, ...wordsOf(text).map(getStringWidth))

/** Two texts at the ends of a line: "数量：3        金额：10.00". */
export function inline(left: string, right: string, options: LineOptions = {}): string {
  const columns = columnsOf(options)
  const gap = columns - ((getStringWidth(left) + getStringWidth(right)) % columns)
  return left + filled(gap, options.fillWith) + right
}

/** The same, as lines: what doesn't fit beside the other stands below it. */
export function ends(left: string, right: string, maxCharLine: number): string[] {
  const options = { maxCharLine }
  if (getStringWidth(left) + getStringWidth(right) < maxCharLine) return [inline(left, right, options)]
  return [...splitText(left, options), ...splitText(right, options).map((line) => fillStart(line, ' ', options))]
}

export const fillLine = (character = ' ', options: LineOptions = {}): string => filled(columnsOf(options), character)

const missing = (text: string, options: LineOptions) => columnsOf(options) - getStringWidth(text)
export const fillStart = (text: string, character = ' ', options: LineOptions = {}): string =>
  filled(missing(text, options), character) + text
export const fillEnd = (text: string, character = ' ', options: LineOptions = {}): string =>
  text + filled(missing(text, options), character)
export function fillAround(text: string, character = ' ', options: LineOptions = {}): string {
  const free = Math.max(0, missing(text, options))
  const before = free === 1 ? 0 : Math.ceil(free / 2)
  return filled(before, character) + text + filled(free - before, character)
}

/** A text as wide as its place, where `align` wants it; one that is wider stays whole. */
export function fillText(text: string, align = 'left', options: LineOptions = {}): string {
  const fill = align === 'right' ? fillStart : align === 'center' ? fillAround : fillEnd
  return fill(text, options.fillWith, options)
}

/** Keeps what stays below `limit` columns; a narrow character behind a wide one may still fit. */
function kept(text: string, limit: number): [text: string, width: number] {
  let result = ''
  let width = 0
  for (const character of text) {
    const own = getStringWidth(character)
    if (width + own >= limit) continue
    result += character
    width += own
  }
  return [result, width]
}

/** "商品名称很长很长" in 9 columns is "商品名称.". */
export function fillEllipsisText(text: string, options: LineOptions = {}): string {
  const columns = columnsOf(options)
  if (getStringWidth(text) <= columns) return text
  const [cut, width] = kept(text, columns)
  return cut + '.'.repeat(columns - width)
}

/** The same for the older layouts, which either cut a cell or give it a line of its own. */
export function fillTextOverflow(
  text: string,
  mode: 'wrap' | 'ellipsis' = 'ellipsis',
  options: LineOptions = {},
): { lineBreak: boolean; text: string } {
  const columns = columnsOf({ maxCharLine: 24, ...options })
  if (getStringWidth(text) <= columns) return { lineBreak: false, text }
  return mode === 'wrap' ? { lineBreak: true, text } : { lineBreak: false, text: `${kept(text, columns - 1)[0]}.` }
}
