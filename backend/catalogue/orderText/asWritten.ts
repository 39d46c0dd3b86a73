import { sameSigns } from './signs.ts'

// "x" and "*" are read as "×".
const LETTER = /(?!x)[\p{L}\p{N}]/giu
const lettersOf = (text: string) => sameSigns(text).match(LETTER)?.join('') ?? ''

/**
 * Finds what stands in an order where a text was read from it: "1,000罐" for "1000罐", and "可乐改成3箱" for "可乐→3箱".
 */
export function asWritten(order: string): (text: string) => string {
  const found = [...order.matchAll(LETTER)]
  const letters = found.map(([letter]) => sameSigns(letter)[0]).join('')
  return (text) => {
    if (order.includes(text)) return text
    const sought = text.split(/[→⇢⊖]/).map(lettersOf).filter(Boolean)
    const place = sought[0] && new RegExp(sought.join(String.raw`\p{L}{0,8}?`), 'u').exec(letters)
    if (!place) return text.replace(/ ?[→⇢⊖] ?/g, ' ').trim()
    const last = found[place.index + place[0].length - 1]!
    return order.slice(found[place.index]!.index, last.index + last[0].length).replace(/\s+/g, ' ')
  }
}
