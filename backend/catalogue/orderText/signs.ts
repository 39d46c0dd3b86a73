import { NUMERALS, numberOf } from './numbers.ts'

const SMILEY = /\p{Emoji_Presentation}|\p{Extended_Pictographic}\uFE0F|\u200D|\uFE0F|\[\p{L}{1,6}\](?! ?\d)/gu

const SPOKEN = new RegExp(
  `(?<![统第\\d${NUMERALS}])[${NUMERALS}]{1,7}?(?=(?:毫升|公斤|千克|升|克)(?!级)|连[包装杯袋瓶])`,
  'g',
)

/** What orders from the south are written in, each sign before its plain one. */
const FULL =
  '紅红東东鵬鹏飲饮農农寶宝歲岁嵗岁鹽盐雞鸡醬酱蠔蚝樂乐鮮鲜麵面麥麦龍龙魚鱼蝦虾貢贡餅饼糧粮條条個个雙双號号張张塊块幫帮給给訂订單单貨货點点請请謝谢葉叶綠绿藍蓝無无純纯淨净濃浓節节頭头鍋锅紙纸絲丝燒烧豬猪鴨鸭蘋苹檸柠棗枣壺壶壇坛凍冻湯汤圓圆餃饺豐丰華华標标廣广蘭兰萬万還还後后這这來来嗎吗樣样們们對对錯错島岛煙烟長长黃黄腸肠濕湿漿浆錦锦蔥葱薑姜門门'
const PLAIN = new Map(Array.from(FULL.matchAll(/(.)(.)/g), ([, full, plain]) => [full!, plain!]))

/** Sizes are said "五百毫升" and written "30cm*100m", "30cm x 100m" or "30cm×100m". */
export const sameSigns = (text: string): string =>
  text
    .normalize('NFKC')
    .replace(/\p{Script=Han}/gu, (sign) => PLAIN.get(sign) ?? sign)
    .replace(/【/g, '(')
    .replace(/】/g, ')')
    .replace(SPOKEN, (number) => `${numberOf(number) ?? number}`)
    .replace(/\*|(?:(?<![a-z])|(?<=\d[a-z]{1,2}))x(?= ?\d)/gi, '×')

/** "1、红牛 2、雪碧 各5箱" has no count of 2. Where the numbers are in another order they may be counts. */
const LIST = /(^[^\p{L}\d\n]*|: ?\(?)1 ?[.、)](?!\d)(.+)/gmu
const LIST_NUMBER = / ?\(?(?<![\d.×:]|: )(\d{1,2}) ?[.、)](?= ?\p{L})/gu
function withoutNumbers(line: string, before: string, list: string): string {
  const numbers = Array.from(list.matchAll(LIST_NUMBER), ([, number]) => Number(number))
  const isList = numbers.length > 0 && numbers.every((number, place) => number === place + 2)
  return isList ? before.replace('(', ' ') + list.replace(LIST_NUMBER, '、') : line
}

/** An order without smileys, list numbers and the many signs that lead to a count. */
export const plainOrder = (order: string): string =>
  sameSigns(order.replace(/[①-⑳]|\d\uFE0F?\u20E3/gu, '\n').replace(SMILEY, ' '))
    .replace(/(?:[^\S\n]|[|「」『』《》])+/g, ' ')
    .replace(/[.。]{2,}|[—–-]{2,}(?!>)/g, ' ')
    .replace(LIST, withoutNumbers)
    .replace(/^[^\p{L}\d\n¥×([]*(?:\(?(?:\d{1,2}|[一二三四五六七八九十]{1,2}) ?[.、)](?!\d))?/gmu, '')

const SHORT: Record<string, string> = { 公斤: 'kg', 千克: 'kg', 毫升: 'ml', 克: 'g', 升: 'l', 连装: '连包' }
const LONG = new RegExp(`(?<=\\d)(?:${Object.keys(SHORT).join('|')})`, 'g')
export const shortUnits = (text: string): string => text.replace(LONG, (unit) => SHORT[unit]!)

/** Numbers count whole: "红牛2" is no part of "红牛250ml". */
export const apart = (text: string): string => shortUnits(text).replace(/\d[\d.]*/g, ' $& ')
