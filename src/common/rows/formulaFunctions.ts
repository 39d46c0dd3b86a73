/*
 * Holds the functions that scripts call by name; the numeric ones convert their arguments first,
 * while `if` hands back the chosen one untouched.
 */
import { FormulaError, roundTo, toNumber } from './values'

export type FormulaFunction = (...values: any[]) => unknown

/** NaN counts as empty, a text that is no number does not. */
const number = (value: unknown): number => toNumber(value || 0)

function round(value: unknown, digits: unknown): number {
  const places = Math.trunc(number(digits))
  // Put as a negation so that NaN is refused too.
  if (!(places >= 0 && places <= 100)) throw new FormulaError('round 的小数位数只能是 0 到 100')
  return roundTo(number(value), places)
}

function clamp(value: unknown, lowest: unknown, highest: unknown): number {
  const [x, low, high] = [number(value), number(lowest), number(highest)]
  // With its limits swapped it changes nothing: clamp(5, 10, 1) is 5.
  return low > high ? x : Math.min(Math.max(x, low), high)
}

/** What every script may call. */
export const FormulaFunctions: Record<string, FormulaFunction> = {
  round,
  floor: (x) => Math.floor(number(x)),
  ceil: (x) => Math.ceil(number(x)),
  abs: (x) => Math.abs(number(x)),
  min: (...values) => Math.min(...values.map(number)),
  // Without arguments this gives -Infinity, and min gives Infinity.
  max: (...values) => Math.max(...values.map(number)),
  pow: (a, b) => number(a) ** number(b),
  pct: (a, b) => (number(a) * number(b)) / 100,
  clamp,
  if: (condition, a, b) => (toNumber(condition) ? a : b),
}
