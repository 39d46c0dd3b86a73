import { part } from '../../exact.ts'
import { refuse } from '../../refuse.ts'
import type { CountedLine } from '../../ledgers/lines.ts'
import type { StockLine } from '../../ledgers/stock.ts'
import type { StoredLine } from '../trade/lines.ts'

/** Some pieces of a line in a row, with what was picked for them. */
function cut(line: StockLine, from: number, to: number): StockLine {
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

export interface ReceivedLine extends StockLine {
  /** A free line of the document, as that proposed it. */
  isOrdered?: boolean
  /** The line of the document that it came for at another price than that has. */
  typed?: number
}

const isGift = ({ base, price, worth = price }: StockLine): boolean => base > 0 && worth === 0

/**
 * What a supplier gives away uses up what is left of the purchase's own free lines. All beyond that is no part of it, or
 * goods that were paid for would be refused.
 */
export function partGifts(lines: readonly ReceivedLine[], bought: readonly StoredLine[]) {
  const ordered = lines.filter((line) => line.goods && line.base && !isGift(line))
  const gifts: StockLine[] = []
  const sumOf =
    (line: CountedLine) =>
    <One extends CountedLine>(all: readonly One[], amount: (one: One) => number): number =>
      all
        .filter((one) => one.goods === line.goods && one.combination === line.combination && one.base > 0)
        .reduce((total, one) => total + amount(one), 0)
  // What somebody has priced takes no free one's place, or that would come on top.
  for (const line of ordered.filter(({ base, price }) => base > 0 && price)) {
    const sum = sumOf(line)
    const paid = sum(bought, ({ total, rest }) => (total ? rest : 0))
    const isMixed = sum(bought, ({ total }) => (total ? 0 : 1)) && sum(bought, ({ total }) => (total ? 1 : 0))
    if (isMixed && sum(ordered, ({ base }) => base) > paid) refuse(`“${line.name}”超出单据的数量，其余的是赠品`)
  }
  const given = lines.filter(isGift)
  for (const gift of [...given.filter(({ isOrdered }) => isOrdered), ...given.filter(({ isOrdered }) => !isOrdered)]) {
    const sum = sumOf(gift)
    // Where all that is to come has come for nothing, none of it is on top.
    const isAll =
      !sum(ordered, (line) => (isGift(line) ? 0 : 1)) &&
      sum(given, ({ base }) => base) >= sum(bought, ({ rest }) => rest)
    const free =
      sum(bought, ({ total, rest }) => (total && !isAll ? 0 : rest)) - sum(ordered.filter(isGift), ({ base }) => base)
    // Whoever sees no prices counts free ones among the others.
    const left = sum(bought, ({ rest }) => rest) - sum(ordered, ({ base }) => base)
    const share = Math.max(0, Math.min(free, left, gift.base))
    // Somebody else has booked it since the form was opened.
    if (gift.isOrdered && share < gift.base) refuse(`“${gift.name}”超出单据的数量`)
    if (share) ordered.push(cut(gift, 0, share))
    if (share < gift.base) gifts.push(cut(gift, share, gift.base))
  }
  return { ordered, gifts }
}
