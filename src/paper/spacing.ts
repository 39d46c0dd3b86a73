/*
 * Turns spacings and sizes, as templates write them, into plain numbers.
 */
import type { Spacing } from '@/records/print'

export type Sides = Record<'top' | 'right' | 'bottom' | 'left', number>

export function parseMargin(value?: Spacing | null): Sides {
  if (typeof value === 'number') return { top: value, right: value, bottom: value, left: value }
  if (Array.isArray(value)) {
    // Missing sides follow CSS: [6, 0] gives top 6, right 0, bottom 6, left 0.
    const [top = 0, right = top, bottom = top, left = right] = value
    return { top, right, bottom, left }
  }
  // Sides an object leaves out stay 0.
  return { top: 0, right: 0, bottom: 0, left: 0, ...(typeof value === 'object' && value) }
}

/** Dots, or a share of the whole: "50%" of 384 is 192. */
export function parseNumValue(value: unknown, total: number): number {
  if (typeof value === 'number' && !Number.isNaN(value)) return value
  const share = typeof value === 'string' && value.endsWith('%') ? parseFloat(value) : NaN
  // A plain "50" throws just as NaN does.
  if (Number.isNaN(share)) throw new Error('解析数值错误')
  return (share * total) / 100
}
