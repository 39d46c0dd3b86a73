import { part, toCents } from '../../exact.ts'
import type { CountedLine } from '../../ledgers/lines.ts'
import { fill } from '../../ledgers/progress.ts'
import { amountText, nameOf, type StockLine } from '../../ledgers/stock.ts'
import { refuse } from '../../refuse.ts'
import { cent2yuan } from '../../shared.ts'
import type { StoredLine } from '../trade/lines.ts'

/** Goods that came for a document, as its form brings them. */
export interface DeliveredLine extends StockLine {
  /** Which line of the document it was read from, -1 for none. */
  place: number
  /** Whether it costs what the document says by now. */
  isAsBought: boolean
  /** Whether somebody has put another price in the place of the one that the form had proposed. */
  isTyped: boolean
}

export const isSame = (one: CountedLine, other: CountedLine): boolean =>
  one.goods === other.goods && one.combination === other.combination && one.base > 0 === other.base > 0

/** Whether as many goods of a line cost that much, give or take the rounding of one unit. What is free costs nothing. */
export const isWorth = (
  { total, base }: StoredLine,
  some: Pick<CountedLine, 'base' | 'count'>,
  worth: number,
): boolean => !total === !worth && Math.abs(part(total, some.base, base) - worth) <= 1 + Math.abs(some.count) / 2000

export const isFree = ({ price, worth = price }: StockLine): boolean => worth === 0

/** Some pieces of a line in a row, with what was picked for them. */
function cut<Line extends StockLine>(line: Line, from: number, to: number): Line {
  let end = 0
  return {
    ...line,
    base: to - from,
    count: part(line.count, to, line.base) - part(line.count, from, line.base),
    ...(line.serials && { serials: line.serials.slice(from / 1000, to / 1000) }),
    ...(line.batches && {
      batches: line.batches.flatMap((batch) => {
        const start = end
        end += batch.base
        const base = Math.min(end, to) - Math.max(start, from)
        return base > 0 ? [{ ...batch, base }] : []
      }),
    }),
  }
}

const restOf = (lines: readonly StoredLine[]): number => lines.reduce((all, { rest }) => all + rest, 0)

/** The same goods may stand in the form at several prices. */
function refuseMore(line: StockLine, open: readonly StoredLine[]): never {
  const { price, unit } = line
  const which = price === undefined ? '' : price ? `（每${unit}${cent2yuan(toCents(price))}元）` : '（赠品）'
  const rest = Math.abs(restOf(open))
  // Other rows of the form want the same ones.
  const all = Math.abs(line.base) > rest ? '' : '合计'
  refuse(`${nameOf(line)}${which}${all}超出单据的数量，仅剩${amountText(line, rest)}`)
}

/**
 * Lays what has come over the lines of its purchase: each takes what is still to come of those that it can be. What costs
 * something beyond that is refused; what costs nothing is a gift on top, or goods that were paid for would be refused later.
 */
export function layDelivery(lines: readonly DeliveredLine[], bought: readonly StoredLine[]) {
  const left = new Map(bought.map((one) => [one, one.rest]))
  const ordered: DeliveredLine[] = []
  const gifts: DeliveredLine[] = []
  const listedOf = ({ place }: DeliveredLine) => bought[place]
  const isGiven = (line: DeliveredLine) =>
    line.price === 0 && line.base > 0 && !(line.isAsBought && listedOf(line)?.total)
  /** Free goods that stand in the purchase, and not what somebody has added. */
  const isProposed = (line: DeliveredLine) => line.isAsBought && !!listedOf(line)

  /** At the price of its line: those that cost the same stand in one row. */
  const alike = (listed: StoredLine) =>
    bought.filter((one) => isSame(one, listed) && isWorth(listed, { ...one, count: one.base }, one.total))

  /** The lines whose goods these can be. */
  function fitting(line: DeliveredLine, later: readonly DeliveredLine[]): StoredLine[] {
    const same = bought.filter((one) => isSame(one, line))
    const listed = listedOf(line)
    if (line.price === undefined) return same
    if (listed && (!isGiven(line) || isProposed(line))) return alike(listed)
    if (!isGiven(line)) {
      // What has a price is none of the free ones.
      const paid = same.filter(({ total }) => total)
      return paid.length ? paid : same
    }
    // Where all that is to come has come for nothing, none of it is on top.
    const isAll =
      ordered.every((one) => !isSame(one, line) || isFree(one)) &&
      later.filter((one) => isSame(one, line)).reduce((all, { base }) => all + base, 0) >=
        same.reduce((all, one) => all + left.get(one)!, 0)
    return isAll ? same : same.filter(({ total }) => !total)
  }

  const moving = lines.filter(({ goods, base }) => goods && base)
  const turns = [
    moving.filter((line) => !isGiven(line) && listedOf(line)),
    moving.filter((line) => isGiven(line) && isProposed(line)),
    moving.filter((line) => !isGiven(line) && !listedOf(line)),
    moving.filter((line) => isGiven(line) && !isProposed(line)),
  ].flat()
  for (const [turn, line] of turns.entries()) {
    const listed = listedOf(line)
    const most = fitting(line, turns.slice(turn))
    // The line that was meant comes first, unless it has too few left.
    const meant = most.filter((one) => one === listed && Math.abs(left.get(one)!) >= Math.abs(line.base))
    const open = { ...line, value: 0 }
    const parts: DeliveredLine[] = []
    fill(
      [...meant, ...most],
      open,
      (one) => left.get(one)!,
      (one, base) => {
        const rest = left.get(one)!
        left.set(one, rest - base)
        // Three thirds come to all of it.
        const worth = Math.abs(part(one.total, rest, one.base) - part(one.total, rest - base, one.base))
        const place = bought.indexOf(one)
        parts.push({ ...line, place, base, count: part(line.count, base, line.base), worth })
      },
    )
    if (isGiven(line)) {
      // Somebody else may have booked the line whose goods are said to have come for nothing.
      const row = listed ? alike(listed) : []
      if (listed && (line.base > restOf(row) || (open.base && isProposed(line)))) refuseMore(line, row)
      const laid = line.base - open.base
      if (laid) ordered.push(cut(line, 0, laid))
      if (open.base) gifts.push(cut(line, laid, line.base))
      continue
    }
    if (open.base) refuseMore(line, most)
    if (!line.isAsBought) ordered.push({ ...line, place: parts[0]!.place })
    // Each price is booked apart, so that it can be put right and taken back. What was picked stays together.
    else if (!line.trace) ordered.push(...parts)
    else ordered.push({ ...line, worth: parts.reduce((all, { worth = 0 }) => all + worth, 0) })
  }
  return { ordered, gifts }
}
