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
