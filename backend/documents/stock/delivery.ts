import { part } from '../../exact.ts'
import { layAll } from '../../ledgers/parts.ts'
import type { StockLine } from '../../ledgers/stock.ts'
import type { StoredLine } from '../trade/lines.ts'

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

/**
 * Tells what a supplier has given on top from what he was to bring: free goods that somebody has added by hand, as far as
 * they are none that the purchase has for free itself.
 */
export function withoutGifts<Line extends StockLine>(lines: readonly Line[], bought: readonly StoredLine[]) {
  const free = bought.filter(({ total }) => !total)
  const isGiven = (line: Line) => !line.line && line.price === 0 && line.base > 0
  const laid = layAll(
    free,
    lines.filter((line) => isGiven(line) || free.some(({ id }) => id === line.line)),
    ({ rest }) => rest,
  )
  const ordered: Line[] = []
  const gifts: Line[] = []
  for (const line of lines.filter(({ goods, base }) => goods && base)) {
    const own = isGiven(line) ? line.base - laid.get(line)!.left : line.base
    if (own) ordered.push(cut(line, 0, own))
    if (own !== line.base) gifts.push(cut(line, own, line.base))
  }
  return { ordered, gifts }
}
