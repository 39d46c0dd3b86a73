/** Named values: the fields of a goods row, or the locals of a script. */
export type Fields = Record<string, unknown>

/** A failure whose text is meant for the user. */
export class FormulaError extends Error {}

/** Names come from traders: "constructor" is a field only where the row itself has one. */
export const has = (fields: Fields | undefined, name: string): boolean => !!fields && Object.hasOwn(fields, name)

const DECIMAL = /^[-+]?(\d+(\.\d*)?|\.\d+)(e[-+]?\d+)?$/i

function readNumber(text: string): number {
  const trimmed = text.trim()
  if (!trimmed) return 0
  return DECIMAL.test(trimmed) ? Number(trimmed) : NaN
}

/** " 1.5 " is 1.5, nothing is 0, "红色" is not a number. */
export function toNumber(value: unknown): number {
  if (typeof value === 'number') return value
  if (typeof value === 'string') return readNumber(value)
  if (Array.isArray(value)) return value.length > 1 ? NaN : toNumber(value[0])
  return typeof value === 'object' && value ? NaN : Number(value ?? 0)
}

/** What operators calculate with: a text that is no number counts as 0. */
export const toOperand = (value: unknown): number => toNumber(value) || 0

export const isTrue = (value: unknown): boolean =>
  typeof value === 'string' ? !['', '0', 'false'].includes(value) : toOperand(value) !== 0

/** The nearest decimal to the binary value: 2.345 gives 2.35, and 1.005, which lies below the tie, gives 1. */
export const roundTo = (value: number, digits: number): number => Number(value.toFixed(digits))
