import { Decimal } from 'decimal.js'

/** A figure to calculate with to the last digit; nothing and texts that are no number are 0. */
export const exact = (value: unknown): Decimal => new Decimal(Number(value) || 0)
