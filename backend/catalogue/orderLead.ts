import { TOLD } from './orderWords.ts'

/**
 * Tells whether what stands before the first count only leads to it, as "张姐要" in "张姐要5箱可乐". A customer may name
 * anybody there, so what counts is that it names no goods of the shop, while what stands behind does.
 */
export function leadingWords(names: string[]) {
  const all = names.join('\n')
  return (before: string, behind: string): boolean => {
    const letters = before.replace(/\P{L}/gu, '')
    const [goods = ''] = /\p{Script=Han}{2,}/u.exec(behind) ?? []
    // "奥利奥5箱草莓味" says which, and who tells a longer story means something else.
    if (!goods || /[装味款色号的]$/.test(goods) || letters.length > 20 || TOLD.test(before)) return false
    const pairs = Array.from(letters.slice(1), (_, place) => letters.slice(place, place + 2))
    return all.includes(goods) && !(pairs.length ? pairs : [letters]).some((pair) => all.includes(pair))
  }
}
