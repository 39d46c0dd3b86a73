import type { SerialPick } from '@/records/stockForms'

/** The most that one line can carry. */
export const MOST_SERIALS = 5000

/** C1 and c1 stand on one piece. */
const same = (sn: string): string => sn.trim().toLowerCase()

/** The list with the numbers of a text, "SN1,SN2", or with pieces that are known, as far as it does not hold them yet. */
export function withSerials(list: readonly SerialPick[], pieces: readonly (string | SerialPick)[]): SerialPick[] {
  const known = new Set(list.map(({ sn }) => same(sn)))
  const added = pieces
    .map((piece) => (typeof piece === 'string' ? { sn: piece, remark: '' } : piece))
    .filter(({ sn }) => sn && !known.has(same(sn)) && known.add(same(sn)))
  return [...list, ...added]
}

/** Numbers in a row, as wide as the first: 3 from "A" and "008" are A008, A009, A010. None when the start is no number. */
export function numbersInRow(prefix: string, start: string, count: number): string[] {
  const first = start.trim()
  const times = Math.trunc(count)
  if (!/^\d+$/.test(first) || !(times > 0) || times > MOST_SERIALS) return []
  // Long numbers would be rounded as ordinary ones.
  return Array.from(
    { length: times },
    (_, step) => prefix + String(BigInt(first) + BigInt(step)).padStart(first.length, '0'),
  )
}

/** Why the list cannot be taken over; "" when it can. Boxes of 1,500 are split by threes. */
export function serialsFault(list: readonly SerialPick[], most?: number, step = 1): string {
  const numbers = list.map(({ sn }) => sn.trim())
  if (!numbers.length) return '请添加序列号'
  if (numbers.includes('')) return '序列号不能为空'
  const seen = new Set<string>()
  const twice = numbers.find((sn) => seen.size === seen.add(same(sn)).size)
  if (twice) return `序列号重复：${twice}`
  if (most !== undefined && numbers.length > (most || 1)) return `最多允许添加${most || 1}个序列号`
  return numbers.length % step ? `序列号个数需为${step}的倍数` : ''
}
