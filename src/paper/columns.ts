import { GIFT } from '@/common/orders/lines'
import { lineMark } from '@/common/orders/texts'
import type { OrdersLine } from '@/records/orders'
import type { PrintColumn, PrintData, PrintElement } from '@/records/print'
import { harmless, type Writing } from './bind'
import { callFunction } from './formatters'
import { fillEllipsisText, fillEnd, fillText, getStringWidth, longestWord, splitText } from './text'
import { valueAt } from './valueAt'

export type Row = Record<string, any>
/** A column that prints, with its width in characters. */
export interface LaidColumn extends PrintColumn {
  columns: number
}

/** Why goods cost nothing, or come back, stands before their name: "[赠]纸巾". Few templates have room for remarks. */
export function marked(row: Row): Row {
  const mark = lineMark(row as OrdersLine) || (row.remark === GIFT && row.remark)
  return mark && row.goods_name ? { ...row, goods_name: `[${mark[0]}]${row.goods_name}` } : row
}

/** The rows of a table: a list in the document, else what the template holds. */
export function rowsOf({ field, data }: PrintElement, vdata: PrintData): Row[] {
  const rows = valueAt(vdata, field) ?? data
  return Array.isArray(rows) ? rows.map(marked) : []
}

/** Fixed columns first; the others share what is left, and the last one takes the rest: 32 are 4, 9, 9 and 10. */
export function layColumns(
  columns: readonly PrintColumn[] = [],
  total: number,
  fixed: 'width' | 'charNum',
): LaidColumn[] {
  const shown = columns.filter(({ checked }) => checked !== false)
  const shareOf = ({ flex, ...column }: PrintColumn) => (column[fixed] ? 0 : flex || 1)
  const free = total - shown.reduce((sum, column) => sum + (column[fixed] || 0), 0)
  const shares = shown.reduce((sum, column) => sum + shareOf(column), 0)
  let left = total
  return shown.map((column, place) => {
    const own = column[fixed] || Math.trunc((shareOf(column) * free) / shares)
    const width = place === shown.length - 1 ? left : own
    left -= width
    return { ...column, columns: width }
  })
}

/** What one cell says. */
export function cellText(
  column: PrintColumn,
  row: Row,
  rows: readonly Row[],
  vdata: PrintData,
  writing: Writing,
): string {
  const { name = '', formatter } = column
  const value = formatter
    ? callFunction(formatter, { column, row, data: rows, vdata })
    : name === '$index'
      ? row.$index + 1
      : row[name] || ''
  return harmless(String(value ?? ''), writing)
}

/** The same columns counted in larger characters, of which fewer stand on a line. */
export function inFont(columns: readonly LaidColumn[], x: number): LaidColumn[] {
  let end = 0
  return columns.map((column) => {
    const start = Math.trunc(end / x)
    end += column.columns
    return { ...column, columns: Math.trunc(end / x) - start }
  })
}

/** What becomes of a cell that may be too long; "" leaves it as it is. */
export function overflowOf({ overflow = '' }: PrintColumn, isTooLong: boolean): string {
  const mode = overflow.toLowerCase()
  return mode === 'auto' ? (isTooLong ? 'newline' : 'ellipsis') : mode
}

/** What is left of a name that makes room for figures. */
const SHORT = 4

/** Half a figure would be another one. */
export const isFigure = (text: string): boolean => /^[-x]?\d/.test(text)

/**
 * How wide the columns are for one row: a figure that needs more than its column takes it from those before it, the
 * roomiest first, then from those behind. Nothing where there is too little.
 */
export function makeRoom(widths: readonly number[], needs: readonly number[]): number[] | undefined {
  const room = [...widths]
  let [more, last] = [0, -1]
  for (const [place, need] of needs.entries()) {
    if (need <= widths[place]!) continue
    more += need - widths[place]!
    room[place] = need
    last = place
  }
  if (!more) return room
  const spare = (place: number) => room[place]! - needs[place]!
  const places = [...room.keys()].sort((a, b) => Number(a > last) - Number(b > last) || spare(b) - spare(a))
  for (const place of places) {
    const given = Math.min(more, spare(place))
    room[place]! -= given
    more -= given
  }
  return more > 0 ? undefined : room
}

/** Between rules: names that would go on below take what other texts, mostly without any, leave free. */
export function lendRoom(
  widths: readonly number[],
  texts: readonly (readonly string[])[],
  isText: (place: number) => boolean,
): number[] {
  const room = [...widths]
  // With a blank on both sides.
  const spareOf = (place: number) => room[place]! - Math.max(...texts.map((row) => getStringWidth(row[place]!))) - 2
  const places = [...room.keys()].filter(isText)
  for (const taker of places) {
    for (const giver of places) {
      const given = Math.min(-spareOf(taker), spareOf(giver))
      if (given <= 0) continue
      room[taker]! += given
      room[giver]! -= given
    }
  }
  return room
}

/** The room that the cells of a row need: a name may be shortened or go on below, a figure stands whole and apart. */
export function needsOf(texts: readonly string[], isWhole: (place: number) => boolean): number[] {
  let gap = 0
  return texts.map((text, place) => {
    const width = getStringWidth(text)
    const need = isWhole(place) && width ? width + gap : Math.min(width, SHORT)
    if (width) gap = 1
    return need
  })
}

/** Cells of a row that stand side by side; the others are empty. */
export interface RowPart {
  texts: readonly string[]
  widths: readonly number[]
}
/**
 * How the cells of a row stand: beside each other, as long as every figure is whole and apart. Else the name has the line
 * to itself, and the figures go on below it; so does a name that its column would make higher than that.
 */
