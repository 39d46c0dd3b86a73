import type { CountedLine } from './lines.ts'

type Counted = Pick<CountedLine, 'goods' | 'combination' | 'unit' | 'scale' | 'base'>

/** A line of a document, by the id that it has as long as it stands there. */
export type IdLine = Counted & { id: string; total: number }

/** What somebody sends of a line: with its id, or added by hand, perhaps at a price or expressly for free. */
export type Named = Counted & { line?: string; isFree?: boolean }

/** Whether something can be of a line at all. */
export const isSame = (one: Counted, other: Counted): boolean =>
  one.goods === other.goods && one.combination === other.combination && one.base > 0 === other.base > 0

/** What was added by hand is of free lines first if it is free, then of those in the same unit, then in boxes as big. */
export const unlike = ({ total, unit, scale }: IdLine, amount: Named): number =>
  ((amount.isFree ?? !total) === !total ? 0 : 4) + (unit !== amount.unit ? 2 : scale !== amount.scale ? 1 : 0)

/** Some of a line that has moved or was taken back. */
export interface Part<Line> {
  line: Line
  base: number
}

/**
 * The lines of a document that each amount is of: the one that it names. What names none was added by hand, and is of the
 * first lines of the same goods that have room. Those that name their line come first, since others would take its room.
 * What finds none is "left".
 */
export function layAll<Line extends IdLine, Amount extends Named>(
  lines: readonly Line[],
  amounts: readonly Amount[],
  roomOf: (line: Line) => number,
): Map<Amount, { parts: Part<Line>[]; left: number }> {
  const rooms = new Map(lines.map((line) => [line, roomOf(line)]))
  const ids = new Map(lines.map((line) => [line.id, line]))
  const namedBy = (amount: Amount): Line | undefined => {
    const line = ids.get(amount.line ?? '')
    return line && isSame(line, amount) ? line : undefined
  }
  function lay(amount: Amount) {
    const named = namedBy(amount)
    const open = lines.filter((line) => isSame(line, amount))
    const turns = named ? [named] : open.sort((one, other) => unlike(one, amount) - unlike(other, amount))
    const parts: Part<Line>[] = []
    let left = amount.base
    for (const line of turns) {
      const room = rooms.get(line)!
      const base = left > 0 ? Math.min(left, Math.max(room, 0)) : Math.max(left, Math.min(room, 0))
      if (!base) continue
      rooms.set(line, room - base)
      parts.push({ line, base })
      left -= base
    }
    return { parts, left }
  }
  const turns = [...amounts.filter(namedBy), ...amounts.filter((one) => !namedBy(one))]
  return new Map(turns.map((amount) => [amount, lay(amount)]))
}
