import { constant } from '@/common/constant'
import { countText } from '@/common/orders/texts'
import { getTypeName } from '@/common/text'
import type { PrintData } from '@/records/print'
import { harmless } from '../bind'
import { isFigure, joinCells, lendRoom, makeRoom, needsOf, rowParts } from '../columns'
import { longestWord, splitText } from '../text'

/** A copy in which no text can act as a command. */
export const harmlessData = <T>(value: T): T =>
  typeof value === 'string'
    ? (harmless(value) as T)
    : Array.isArray(value)
      ? (value.map(harmlessData) as T)
      : value && typeof value === 'object'
        ? (Object.fromEntries(Object.entries(value).map(([key, part]) => [key, harmlessData(part)])) as T)
        : value

export const getOrdersTypeName = (ordersType: string): string => getTypeName(constant.ORDERS_TYPES, ordersType, 'type')

export interface OldColumn {
  text: string
  /** Its width in characters. */
  weight: number
  textAlign?: string
  textOverflow?: 'wrap' | 'ellipsis'
}
export interface OldTable {
  headers: OldColumn[]
  data: string[][]
}
export const oldColumn = (
  text: string,
  weight: number,
  textAlign = 'left',
  textOverflow?: OldColumn['textOverflow'],
): OldColumn => ({ text, weight, textAlign, textOverflow })

/**
 * The rows of a table, its headings first: a name goes on below, and a figure that needs more room takes it from the name.
 * Between rules (`isFramed`) all rows have the same columns.
 */
export function tableRows({ headers, data }: OldTable, fontWidth = 1, isFramed = false) {
  const usual = headers.map(({ weight }) => Math.ceil(weight / fontWidth))
  const texts = [headers.map(({ text }) => text), ...data.map((cells) => headers.map((_, place) => cells[place] ?? ''))]
  const isWhole = (cells: readonly string[], place: number) =>
    !headers[place]!.textOverflow && isFigure(cells[place]!.trim())
  const needs = texts.map((cells) => needsOf(cells, (place) => isWhole(cells, place)))
  const isBetweenRules = (place: number) => isFramed && place > 0 && headers[place]!.textAlign === 'center'
  /** What keeps a cell from the rule or the text behind it. */
  const gapOf = (place: number) =>
    isBetweenRules(place) ? 2 : (isFramed ? place > 0 : headers[place + 1]?.textAlign === 'left') ? 1 : 0
  const most = usual.map((_, place) => Math.max(...needs.map((row) => row[place]!)) + (isBetweenRules(place) ? 1 : 0))
  // A batch number is read as one, as long as the others leave it the room.
  const words = most.map((own, place) =>
    Math.max(own, ...texts.map((cells) => longestWord(cells[place]!) + gapOf(place))),
  )
  const common =
    isFramed &&
    lendRoom(makeRoom(usual, words) ?? makeRoom(usual, most) ?? usual, texts, (place) => !!headers[place]!.textOverflow)
  const linesOf = (cells: readonly string[], widths: readonly number[]) => {
    const lines = cells.map((text, place) => {
      const indent = /^ */.exec(text)![0]
      const size = { maxCharLine: widths[place]! - indent.length - gapOf(place) }
      return splitText(text.slice(indent.length), size).map((line) => indent + line)
    })
    return joinCells(lines, widths, (place) => headers[place]!.textAlign)
  }
  const rows = texts.map((cells) =>
    common
      ? linesOf(cells, common)
      : rowParts(cells, usual, (place) => isWhole(cells, place), gapOf).flatMap((part) =>
          linesOf(part.texts, part.widths),
        ),
  )
  return { rows, widths: common || usual }
}

export const counted = ({ goods_cnt, goods_unit }: Record<string, any>): string =>
  harmless(countText(goods_cnt, goods_unit))
/** "x3箱", but "1x10斤装". */
export function timesCounted(line: Record<string, any>): string {
  const text = counted(line)
  return /x\d/.test(text) ? text : `x${text}`
}

export const isAbove0 = (yuan: unknown): boolean => Number(yuan) > 0
export const settledWord = ({ ordersType }: PrintData): string =>
  ordersType === 'sales-refund' ? '退款' : ordersType.startsWith('purchase') ? '付款' : '收款'
