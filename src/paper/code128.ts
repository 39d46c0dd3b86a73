/** Figures that stand in pairs: at an end four of them save room, between letters six. */
function signsOf(text: string): number {
  const runs = text.match(/\d+|\D+/g) ?? []
  return runs.reduce((sum, run, place) => {
    const neighbours = Number(place > 0) + Number(place < runs.length - 1)
    if (!/\d/.test(run) || run.length < 2 + 2 * neighbours) return sum + run.length
    // An odd figure stands alone, and each change between letters and pairs is a sign, too.
    const isOdd = run.length % 2
    return sum + (run.length - isOdd) / 2 + neighbours + (isOdd && !neighbours ? 2 : isOdd)
  }, 0)
}

const barsFor = (signs: number): number => 11 * signs + 35
/** How many bars wide a code gets; label printers set figures in pairs by themselves, unless the kind ends in "M". */
export const barsOf = (text: string, kind: string): number => barsFor(kind === '128' ? signsOf(text) : text.length)
/** And at most, whatever the printer makes of it. */
export const mostBars = (text: string): number => barsFor(text.length)
