import type { TableColumn } from '@/common/tableColumns'
import type { GoodsRow } from '@/records/selected'
import { INDEX_WIDTH, sumOf } from '../aux-orders-table/rules'
import { cellText } from './lines'

const PADDING = 13
const PICTURE = 36
/** How wide a text is drawn, roughly: Chinese characters are as wide as high, figures half of it. */
const widthOf = (text: string, size = 14): number =>
  [...text].reduce((all, sign) => all + (sign > '\u2000' ? size : size * 0.56), PADDING)

export const isFigure = ({ valueType }: TableColumn): boolean => ['number', 'amount', 'money'].includes(valueType ?? '')
const isFixed = (column: TableColumn): boolean => isFigure(column) || column.inputType === 'image'

const sum = (widths: readonly number[]): number => widths.reduce((all, one) => all + one, 0)

/**
 * Widths in px of the columns of saved lines. Figures get what they need and are never cut; texts share the rest of the
 * screen, so that it ends with the lines' totals. A text may break into two lines, then the table scrolls sideways.
 */
export function viewWidths(columns: readonly TableColumn[], lines: readonly GoodsRow[], width: number): number[] {
  const sizes = columns.map((column) => {
    const label = widthOf(column.label, 13)
    if (column.inputType === 'image') return { least: PICTURE + PADDING, wanted: Math.max(label, PICTURE + PADDING) }
    const texts = lines.map((line) => cellText(line, column))
    if (column.sum) texts.push(String(sumOf(lines, column.name)))
    const whole = Math.max(label, ...texts.map((text) => widthOf(text)))
    if (isFigure(column)) return { least: whole, wanted: whole }
    const wanted = Math.max(label, Math.min(whole, (width * (Number(column.width) || 20)) / 100))
    return { least: Math.max(label, Math.min(wanted, whole / 2 + PADDING)), wanted }
  })
  const all = sum(sizes.map(({ wanted }) => wanted))
  const totals = columns.findIndex(({ name }) => name === 'total_money') + 1
  const seen = all + INDEX_WIDTH <= width || !totals ? columns.length : totals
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
