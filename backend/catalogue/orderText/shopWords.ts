import { anyOf, HAN, MEASURES } from './numbers.ts'
import { apart, sameSigns } from './signs.ts'

/** Before a count it tells of goods that somebody has, had or gave back, or of several shops. */
const TOLD =
  /[有剩退欠赠换缺差了坏破漏错各每]|过(?:$|期)|多发|盘点|收到|没到|到货|昨天|上次|上月|个月|记得|那(?=$|些|几)/

const plain = (text: string) => sameSigns(text).replace(/\s/g, '').toLowerCase()

export type ShopWords = ReturnType<typeof shopWords>

/** What the names of a shop's goods tell about an order. */
export function shopWords(order: string, goods: string[], makers: string[], find: (name: string) => string) {
  const written = plain(order)
  const brands = makers.map(plain).filter(Boolean)
  const names = [...goods.map(plain), ...brands]
  const all = apart(names.join('\n'))
  const found = names.filter((name) => /\p{L}/u.test(name) && written.includes(name))
  // "来一桶" is mostly said of oil: it is a brand only where the shop has it.
  if (all.includes('来一桶')) found.push('来一桶')
  /** "1664" and "555" are beer and cigarettes. */
  const numbers = names.flatMap((name) => /^\d{2,}(?=\p{Script=Han})/u.exec(name) ?? [])
  const heads = goods
    .flatMap((name) => /^\p{Script=Han}{2,}/u.exec(name) ?? [])
    .filter((name) => written.includes(name))

  /** Tells whether a goods is called so, whole or in part. */
  const knows = (text: string) => text !== '' && all.includes(apart(text.replaceAll(' ', '').toLowerCase()))

  /**
   * Tells whether words beside goods are none, as "张姐要" in "张姐要5箱可乐" and "放门口" in "可乐5箱放门口". A customer may
   * name anybody there, so what counts is that they name no goods of the shop, while the others do.
   */
  function isBeside(words: string, goods: string): boolean {
    const letters = words.replace(/\P{L}/gu, '')
    const pairs = Array.from(words.matchAll(/\p{L}(?=(\p{L}))/gu), ([one, next]) => one + next)
    const [name = ''] = /\p{Script=Han}{2,}/u.exec(goods) ?? []
    // "奥利奥5箱草莓味" says which, and who tells a longer story means something else.
    const isWhich = /[装味款色号的]$/.test(name) && !heads.some((head) => name.startsWith(head))
    if (!name || isWhich || letters.length > 20 || TOLD.test(words)) return false
    return knows(name) && !(pairs.length ? pairs : [letters || words.trim()]).some(knows)
  }

  const isGoods = (name: string) => heads.includes(name)
  /** The goods of "可乐 雪碧", where both are named in full. */
  const separate = (name: string) => (!knows(name) && name.split(' ').every(isGoods) ? name.split(' ') : [name])

  /**
   * The order with a blank between goods that stand close, a sign between "五花肉500g" and "土豆 2斤", and "来1瓶可乐" for
   * "来瓶可乐".
   */
  function clear(unit: string): string {
    const head = anyOf(heads) || '(?!)'
    return order
      .replace(new RegExp(`(${head})(?=(${head}))`, 'g'), (one, _, next) => (knows(one + next) ? one : `${one} `))
      .replace(new RegExp(`((?:${head}) ?\\d[\\d.]* ?(?:${MEASURES})) ?(?=${head})`, 'gi'), '$1、')
      .replace(new RegExp(`(?<=[来拿要搬送])(${unit})(?=([${HAN}])([${HAN}]))`, 'g'), (one, _, first, second) =>
        knows(first + second) && !knows(one + first) ? `1${one}` : one,
      )
  }
  return { plain, names, brands, found, numbers, find, knows, isBeside, isGoods, separate, clear }
}
