import { refuse } from '../refuse.ts'

const MINUTE = 60_000

/**
 * How often one network address may do something, and within how many minutes. The twenty phones of a shop share one:
 * who plays with captchas keeps the others waiting for minutes only.
 */
const MOST = {
  /** SMS that were sent. */
  sms: [120, 60],
  /** Pictures of captchas. */
  captcha: [300, 10],
  /** Captchas that were read wrong. */
  misread: [60, 10],
} as const
export type Limited = keyof typeof MOST

interface Count {
  count: number
  since: number
}

/** Counts by network address, in memory: an attacker gains nothing from a restart that he cannot bring about. */
const counts = new Map<string, Count>()

function countOf(what: Limited, address: string, now: number): Count {
  const key = `${what} ${address}`
  const known = counts.get(key)
  if (known && now - known.since < MOST[what][1] * MINUTE) return known
  if (counts.size > 10_000) for (const [old, { since }] of counts) if (now - since >= 60 * MINUTE) counts.delete(old)
  const fresh = { count: 0, since: now }
  counts.set(key, fresh)
  return fresh
}

/** Says no to an address that has had its share. */
export function checkLimit(what: Limited, address: string, now: number): void {
  const [most, minutes] = MOST[what]
  if (countOf(what, address, now).count >= most) refuse(`操作过于频繁，请${minutes}分钟后再试`, 'too-often')
}

export const countUse = (what: Limited, address: string, now: number): number => ++countOf(what, address, now).count
