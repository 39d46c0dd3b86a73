import type { Database } from '../../database/index.ts'
import { part, toCount } from '../../exact.ts'
import type { CountedLine } from '../../ledgers/lines.ts'
import { refuse } from '../../refuse.ts'

const keyOf = ({ goods, combination, base }: CountedLine) => [goods, combination, base < 0].join('\n')
const unitKeyOf = (line: CountedLine) => [keyOf(line), line.unit].join('\n')

/** Adds amounts up by goods, combination and direction, or also by unit. */
function sumsOf<Line extends CountedLine>(
  lines: readonly Line[],
  amount: (line: Line) => number,
  key = keyOf,
): Map<string, number> {
  const sums = new Map<string, number>()
  for (const line of lines) if (line.goods) sums.set(key(line), (sums.get(key(line)) ?? 0) + amount(line))
  return sums
}

export type StoredLine = CountedLine & {
  total: number
  returned: number
  moved: number
  rest: number
  price: number
}
export const storedLines = (db: Database, company: string, id: string): StoredLine[] =>
  db.all(
    `select goods, combination, unit, count, scale, base, total, returned, moved, rest, closed,
       data ->> '$.goods_name' name, data ->> '$.trace_type' trace, data ->> '$.goods_price' price
     from trade_line where company = :company and orders = :id order by place`,
    { company, id },
  )

/**
 * Which line each one was before. The same goods may stand there twice, at two prices that are both put right: what has
 * come in or back of a line stays with it.
 */
export function linesBefore(
  lines: readonly CountedLine[],
  totals: readonly number[],
  before: readonly StoredLine[],
): Map<CountedLine, StoredLine> {
  const found = new Map<CountedLine, StoredLine>()
  const left = new Set(before)
  const signs: ((one: StoredLine, place: number) => boolean)[] = [
    (one, place) => before[place] === one && one.count === lines[place]!.count,
    (one, place) => one.count === lines[place]!.count && one.total === totals[place],
    (one, place) => before[place] === one,
    () => true,
  ]
  for (const isMeant of signs) {
    for (const [place, line] of lines.entries()) {
      if (found.has(line)) continue
      const one = [...left].find((old) => unitKeyOf(old) === unitKeyOf(line) && isMeant(old, place))
      if (!one) continue
      found.set(line, one)
      left.delete(one)
    }
  }
  return found
}

/** Returned goods still count when the order has to send them once more, because its own movements were undone. */
const usedOf = ({ base, rest, returned }: StoredLine): number =>
  base > 0 ? Math.max(base - rest, returned) : base - rest

/**
 * What was moved or taken back of a line stays true: it cannot be cut below that. A return that is not approved has
 * nothing to move yet, which does not mean that its goods are back.
 */
export function checkKept(lines: readonly CountedLine[], before: readonly StoredLine[], isRefund: boolean): void {
  const now = sumsOf(lines, ({ base }) => base, unitKeyOf)
  for (const [key, used] of sumsOf(before, isRefund ? ({ moved }) => moved : usedOf, unitKeyOf)) {
    const line = before.find((one) => unitKeyOf(one) === key)!
    if (Math.abs(now.get(key) ?? 0) < Math.abs(used)) {
      refuse(
        `“${line.name}”已出入库或退货${toCount(part(Math.abs(used), 1000, line.scale))}${line.unit}，数量不能低于该值`,
      )
    }
  }
}

/** Once all goods of a purchase have come in, its prices alone may still be put right. */
export function checkQuantities(lines: readonly CountedLine[], before: readonly StoredLine[]): void {
  const now = sumsOf(lines, ({ base }) => base, unitKeyOf)
  const then = sumsOf(before, ({ base }) => base, unitKeyOf)
  const changed = [...lines, ...before].find(
    (line) => line.goods && now.get(unitKeyOf(line)) !== then.get(unitKeyOf(line)),
  )
  if (changed) refuse(`商品已全部入库，只能修改价格。请将“${changed.name}”改回原来的数量`)
}

/** A return takes back no more than is left of its order, in whatever unit: of a box single pieces may come back. */
export function checkReturnable(
  db: Database,
  company: string,
  source: string,
  id: string,
  lines: readonly CountedLine[],
) {
  const sold = storedLines(db, company, source)
  // One box of twelve would come back as twelve boxes.
  const other = lines.find(({ goods }) => sold.some((line) => line.closed && line.goods === goods))
  if (other) refuse(`“${other.name}”的基本单位已修改，不能按原单退货`)
  const own = db.one('select 1 from trade where company = :company and id = :id and state > 0', { company, id })
  const earlier = own ? sumsOf(storedLines(db, company, id), ({ base }) => base) : new Map<string, number>()
  const left = sumsOf(sold, ({ base, returned }) => base - returned)
  for (const [key, base] of sumsOf(lines, (line) => line.base)) {
    const line = lines.find((one) => keyOf(one) === key)!
    const most = (left.get(key) ?? 0) + (earlier.get(key) ?? 0)
    if (base > most) {
      const name = line.combination ? `${line.name}(${line.combination})` : line.name
      refuse(`“${name}”最多可退${toCount(part(Math.max(most, 0), 1000, line.scale))}${line.unit}`)
    }
  }
}
