import type { TableColumn } from '@/common/tableColumns'
import type { GoodsRow } from '@/records/selected'
import { cellText, isFigure, sumText } from './rules'

const PADDING = 13
/** What the first of two lines leaves free, since a word goes over as a whole. */
const LINE_BREAK = 20
/** How wide a text is drawn, roughly: Chinese characters are as wide as high, figures half of it. */
export const widthOf = (text: string, size = 14): number =>
  [...text].reduce((all, sign) => all + (sign > '\u2000' ? size : size * 0.56), PADDING)
/** How wide a column is drawn to show its figures whole. */
export const figureWidth = (column: TableColumn, texts: readonly string[]): number =>
  Math.max(widthOf(column.label, 13), ...texts.map((text) => widthOf(text)))

export const sum = (widths: readonly number[]): number => widths.reduce((all, one) => all + one, 0)

/** What a text needs to be of use, by the share of the screen that its column asks for. */
const LEAST: Record<string, number> = { 40: 80, 35: 72, 30: 66, 25: 56, 20: 48, 15: 39 }
export const leastText = ({ width }: TableColumn): number => LEAST[width] ?? 56

/** The button that takes a line out, or adds one, is as wide as a finger. */
export const BUTTON_WIDTH = 44

/**
 * Widths in px of the columns that are typed into. What is read first, up to the line's total, fits on the screen if
 * that is possible, else the screen ends with a column before it. Figures are never cut.
 */
export function entryWidths(columns: readonly TableColumn[], rows: readonly GoodsRow[], width: number): number[] {
  const room = Math.max(width - BUTTON_WIDTH, 0)
  const sizes = columns.map((column) => {
    const wanted = (width * (Number(column.width) || 20)) / 100
    const texts = rows.map((row) => cellText(row, column))
    if (!isFigure(column)) {
      const whole = Math.max(0, ...texts.map((text) => widthOf(text, 13)))
      const twoLines = Math.floor(Math.min(wanted, whole / 2 + LINE_BREAK))
      // Where no goods has a spec, its column leaves the names their room.
      const isIdle = column.readonly && rows.length && !texts.some(Boolean)
      return { wanted, least: Math.max(isIdle ? 0 : leastText(column), widthOf(column.label, 13)), twoLines }
    }
    if (column.sum) texts.push(sumText(rows, column))
    return { wanted, least: Math.ceil(figureWidth(column, texts)), twoLines: 0 }
  })
  const fits = (end: number) => sum(sizes.slice(0, end).map(({ least }) => least)) <= room
  let seen = columns.length
  if (sum(sizes.map(({ wanted }) => wanted)) > room || !fits(seen)) {
    const endOf = (name: string) => columns.findIndex((column) => column.name === name) + 1
    const counted = endOf('diff_cnt')
    seen = endOf('total_money') || counted || endOf('goods_cnt') || seen
    if (counted && !fits(seen)) seen = counted
    while (seen > 1 && !fits(seen)) seen--
  }
  // A name often ends with the size of its pack: what the figures can spare lets it be read to its end.
  let spare = Math.max(room - sum(sizes.slice(0, seen).map(({ least }) => least)), 0)
  for (const size of sizes.slice(0, seen)) {
    const more = Math.min(Math.max(size.twoLines - size.least, 0), spare)
    size.least += more
    spare -= more
  }

  // Each gets its share of the screen, but those that need more take it from the others.
  const needy = new Set<(typeof sizes)[number]>()
  let factor = 1
  for (let before = -1; before < needy.size;) {
    before = needy.size
    const others = sizes.slice(0, seen).filter((size) => !needy.has(size))
    factor = (room - sum([...needy].map(({ least }) => least))) / (sum(others.map(({ wanted }) => wanted)) || 1)
    for (const size of others) if (size.wanted * factor < size.least) needy.add(size)
  }
  return sizes.map((size, place) =>
    needy.has(size) ? size.least : Math.max(size.least, Math.floor(size.wanted * (place < seen ? factor : 1))),
  )
}
