import { entryOf } from '@/common/entryOf'

/** In dots: longer than the largest sheet. */
const LONGEST = 5000
const dots = [-LONGEST, LONGEST] as const
const size = [0, LONGEST] as const
/** Printers take a single byte for it. */
const byte = [0, 255] as const
/** More characters than stand on the widest line. */
const characters = [0, 200] as const

/** What a template may measure. Texts beside it may be numbers too, and stay as they are. */
const LIMITS: Record<string, readonly [least: number, most: number]> = {
  ...{ maxCharLine: characters, charNum: characters, autoFeedRow: byte, lineSpace: byte },
  ...{ maxDotsLine: size, pageWidth: size, pageHeight: size, width: size, height: size, leftOffset: size },
  ...{ x: dots, y: dots, x2: dots, y2: dots, padding: dots, margin: dots, tdPadding: dots, marginBottom: dots },
  ...{ top: dots, right: dots, bottom: dots, left: dots, borderTop: byte, lineWidth: [1, 255], rotate: byte },
  ...{ size: byte, qrsize: byte, flex: [0, 100] },
}
/** The widths of columns are counted in characters. */
const COLUMN = { ...LIMITS, width: characters }

/** Printers know whole dots only; a share of the paper may be "50%", and a column's share 0.5. */
function limited(value: unknown, name: string, [least, most]: readonly [number, number]): unknown {
  const isShare = typeof value === 'string' && value.trim().endsWith('%')
  const wanted = isShare ? parseFloat(value) : value === '' || typeof value === 'boolean' ? NaN : Number(value)
  if (Number.isNaN(wanted)) return value
  if (isShare) return Math.abs(wanted) <= 100 ? value : '100%'
  const whole = name === 'flex' ? wanted : Math.round(wanted)
  const fitting = Math.min(most, Math.max(least, whole))
  return fitting === wanted ? value : fitting
}

/**
 * A copy of a template, or of a part of it, whose measures fit on paper: a line of 300 million characters would take all
 * the memory of whoever lays it out. Formatters may be functions, which no ordinary copy takes along.
 */
export function onPaper<T>(value: T, limits: typeof LIMITS = LIMITS, name = ''): T {
  if (Array.isArray(value)) return value.map((part) => onPaper(part, limits, name)) as T
  if (value && typeof value === 'object') {
    const parts = Object.entries(value).map(([key, part]) => [
      key,
      // What a template holds to be written is no measure.
      onPaper(part, key === 'data' ? {} : key === 'columns' ? COLUMN : limits, key),
    ])
    return Object.fromEntries(parts)
  }
  const range = entryOf(limits, name)
  return (range && value !== null ? limited(value, name, range) : value) as T
}

const partsOf = (value: unknown): unknown[] => (value && typeof value === 'object' ? Object.values(value) : [])
/** The largest of all that a document holds. */
const largest = (value: unknown, sizeOf: (value: unknown) => number): number =>
  partsOf(value).reduce<number>((most, part) => Math.max(most, largest(part, sizeOf)), sizeOf(value))

const MOST_LINES = 20_000
/** A slanted one on a label is a staircase of as many bars as it is high. */
const BARS = 500

/**
 * Whether more would be printed than anybody reads: each table of the template may repeat all rows of each document, and
 * each text its longest remark. A large order has 1,000 rows, and a template one table for them.
 */
export function isTooLong(template: unknown, documents: readonly unknown[]): boolean {
  const rows = largest(documents, (value) => (Array.isArray(value) ? value.length : 0)) * documents.length
  const text = largest(documents, (value) => (typeof value === 'string' ? value.length / 200 : 1)) * documents.length
  const linesOf = (part: unknown): number => {
    const { type } = Object(part)
    const own = type === 'table' ? rows + text : type === 'line' ? BARS * documents.length : text
    return partsOf(part).reduce<number>((sum, child) => sum + linesOf(child), typeof part === 'object' ? own : 0)
  }
  return linesOf(template) > MOST_LINES
}
