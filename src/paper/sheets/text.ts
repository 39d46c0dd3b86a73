import type { Css, PainterNode } from '@/records/board'
import { splitText } from '../text'

/** How wide letters are, as parts of their height. All others up to "~" are as wide as figures, Chinese ones square. */
const WIDTHS: [letters: RegExp, width: number][] = [
  [/[mMwW%@]/, 0.92],
  [/[&A-HK-VX-Z]/, 0.72],
  [/ /, 0.24],
  [/[ijlI|'.,:;!]/, 0.33],
  [/[frt()[\]{}/\\-]/, 0.4],
]
const LATIN = Array.from({ length: 127 }, (_, code) => {
  const letter = String.fromCharCode(code)
  return WIDTHS.find(([letters]) => letters.test(letter))?.[1] ?? 0.61
})
function lettersWidth(text: string): number {
  let width = 0
  for (const letter of text) width += LATIN[letter.codePointAt(0)!] ?? 1
  return width
}

export const widthOf = (text: string, size: number): number => lettersWidth(text) * size

/** All lines of a text, or as many as there may be: then what doesn't fit ends in "…". */
export function fitLines(text: string, width: number, size: number, most = Infinity): string[] {
  const room = width / size
  // What is far beyond the last line need not be looked at.
  const lines = splitText(text.slice(0, most * room * 5), { maxCharLine: room, widthOf: lettersWidth })
  if (lines.length <= most) return lines
  let last = lines[most - 1]!
  while (last && lettersWidth(last) + 1 > room) last = [...last].slice(0, -1).join('')
  return [...lines.slice(0, most - 1), `${last}…`]
}

/** What people have written in lines of their own stays in them. */
export const paragraphs = (text: unknown, width: number, size: number): string[] =>
  String(text ?? '')
    .split(/[\r\n]+/)
    .flatMap((part) => fitLines(part.trim(), width, size))

export const px = (length: number): string => `${Math.round(length * 100) / 100}px`
export const BOLD = { fontWeight: 700 }

export const box = (css: Css, views: PainterNode[] = []): PainterNode => ({ type: 'view', css, views })
/** One line of text. It never breaks by itself: where lines end has been counted. */
export const lineOf = (text: string, css: Css = {}): PainterNode => ({
  type: 'text',
  text,
  css: { display: 'block', whiteSpace: 'pre', ...css },
})
/** The same at a place of its own. */
export const lineAt = (left: number, top: number, text: string, css: Css = {}): PainterNode =>
  box({ position: 'absolute', left: px(left), top: px(top) }, [lineOf(text, css)])
