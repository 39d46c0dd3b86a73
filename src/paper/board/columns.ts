import type { Css, PainterColumn } from '@/records/board'
import { getStringWidth } from '../text'
import { wordsOf } from '../words'

/** What a table has to itself, in pixels. */
export interface Room {
  width: number
  fontSize: number
}

/** Widths in the typeface that figures are set in, for a letter of height 1. */
const DIGIT = 0.535
const POINT = 0.275
const MINUS = 0.404
/** Of a capital, the widest but for W and M. */
const LETTER = 0.64
/** What no text column goes below: a line of four Chinese characters. */
const LEAST_TEXT = 4
const FIGURES = /^-?\d+(\.\d+)?$/
/** Numbers that name goods are figures too, but nobody adds them up. */
const AMOUNT = /^\$index$|cnt|price|money/

type Rows = Record<string, any>[]

const textsOf = ({ name }: PainterColumn, rows: Rows): string[] =>
  rows.map((row, place) => (name === '$index' ? String(place + 1) : String(row[name] || '')))
/** Codes, sizes and telephone numbers, as far as they can stay on one line. */
const shortWords = (text: string): string[] => wordsOf(text).filter(({ length }) => length < 15)
const widthOf = (word: string): number =>
  Array.from(word).reduce((width, letter) => width + (/\d/.test(letter) ? DIGIT : letter < '\u0100' ? LETTER : 1), 0)
const longest = (lengths: number[]): number => lengths.reduce((most, length) => Math.max(most, length), 0)
const sum = (values: number[]): number => values.reduce((total, value) => total + value, 0)

/** How wide the figures among the texts are before their point, and from there on. */
function figuresIn(texts: string[]) {
  const sides = texts.map((text) => {
    if (!FIGURES.test(text)) return undefined
    const [whole, decimals] = text.replace('-', '').split('.')
    const sign = text.startsWith('-') ? MINUS : 0
    return { before: sign + whole!.length * DIGIT, after: decimals ? POINT + decimals.length * DIGIT : 0 }
  })
  const most = (side: 'before' | 'after') => longest(sides.map((each) => each?.[side] ?? 0))
  return { sides, before: most('before'), after: most('after') }
}

/**
 * The columns' shares of a row. A torn figure reads as two, and a column of single characters as none: such columns get
 * what they need, and the others share the rest.
 */
export function columnShares(columns: PainterColumn[], rows: Rows, { width, fontSize }: Room, edges: number): number[] {
  const flexes = columns.map(({ flex = 1 }) => flex)
  const least: number[] = []
  const needs = columns.map((column) => {
    const texts = textsOf(column, rows)
    const { before, after } = figuresIn(texts)
    const lines = Math.min(LEAST_TEXT, longest(texts.map(getStringWidth)) / 2)
    const words = Math.max(lines, longest(texts.flatMap(shortWords).map(widthOf)))
    least.push(Math.max(before + after, 1) * fontSize + edges)
    return Math.max(getStringWidth(column.label) / 2, before + after, words) * fontSize + edges
  })
  const held = new Set<number>()
  while (held.size < columns.length) {
    const others = flexes.filter((_, place) => !held.has(place))
    const unit = (width - sum(needs.filter((_, place) => held.has(place)))) / sum(others)
    const crushed = [...flexes.keys()].filter((place) => !held.has(place) && flexes[place]! * unit < needs[place]!)
    if (!crushed.length) return flexes.map((flex, place) => (held.has(place) ? needs[place]! / unit : flex))
    for (const place of crushed) held.add(place)
  }
  // Where even that is too much, words go over more lines, and figures stay whole.
  const given = Math.min(1, (sum(needs) - width) / Math.max(sum(needs) - sum(least), 1))
  return needs.map((need, place) => need - (need - least[place]!) * given)
}

/** Room beside each amount of a column, so that their points stand below each other. */
export function alignAmounts(column: PainterColumn, rows: Rows): (Css | undefined)[] {
  if (!AMOUNT.test(column.name) || (column.align ?? 'center') !== 'center') return []
  const { sides, before, after } = figuresIn(textsOf(column, rows))
  const ems = (width: number) => (width > 0.001 ? `${width.toFixed(3)}em` : undefined)
  return sides.map((side) => side && { paddingLeft: ems(before - side.before), paddingRight: ems(after - side.after) })
}
