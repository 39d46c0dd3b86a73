import { isCase, isWeight } from './numbers.ts'
import type { Count } from './pieces.ts'

type Quantity = Pick<Count, 'quantity' | 'unit'>
export interface Unit {
  unit: string
  scale: number
}

const OPEN: Quantity = { quantity: null, unit: '' }
/** "3提2罐" is a pack and some more. */
const rank = (count: Count) => (isCase(count) ? 2 : count.unit === '提' ? 1 : 0)

/** What all counts of one goods mean: one quantity, or boxes and a few loose pieces. `unitsOf` tells in what it comes. */
export function quantitiesOf(counts: Count[], unitsOf: () => Unit[]): Quantity[] {
  const isPlain = !counts[1] && !counts[0]?.isTimes && counts[0]?.unit !== '块'
  const scales = new Map(isPlain ? [] : unitsOf().map(({ unit, scale }) => [unit, scale]))
  const hasCases = counts.some(isCase)
  /** "5箱 45块" and "5箱 45" have a price. */
  const isPrice = ({ quantity, unit }: Count) => unit === '块' || (!unit && hasCases && quantity! >= 10)
  /** "10kg×5袋" are five bags unless the shop has boxes of five. */
  const isPack = ({ quantity, unit, isTimes }: Count) =>
    isTimes && quantity! > 1 && (!scales.size || [...scales.values()].includes(quantity! * (scales.get(unit) ?? 1)))
  const [count, loose, more] = counts
    .filter((one) => !counts[1] || !(one.isTimes || isPrice(one)))
    .map(({ quantity, ...one }) => ({ ...one, quantity: isPack({ quantity, ...one }) ? null : quantity }))

  if (!count) return [OPEN]
  const { quantity, unit } = count
  // "五花肉 30块" is what it may cost where it comes by the 斤.
  if (unit === '块' && scales.size && !scales.has(unit)) return [OPEN]
  if (!loose) return [{ quantity, unit }]
  if (more || rank(count) <= rank(loose) || isWeight(loose) || !loose.unit) return [OPEN]
  // "5箱120瓶" says the same twice.
  const each = loose.isMore ? 0 : (loose.quantity ?? 0) / (quantity || 1)
  const inCase = scales.get(unit)! / scales.get(loose.unit)!
  if (each && each === inCase) return [{ quantity, unit }]
  const isLikelySame = !inCase && each >= 6 && Number.isInteger(each)
  return [
    { quantity, unit },
    { quantity: isLikelySame ? null : loose.quantity, unit: loose.unit },
  ]
}
