const sumOf = (heights: readonly number[]): number => heights.reduce((sum, height) => sum + height, 0)
/** Totals on a page of their own could belong to any document. */
const FEWEST = 3

export interface Room {
  /** For rows on the first page, whose heading says more, and on the others. */
  first: number
  next: number
  /** What the totals take of the last page. */
  totals: number
  /** What the sum of a page takes, where there are several. */
  sum: number
}

/** How many rows stand on each page: whole ones, and some of them with the totals. */
export function breakRows(heights: readonly number[], { first, next, totals, sum }: Room): number[] {
  if (sumOf(heights) + totals <= first) return [heights.length]
  const isRoomy = (count: number) => sumOf(heights.slice(-count)) + totals <= next - sum
  const fewest = [FEWEST, FEWEST - 1].find(isRoomy) ?? 1
  const counts: number[] = []
  let rest = heights
  for (;;) {
    const room = (counts.length ? next : first) - sum
    if (counts.length && (rest.length < 2 || sumOf(rest) + totals <= room)) return [...counts, rest.length]
    let fitting = 0
    for (let used = rest[0] ?? 0; fitting < rest.length && used <= room; used += rest[fitting] ?? 0) fitting++
    const count = Math.max(1, Math.min(fitting, rest.length - fewest))
    counts.push(count)
    rest = rest.slice(count)
  }
}