export function rowParts(
  texts: readonly string[],
  widths: readonly number[],
  isWhole: (place: number) => boolean,
  /** What a cell leaves free before the next one. */
  gapOf: (place: number) => number = () => 0,
): RowPart[] {
  const keep = (places: readonly number[]) => texts.map((text, place) => (places.includes(place) ? text : ''))
  const beside = (places: readonly number[]): RowPart | undefined => {
    const room = makeRoom(widths, needsOf(keep(places), isWhole))
    return room && { texts: keep(places), widths: room }
  }
  const total = widths.reduce((sum, width) => sum + width, 0)
  const alone = (place: number): RowPart => ({
    texts: keep([place]),
    widths: widths.map((_, other) => (other === place ? total : 0)),
  })
  const places = [...texts.keys()].filter((place) => texts[place])
  const name = places.find((place) => !isWhole(place)) ?? -1
  const linesOf = (maxCharLine = 0) => splitText(texts[name] ?? '', { maxCharLine }).length
  const row = beside(places)

  const below: RowPart[] = []
  let line: number[] = []
  for (const place of places.filter((other) => other !== name)) {
    if (!beside([...line, place]) && line.length) {
      below.push(beside(line)!)
      line = []
    }
    line.push(place)
  }
  if (line.length) below.push(beside(line) ?? alone(line[0]!))
  const own = row?.widths[name] ?? 0
  const longest = longestWord(texts[name] ?? '')
  const isTorn = longest > own - gapOf(name) && longest <= total
  // A name that has given room to figures is whole above them in the same height.
  const most = linesOf(total) + below.length - (own < (widths[name] ?? 0) ? 1 : 0)
  if (row && !isTorn && linesOf(own - gapOf(name)) <= Math.max(1, most)) return [row]
  return name < 0 ? below : [alone(name), ...below]
}

/** Cells that go on below, line by line. */
export const joinCells = (
  cells: readonly (readonly string[])[],
  widths: readonly number[],
  alignOf: (place: number) => string | undefined,
): string[] =>
  Array.from({ length: Math.max(1, ...cells.map(({ length }) => length)) }, (_, line) =>
    cells.map((cell, place) => fillText(cell[line] ?? '', alignOf(place), { maxCharLine: widths[place] })).join(''),
  )

export interface LaidCell {
  content: string
  align: string
  columns: number
}
export interface LaidLine {
  text: string
  cells: LaidCell[]
}

/** The columns as one row needs them, and what becomes of each cell. */
function fitted(columns: readonly LaidColumn[], texts: readonly string[]) {
  const widths = columns.map((column) => column.columns)
  const isAuto = columns.map(({ overflow = '' }) => overflow.toLowerCase() === 'auto')
  const roomFor = (modes: readonly string[]) => {
    const onLine = texts.map((text, place) => (modes[place] === 'newline' ? '' : text))
    return makeRoom(
      widths,
      needsOf(onLine, (place) => modes[place] !== 'ellipsis'),
    )
  }
  let modes = columns.map((column, place) => {
    const isTooLong = getStringWidth(texts[place]!) > widths[place]!
    return isAuto[place] && !isTooLong ? '' : overflowOf(column, isTooLong)
  })
  let room = roomFor(modes)
  if (!room) {
    modes = modes.map((mode, place) => (isAuto[place] ? 'newline' : mode))
    room = roomFor(modes) ?? widths
  }
  return { modes, columns: columns.map((column, place) => ({ ...column, columns: room[place]! })) }
}

/**
 * One row as lines of characters. Figures stand under their headings and never touch each other; a name that needs more
 * room than its column has lines of its own, and what follows goes on behind its column.
 */
export function rowLines(laid: readonly LaidColumn[], texts: readonly string[]): LaidLine[] {
  const { columns, modes } = fitted(laid, texts)
  const total = columns.reduce((sum, column) => sum + column.columns, 0)
  const lines: LaidLine[] = []
  let line: LaidLine = { text: '', cells: [] }
  let end = 0
  for (const [place, column] of columns.entries()) {
    const start = end
    end += column.columns
    const align = column.align ?? 'left'
    const size = { maxCharLine: column.columns }
    const mode = modes[place]!
    const content = mode === 'ellipsis' ? fillEllipsisText(texts[place]!, size) : texts[place]!
    const width = getStringWidth(content)
    const cell = { content, align, columns: column.columns }
    // A figure is never torn: it gets a line of its own, where it still ends under its heading.
    const isTorn = width > total - start && (align !== 'right' || width > total)
    if (mode === 'newline' || isTorn) {
      const before = fillEnd(line.text, ' ', { maxCharLine: start })
      const indent = getStringWidth(before)
      for (const [part, piece] of splitText(content, { maxCharLine: Math.max(total - indent, 2) }).entries()) {
        const text = (part ? ' '.repeat(indent) : before) + piece
        lines.push({ text, cells: [...(part ? [] : line.cells), { ...cell, content: piece }] })
      }
      line = { text: '', cells: [{ content: '', align: 'left', columns: end }] }
      continue
    }
    const used = getStringWidth(line.text.trimEnd())
    const from = Math.max(0, Math.min(start, (align === 'right' ? end : total) - width))
    if (used && (align === 'right' ? end - width <= used : from < used)) {
      lines.push(line)
      line = { text: '', cells: [] }
    }
    const before = fillEnd(line.text.trimEnd(), ' ', { maxCharLine: from })
    const text = before + fillText(content, align, { maxCharLine: Math.max(end - from, width) })
    line = { text, cells: [...line.cells, cell] }
  }
  if (line.text) lines.push(line)
  return lines
}
