import type { TableColumn } from '@/common/tableColumns'
import type { GoodsRow } from '@/records/selected'
import { isFigure, sumText } from '../aux-orders-table/rules'
import { leastText, sum, widthOf } from '../aux-orders-table/widths'
import { cellText } from '@/common/orders/texts'

/** The number of a line. */
export const INDEX_WIDTH = 34
const PADDING = 13
const PICTURE = 36

/** Signs that a line break would tear apart: "2.5kg×20" must not read as 2.5kg×2. */
const wordWidth = (text: string): number =>
  Math.max(0, ...(text.match(/[!-\u024f]+/g) ?? []).map((word) => widthOf(word)))

const isFixed = (column: TableColumn): boolean => isFigure(column) || column.inputType === 'image'

/**
 * Widths in px of the columns of saved lines. Figures get what they need and are never cut; texts share the rest of the
 * screen, so that it ends with the lines' totals. A text may break into two lines, and a long one is cut before a total
 * leaves the screen. What still has no room scrolls sideways, and the screen ends with a column before it.
 */
export function viewWidths(columns: readonly TableColumn[], lines: readonly GoodsRow[], width: number): number[] {
  const sizes = columns.map((column) => {
    const label = widthOf(column.label, 13)
    if (column.inputType === 'image')
      return { least: PICTURE + PADDING, word: 0, wanted: Math.max(label, PICTURE + PADDING) }
    const texts = lines.map((line) => cellText(line, column))
    if (column.sum) texts.push(sumText(lines, column))
    const whole = Math.max(label, ...texts.map((text) => widthOf(text)))
    if (isFigure(column)) return { least: whole, word: 0, wanted: whole }
    const wanted = Math.max(label, Math.min(whole, (width * (Number(column.width) || 20)) / 100))
    const word = Math.min(wanted, Math.max(0, ...texts.map(wordWidth)))
    return { least: Math.max(label, word, Math.min(wanted, whole / 2 + PADDING)), word, wanted }
  })
  const all = sum(sizes.map(({ wanted }) => wanted))
  const totals = columns.findIndex(({ name }) => name === 'total_money') + 1
  let seen = all + INDEX_WIDTH <= width || !totals ? columns.length : totals
  const fits = () => sum(sizes.slice(0, seen).map(({ least }) => least)) <= width - INDEX_WIDTH
  if (!fits()) {
    for (const [place, size] of sizes.entries()) {
      if (!isFixed(columns[place]!)) size.least = Math.max(size.word, Math.min(size.least, leastText(columns[place]!)))
    }
  }
  while (seen > 1 && !fits()) seen--
  const isText = (place: number) => place < seen && !isFixed(columns[place]!)
  const texts = sizes.filter((_, place) => isText(place))
  const [least, wanted] = [sum(texts.map((size) => size.least)), sum(texts.map((size) => size.wanted))]
  const room = width - INDEX_WIDTH - sum(sizes.slice(0, seen).map((size) => size.wanted)) + wanted
  const share = Math.max(room - least, 0) / (wanted - least || 1)
  return sizes.map((size, place) => {
    if (!isText(place)) return Math.floor(size.wanted)
    const fitting = room < wanted ? size.least + (size.wanted - size.least) * share : (size.wanted * room) / wanted
    return Math.floor(fitting)
  })
}
