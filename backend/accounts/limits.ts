import { refuse } from '../refuse.ts'

const HOUR = 3_600_000

/** How often one network address may do something in an hour. The twenty phones of a shop share one. */
const MOST = {
  /** SMS that were sent. */
  sms: 120,
  /** Pictures of captchas. */
  captcha: 1200,
  /** Captchas that were read wrong. */
  misread: 240,
}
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
  if (known && now - known.since < HOUR) return known
  if (counts.size > 10_000) for (const [old, { since }] of counts) if (now - since >= HOUR) counts.delete(old)
  const fresh = { count: 0, since: now }
  counts.set(key, fresh)
  return fresh
}

/** Says no to an address that has had its share. */
export function checkLimit(what: Limited, address: string, now: number): void {
  if (countOf(what, address, now).count >= MOST[what]) refuse('操作过于频繁，请一小时后再试', 'too-often')
}

export const countUse = (what: Limited, address: string, now: number): number => ++countOf(what, address, now).count
