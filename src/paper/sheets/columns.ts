import { lineMark } from '@/common/orders/texts'
import type { PrintData } from '@/records/print'
import type { GoodsRow } from '@/records/selected'
import { wordsOf } from '../words'
import { wholeDots } from './sizes'
import { widthOf } from './text'

type Line = NonNullable<PrintData['ordersDetail']['orders_goods']>[number]

interface Column {
  label: string
  textOf(line: Line, place: number): unknown
  align?: 'right'
  /** Decimal points stand below each other. */
  isFigure?: boolean
  isMoney?: boolean
  /** How many letters wide it grows at most; longer texts take more lines. */
  most?: number
}

/** What a line is stands there beside what was written of it. */
function remarkOf({ remark, ...line }: Line): string {
  const mark = lineMark(line as GoodsRow)
  return remark?.includes(mark) ? remark : [mark, remark].filter(Boolean).join(' ')
}

const COLUMNS = {
  place: { label: '行号', align: 'right', textOf: (_, place) => place + 1 },
  goods_no: { label: '编号', most: 9, textOf: ({ goods_no }) => goods_no },
  goods_name: { label: '商品名称', textOf: ({ goods_name }) => goods_name },
  goods_spec: { label: '规格', textOf: ({ goods_spec }) => goods_spec },
  goods_unit: { label: '单位', most: 4, textOf: ({ goods_unit }) => goods_unit },
  goods_cnt: { label: '数量', isFigure: true, textOf: ({ goods_cnt }) => goods_cnt },
  goods_price: { label: '单价', isFigure: true, isMoney: true, textOf: ({ goods_price }) => goods_price },
  total_money: { label: '金额', isFigure: true, isMoney: true, textOf: ({ total_money }) => total_money },
  remark: { label: '备注', textOf: remarkOf },
} satisfies Record<string, Column>
export type ColumnName = keyof typeof COLUMNS

export interface LaidColumn extends Column {
  name: ColumnName
  left: number
  width: number
  texts: string[]
  /** Room behind the decimal point, where there is one. */
  decimals: number
}

/** What stands behind the whole part of a figure: ".50" of "34.50". */
export const decimalsOf = (text: string): string => /\.\d*$/.exec(text)?.[0] ?? ''

/** Names of this many letters can still be told apart. */
const SHORTEST_NAME = 12
/** A word that is longer than this many letters may end in the next line. */
const LONGEST_WORD = 8
/** What a name takes at most of the width while others have use for it. */
const NAME_SHARE = 0.42

/**
 * Names, specs and remarks share what the others leave them: each letter of width goes where it makes the table lowest.
 * Where there is less than they need at least, names get the rest.
 */
function shareRoom(columns: readonly LaidColumn[], room: number, { size, padding }: Options): number[] {
  const rows = columns.map(({ texts }) => texts.map((text) => widthOf(text, size)))
  const widths = columns.map(({ name, label, texts, width }) => {
    const words = texts.flatMap(wordsOf).map((word) => widthOf(word, size))
    const longest = words.reduce((most, own) => Math.max(most, own), widthOf(label, size))
    const least = name === 'goods_name' ? SHORTEST_NAME * size : Math.min(longest, LONGEST_WORD * size)
    return Math.min(width, wholeDots(least + 2 * padding))
  })
  const heightWith = (wider: number): number => {
    const rooms = widths.map((width, place) => width - 2 * padding + (place === wider ? size : 0))
    return rows[0]!.reduce(
      (sum, _, row) => sum + Math.max(1, ...rooms.map((own, place) => rows[place]![row]! / own)),
      0,
    )
  }
  let rest = room - widths.reduce((sum, width) => sum + width, 0)
  if (rest < 0) widths[0]! += rest
  for (; rest >= size; rest -= size) {
    const heights = widths.map((_, place) => heightWith(place))
    widths[heights.indexOf(Math.min(...heights))]! += size
  }
  return widths
}

interface Options {
  width: number
  /** The height of letters, and the room on both sides of a text. */
  size: number
  padding: number
  hasNumbers: boolean
  hasMoney: boolean
  /** Sums that stand in the last column of money. */
  sums: string[]
}

/** Columns as wide as what stands in them; names take the rest. */
export function layColumns(lines: readonly Line[], options: Options): LaidColumn[] {
  const { width, size, padding, hasNumbers, hasMoney, sums } = options
  const widest = (texts: readonly string[]) => Math.max(0, ...texts.map((text) => widthOf(text, size)))

  const columns = Object.entries(COLUMNS as Record<string, Column>)
    .filter(([name, { isMoney }]) => (hasNumbers || name !== 'goods_no') && (hasMoney || !isMoney))
    .map(([name, column]) => {
      const texts = lines.map((line, place) => String(column.textOf(line, place) ?? '').replace(/\s+/g, ' '))
      const all = name === 'total_money' ? [...texts, ...sums] : texts
      const decimals = column.isFigure ? widest(all.map(decimalsOf)) : 0
      const wholes = column.isFigure ? all.map((text) => text.slice(0, text.length - decimalsOf(text).length)) : all
      const wanted = Math.min(widest(wholes) + decimals, (column.most ?? Infinity) * size)
      // Headings are bold.
      const own = wholeDots(Math.max(wanted, widthOf(column.label, size)) + 2 * padding)
      return { ...column, name: name as ColumnName, texts, decimals, left: 0, width: own }
    })

  const isShared = ({ name }: LaidColumn) => name === 'goods_name' || name === 'goods_spec' || name === 'remark'
  const texts = columns.filter(isShared)
  const fixed = columns.reduce((sum, column) => sum + (isShared(column) ? 0 : column.width), 0)
  if (texts.reduce((sum, column) => sum + column.width, fixed) > width) {
    const widths = shareRoom(texts, width - fixed, options)
    if (hasNumbers && widths[0]! < Math.min(texts[0]!.width, SHORTEST_NAME * size + 2 * padding))
      return layColumns(lines, { ...options, hasNumbers: false })
    for (const [place, column] of texts.entries()) column.width = widths[place]!
  }

  const name = columns.find((column) => column.name === 'goods_name')!
  const rest = width - columns.reduce((sum, column) => sum + (column === name ? 0 : column.width), 0)
  const spare = Math.max(0, rest - Math.max(name.width, width * NAME_SHARE))
  const others = columns.filter((column) => column !== name && column.name !== 'place')
  const more = Math.floor(spare / others.length)
  for (const column of others) column.width += more
  name.width = rest - more * others.length

  let left = 0
  for (const column of columns) {
    column.left = left
    left += column.width
  }
  return columns
}
