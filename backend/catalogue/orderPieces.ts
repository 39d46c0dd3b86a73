import {
  BRANDS,
  CASES,
  CHANGE,
  COMMON_UNITS,
  CORRECTION,
  HESITATION,
  MEASURES,
  NUMBER,
  PLACE,
  RANGE,
  TYPOS,
  WRONG,
} from './orderWords.ts'

const HAN = String.raw`\u4e00-\u9fff`

/** The longest comes first, and blanks are up to the writer. */
const anyOf = (texts: string[]) =>
  [...new Set(texts)]
    .sort((one, other) => other.length - one.length)
    .map((text) => text.replace(/\s/g, '').replace(/[^\w\u4e00-\u9fff]/g, String.raw`\$&`))
    .map((text) => text.replace(/(?<!^|\\)(?=.)/g, ' ?'))
    .join('|')

/** The patterns by which the pieces of an order are known. What is counted in one of the names is none of the order. */
export function orderPieces(units: string[], names: string[]) {
  const unit = `(?:${anyOf([...units, ...COMMON_UNITS])}|[${Object.keys(TYPOS).join('')}](?![${HAN}]))`
  const count = `${NUMBER} ?${unit}半?`
  const newCount = ` ?(?:[要来] ?)?(?:${count}|\\d{1,3}$)`
  const pieces = `${NUMBER} ?(?!${CASES.join('|')})${unit}`

  const money = String.raw`¥?\d{1,6}(?:\.\d{1,2})?(?![\d.])`
  const coins = ' ?(?:元|块钱?)'
  const perUnit = `(?: ?/ ?${unit}|[一每]${unit})`
  const timesSize = '(?<=[a-z克升] ?× ?)'
  const size = [
    String.raw`${count}(?:提?装|套| ?/ ?${unit}(?![${HAN}]))`, // "24瓶装", "50只/包"
    `${timesSize}${pieces}(?= ?${count})`, // "250ml*16盒 10提"
    `(?:整[箱件]|每${unit}) ?${count}|一${unit} ?${pieces}(?<!块)(?= ?${count})`, // "整箱24瓶", "一箱24瓶 3箱"
  ]
  const aside = [
    `[@¥] ?${money}(?:${coins})?${perUnit}?`, // "¥45"
    `${money}(?:${coins}(?<!块)${perUnit}?|块?${perUnit})`, // "45元", "45一箱", "45块/箱"
    `(?<=${CASES.join('|')}) ?× ?${pieces}`, // "5箱*24瓶"
    `(?<=${unit}) ?× ?${money}(?:${coins}| ?= ?${money})`, // "5箱*45=225"
    // "5箱=120瓶", "共120瓶", "单价45"
    `(?:(?<=[\\d元块]|${unit}) ?=|[单总]价|合计|[一总]?共计?|小计) ?:? ?(?:${count}|${money}(?:${coins})?)`,
    // "还剩2箱", "可乐还有2箱"
    `(?:[还只就]?剩下?|(?<=\\S ?)(?<!${unit} ?)[还只就]有) ?${count}[了吗]?`,
  ]
  const perShop = `${NUMBER} ?(?:[个家间]? ?[店人] ?各?|[个家间] ?各)|每[个家间]? ?[店人]` // "2个店各5箱"
  const range = String.raw`${NUMBER} ?${unit}? ?${RANGE}|(?<![\d.])\d{1,2} ?[+×/]` // "3-5箱", "5+1箱"
  const bare = String.raw`(?<=[^\s×] |${unit}|[→⇢]|(?<![a-z\d克升] ?)× ?|各)(?<bare>\d{1,2})`

  return {
    /** Whatever none of these fits is part of a name. */
    piece: new RegExp(
      [
        `(?<name>${PLACE}|${anyOf([...BRANDS, ...names])}|${size.join('|')})`,
        `(?<aside>${aside.join('|')})`,
        // "可乐(5箱)" has its count there.
        String.raw`(?<note>(?:(?<=${unit} ?)|(?!\(${NUMBER} ?(?:${CASES.join('|')})\)))\([^()]*\))`,
        `(?:(?<unsure>(?:${perShop}|${range}) ?)|(?<packed>${timesSize}(?=${pieces}))|)(?<number>${NUMBER}) ?(?<unit>${unit})(?<half>半?)(?: ?左右)?`,
        // "可乐 5", but not "可乐 2 L" and "抽纸 3 层"
        String.raw`${bare}(?![\d.]| ?(?:${MEASURES})(?![a-z]))(?=$| (?:\d|\S{2}))`,
        // "可乐330ml×5" may be a pack.
        String.raw`(?<=[a-z克升] ?)× ?(?<open>\d{1,3})(?=$| [${HAN}]{2})(?! ${count})`,
      ].join('|'),
      'gi',
    ),
    /** "可乐5,200袋大米" are two goods. */
    thousands: new RegExp(String.raw`(?<![\d.,])[1-9]\d{0,2}(?:,\d{3})+(?= ?${unit}(?![a-z${HAN}])|$)`, 'gim'),
    /** What corrects earlier goods becomes a sign before what holds now; see `Goods`. */
    corrections: [
      // "不对，是4箱", "不是5箱是4箱" and "改4"
      [
        `(?:不是 ?${count}[\\s,。]*(?:而|应该)?是|(?:(?:${CORRECTION})[\\s,。:!]*){1,2}(?:应该)?是?)(?=${newCount})`,
        '→',
      ],
      // "可乐是4箱", which may be the first that is said of it
      [`(?:(?<![不都各样我])(?:应该|[还就也])?是|只要|现在)(?=${newCount})`, '⇢'],
      // "不对，可乐4箱"
      [`(?<=^|[,。!;] ?)(?:(?:${WRONG})[\\s,。:!]+|(?:${CHANGE})[\\s:]*)(?=\\S)`, '\n→'],
      [`(?<=^|[,。!;] ?)(?:${HESITATION})[\\s,。:!]*(?=\\S)(?!再|还要|加)`, '\n⇢'],
      // "可乐换成雪碧"
      [`(?:改[成为]|换成)`, '不要\n'],
    ].map(([pattern, sign]) => [new RegExp(pattern!, 'gim'), sign!] as const),
    /** "5箱 2、雪碧" */
    inlineNumber: new RegExp(String.raw`(?<=${unit}) ?\d{1,2} ?[.、)](?=[^\d\s])`, 'gi'),
    /** Those of "5,6箱" separate nothing. */
    separator: new RegExp(
      String.raw`[;。!]|(?<=${unit})(?<!${PLACE}) ?\(?(?=[→⇢]|还有|另外|再)|(?<=\?)|(?<=[${HAN}])\.+|(?<!(?<![\d.])\d{1,2}),|,(?! ?\d{1,2} ?${unit})`,
      'i',
    ),
    listing: new RegExp(String.raw`(?<!(?<![\d.])\d{1,2})、|、(?! ?\d{1,2} ?${unit})`, 'i'),
    /** "可乐 箱 5" comes from a spreadsheet. */
    unitBefore: new RegExp(`(?<=.) ${unit}$`, 'i'),
  }
}
