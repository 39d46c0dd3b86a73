import type { Database } from '../../database/index.ts'
import { part, toCount } from '../../exact.ts'
import type { CountedLine } from '../../ledgers/lines.ts'
import { isSame, layAll, unlike, type Named, type Part } from '../../ledgers/parts.ts'
import { refuse } from '../../refuse.ts'

export type StoredLine = CountedLine & {
  id: string
  /** Of a return: the line of the order that it takes back. */
  of: string
  total: number
  returned: number
  moved: number
  rest: number
  price: number
}
export const storedLines = (db: Database, company: string, id: string): StoredLine[] =>
  db.all(
    `select id, source_line "of", goods, combination, unit, count, scale, base, total, returned, moved, rest, closed,
       data ->> '$.goods_name' name, data ->> '$.trace_type' trace, data ->> '$.goods_price' price
     from trade_line where company = :company and orders = :id order by place`,
    { company, id },
  )

/** A line as a form sends it. */
export type SentLine = CountedLine & Named

/** Which line each one was before. One that was added by hand takes the place of one that has gone, and looks most like it. */
export function linesBefore(
  lines: readonly SentLine[],
  before: readonly StoredLine[],
): ReadonlyMap<SentLine, StoredLine> {
  const found = new Map<SentLine, StoredLine>()
  const left = new Set(before)
  const keep = (line: SentLine, old?: StoredLine) => old && !found.has(line) && left.delete(old) && found.set(line, old)
  const known = new Map(before.map((old) => [old.id, old]))
  for (const line of lines) {
    const old = known.get(line.line ?? '')
    if (old && isSame(old, line)) keep(line, old)
  }
  const added = lines.filter((line) => line.goods && !found.has(line))
  const pairs = added.flatMap((line) =>
    [...left].filter((old) => isSame(old, line)).map((old) => ({ line, old, unlike: unlike(old, line) })),
  )
  for (const { line, old } of pairs.sort((one, other) => one.unlike - other.unlike)) keep(line, old)
  return found
}

/**
 * What was moved or taken back of a line stays true: it cannot be cut below that. A return that is not approved has
 * nothing to move yet, which does not mean that its goods are back.
 */
export function checkKept(
  lines: readonly SentLine[],
  known: ReadonlyMap<SentLine, StoredLine>,
  before: readonly StoredLine[],
  isRefund: boolean,
): void {
  const kept = new Map([...known].map(([line, old]) => [old, line]))
  for (const [place, old] of before.entries()) {
    const { base, rest, returned, moved, scale, unit } = old
    // Returned goods still count when the order has to send them once more, because its own movements were undone.
    const used = isRefund ? moved : base > 0 ? Math.max(base - rest, returned) : base - rest
    const line = kept.get(old)
    if (!old.goods || Math.abs(line?.base ?? 0) >= Math.abs(used)) continue
    const isTwice = before.some((one) => one !== old && isSame(one, old))
    const row = isTwice ? `第${(line ? lines.indexOf(line) : place) + 1}行` : ''
    const name = `${line ? row : ''}“${old.name}”`
    const gone = `${name}已出入库或退货${toCount(part(Math.abs(used), 1000, scale))}${unit}`
    refuse(line || !isTwice ? `${gone}，数量不能低于该值` : `${gone}，请保留原单的${row}`)
  }
}

/** Once all goods of a purchase have come in, its prices alone may still be put right. */
export function checkQuantities(
  lines: readonly SentLine[],
  known: ReadonlyMap<SentLine, StoredLine>,
  before: readonly StoredLine[],
): void {
  const kept = new Set(known.values())
  const changed =
    lines.find((line) => line.goods && known.get(line)?.base !== line.base) ??
    before.find((line) => line.goods && !kept.has(line))
  if (changed) refuse(`商品已全部入库，只能修改价格。请将“${changed.name}”改回原来的数量`)
}

/** A line of a return, and the line of its order that it names. */
type BackLine = CountedLine & { of?: string; total: number }

/**
 * Which lines of its order a return takes back: no more than is left of them, in whatever unit. Of a box single pieces may
 * come back.
 */
export function takenBack<Line extends BackLine>(
  db: Database,
  company: string,
  { id, source }: { id: string; source: string },
  lines: readonly Line[],
): Map<Line, Part<StoredLine>[]> {
  const sold = storedLines(db, company, source)
  // One box of twelve would come back as twelve boxes.
  const other = lines.find(({ goods }) => sold.some((line) => line.closed && line.goods === goods))
  if (other) refuse(`“${other.name}”的基本单位已修改，不能按原单退货`)
  const others = db.all<{ line: string; base: number }>(
    `select source_line line, sum(base) base
     from trade back cross join trade_line line on line.company = back.company and line.orders = back.id
     where back.company = :company and source = :source and back.id <> :id and live = 1 group by source_line`,
    { company, id, source },
  )
  const taken = new Map(others.map(({ line, base }) => [line, base]))
  const leftOf = (line: StoredLine) => line.base - (taken.get(line.id) ?? 0)
  const back = lines.filter(({ goods }) => goods).map((own) => ({ ...own, own, line: own.of, isFree: !own.total }))
  const laid = [...layAll(sold, back, leftOf)]
  for (const [line, { left }] of laid) {
    if (!left) continue
    const named = sold.filter((one) => one.id === line.line && isSame(one, line))
    const open = named.length ? named : sold.filter((one) => isSame(one, line))
    const most = open.reduce((all, one) => all + leftOf(one), 0)
    const name = line.combination ? `${line.name}(${line.combination})` : line.name
    refuse(`“${name}”最多可退${toCount(part(Math.max(most, 0), 1000, line.scale))}${line.unit}`)
  }
  return new Map(laid.map(([{ own }, { parts }]) => [own, parts]))
}
