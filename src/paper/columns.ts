import type { PrintColumn, PrintData, PrintElement } from '@/records/print'
import { harmless, type Writing } from './bind'
import { callFunction } from './formatters'
import { fillEllipsisText, fillEnd, fillText, getStringWidth, splitText } from './text'
import { valueAt } from './valueAt'

export type Row = Record<string, any>
/** A column that prints, with its width in characters. */
export interface LaidColumn extends PrintColumn {
  columns: number
}

/** The rows of a table: a list in the document, else what the template holds. */
export function rowsOf({ field, data }: PrintElement, vdata: PrintData): Row[] {
  const rows = valueAt(vdata, field) ?? data
  return Array.isArray(rows) ? rows : []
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

export interface LaidCell {
  content: string
  align: string
  columns: number
}
export interface LaidLine {
  text: string
  cells: LaidCell[]
}

/**
 * One row as lines of characters. Figures stand under their headings and never touch each other; a name that needs more
 * room than its column has lines of its own, and what follows goes on behind its column.
 */
export function rowLines(columns: readonly LaidColumn[], texts: readonly string[]): LaidLine[] {
  const total = columns.reduce((sum, column) => sum + column.columns, 0)
  const lines: LaidLine[] = []
  let line: LaidLine = { text: '', cells: [] }
  let end = 0
  const upTo = (place: number) => fillEnd(line.text, ' ', { maxCharLine: place })
  for (const [place, column] of columns.entries()) {
    const start = end
    end += column.columns
    const align = column.align ?? 'left'
    const size = { maxCharLine: column.columns }
    const mode = overflowOf(column, getStringWidth(texts[place]!) > column.columns)
    const content = mode === 'ellipsis' ? fillEllipsisText(texts[place]!, size) : texts[place]!
    const width = getStringWidth(content)
    const cell = { content, align, columns: column.columns }
    // A figure is never torn: it gets a line of its own, where it still ends under its heading.
    const isTorn = width > total - start && (align !== 'right' || width > total)
    if (mode === 'newline' || isTorn) {
      const before = upTo(start)
      const indent = getStringWidth(before)
      for (const [part, piece] of splitText(content, { maxCharLine: Math.max(total - indent, 2) }).entries()) {
        const text = (part ? ' '.repeat(indent) : before) + piece
        lines.push({ text, cells: [...(part ? [] : line.cells), { ...cell, content: piece }] })
      }
      line = { text: '', cells: [{ content: '', align: 'left', columns: end }] }
      continue
    }
    let from = Math.max(start, getStringWidth(line.text))
    const touches = from > start && width >= end - from
    if (touches || (width > end - from && line.text.trim())) {
      lines.push(line)
      line = { text: '', cells: [] }
      from = Math.min(start, total - width)
    }
    const text = upTo(from) + fillText(content, align, { maxCharLine: Math.max(end - from, width) })
    line = { text, cells: [...line.cells, cell] }
  }
  if (line.text) lines.push(line)
  return lines
}
