import { NUMERALS, numberOf } from './numbers.ts'

const SMILEY = /\p{Emoji_Presentation}|\p{Extended_Pictographic}\uFE0F|\u200D|\uFE0F|\[\p{L}{1,6}\](?! ?\d)/gu

const SPOKEN = new RegExp(`(?<![统第\\d${NUMERALS}])[${NUMERALS}]{1,7}?(?=(?:毫升|公斤|千克|升|克)(?!级))`, 'g')

/** Sizes are said "五百毫升" and written "30cm*100m", "30cm x 100m" or "30cm×100m". */
export const sameSigns = (text: string): string =>
  text
    .normalize('NFKC')
    .replace(/【/g, '(')
    .replace(/】/g, ')')
    .replace(SPOKEN, (number) => `${numberOf(number) ?? number}`)
    .replace(/\*|(?:(?<![a-z])|(?<=\d[a-z]{1,2}))x(?= ?\d)/gi, '×')

/** An order without smileys, list numbers and the many signs that lead to a count. */
export const plainOrder = (order: string): string =>
  sameSigns(order.replace(/[①-⑳]|\d\uFE0F?\u20E3/gu, '\n').replace(SMILEY, ' '))
    .replace(/(?:[^\S\n]|[|「」『』《》])+/g, ' ')
    .replace(/[.。]{2,}|[—–-]{2,}(?!>)/g, ' ')
    .replace(/^[^\p{L}\d\n¥×([]*(?:\(?(?:\d{1,2}|[一二三四五六七八九十]{1,2}) ?[.、)](?!\d))?/gmu, '')

/** Numbers count whole: "红牛2" is no part of "红牛250ml". */
export const apart = (text: string): string => text.replace(/\d[\d.]*/g, ' $& ')
