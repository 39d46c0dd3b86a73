import type { Goods } from './goodsOf.ts'
import { kindOf } from './kinds.ts'
import { isTalk } from './names.ts'
import { isSize, MEASURES, numberOf, PLACE } from './numbers.ts'
import type { Count } from './pieces.ts'
import type { Sentence } from './sentences.ts'
import type { ShopWords } from './shopWords.ts'

/** The goods of "可乐和雪碧" and "绿茶 红茶". */
function namesIn(joined: string): string[] {
  const names = joined.split(/(?<=.)(?:[和跟与+]|\/(?=[\u4e00-\u9fff]{2}))(?=.)/)
  return names.length > 1 ? names : joined.split(/ (?=[\u4e00-\u9fff])/)
}

const BY_PLACE = new RegExp(`^${PLACE}$`)
const SIZE = new RegExp(
  String.raw`\d[\d.]* ?(?:${MEASURES}|公斤|千克)(?![a-z])|[大中小][号瓶桶袋包盒罐]|(?<!\d)\d{3}$`,
  'i',
)
/** "绿茶要1L" says which, and "1L" is another size of the goods before it. */
const WHICH = new RegExp(`^(?:(.*?)(?:不[要是].*)?(?:[要是]|换成?))?(${SIZE.source})$`, 'i')

/** What goods are called, in whatever size. */
const wordOf = ({ name }: Goods) => name.replace(SIZE, '').trim()

export const unsure = (one: Goods): void =>
  void (one.counts = one.counts.map((count) => ({ ...count, quantity: null })))

/** "绿豆5kg，2袋" */
const resize = (one: Goods, [next]: Count[]): void => {
  if (!isSize(one.counts, next)) return
  one.name += one.counts[0]!.text
  one.counts = []
}

/** Its numbers count houses. */
const STREET = /(?:[路街巷弄村]|小区)$/

/** In what is said of goods that somebody has, or wants later or not at all: "五花肉切片" and "红牛放后门" lack it. */
const NOT_SO = /[了还有不没先别免掉缓停]|下[次回]/

/** Of more goods no order is read. */
export const MOST_GOODS = 300

type Said = Sentence & { found: Goods[] }

/**
 * What is ordered once all is said. Later words add goods, change how many of earlier ones are meant, or say that none are.
 */
export function orderList(said: Said[], shop: ShopWords, fullName: (name: string) => string): Goods[] {
  const { knows } = shop
  /** "东鹏250" and "东鹏特饮250" are the same where the shop finds one goods by both. */
  const isSame = (one: string, other: string) =>
    one === other || (fullName(one) !== '' && fullName(one) === fullName(other))
  const goods: Goods[] = []
  let latest: Goods[] = []
  /** What stood there before a correction and was not named again since: who has corrected one may go on with others. */
  let old: Goods[] = []
  /** He surely does in that line, and in a list below "刚才发错了：". */
  let [goesOn, isAnew] = [false, false]
  /** "不对" stands on a line of its own before this one. */
  let isNext = false
  /** Where the goods begin that are listed in the same line. */
  let listed = 0

  /** In "牛肉丸、鸡柳各5件" the first has its quantity from the last; a line "各5件" is about all before it. */
  function share(one: Goods, begun: number): void {
    const joined = one.name.slice(0, -1).trim()
    let place = goods.length
    for (; place > (joined ? listed : 0); place--) {
      const other = goods[place - 1]!
      resize(other, one.counts)
      // Before a comma may stand anything: "送到门口，牛肉丸，鸡柳各5件".
      if (other.counts.length || (joined && place <= begun && !knows(other.name))) break
      other.counts = one.counts
    }
    // "1 可乐 2 雪碧 各5箱" may have no 2.
    const isNumber = ({ counts: [count] }: Goods, place: number) => count?.unit === '' && count.quantity === place + 2
    if (one.counts[0]!.unit) goods.slice(begun).filter(isNumber).forEach(unsure)
    if (joined) goods.push(...namesIn(joined).map((name) => ({ ...one, name })))
    else if (place === goods.length) goods.forEach(unsure)
    latest = goods.slice(-1)
  }

  /** The earlier goods that "可乐改成3箱" or "可乐不要了" is about, also where "可乐330ml" stands there; all for "". */
  function meantBy(name: string, isStated: boolean): Goods[] {
    if (BY_PLACE.test(name)) {
      const [, place = ''] = /^第 ?(.+).$/.exec(name) ?? []
      const one = goods.every(({ counts }) => counts.length) && goods[(numberOf(place.trim()) ?? 0) - 1]
      return one ? [one] : goods
    }
    const same = goods.filter((other) => isSame(other.name, name))
    const short = name.replace(/^那[个种]/, '').replaceAll(' ', '')
    // "冰红茶5箱，红茶只要2箱" are two.
    const isAlike = (other: string) =>
      isStated ? other.startsWith(short) : other.includes(short) || short.includes(other)
    return same.length
      ? same
      : goods.filter(({ name }) => [name, fullName(name)].some((each) => each && isAlike(each.replaceAll(' ', ''))))
  }

  /** The ordered goods that a text speaks of, as "店长说绿茶先别送" does after "绿茶500ml 3箱". */
  function spokenOf(text: string): Goods[] {
    const words = goods.filter(({ counts }) => counts.length).map(wordOf)
    const spoken = words.filter((word) => word.length > 1 && text.includes(word))
    // "冰红茶" speaks of no 红茶.
    const longest = spoken.filter((word) => !spoken.some((other) => other !== word && other.includes(word)))
    return goods.filter((other) => other.counts.length && longest.includes(wordOf(other)))
  }

  /** Tells whether it only says of earlier goods which size they have: after "绿茶500ml 3箱，绿茶要1L的" it may not be 3. */
  function isSize(one: Goods): boolean {
    const [, which, size] = WHICH.exec(one.name) ?? []
    const named = which ? meantBy(which, false) : latest
    const meant = named[0] || !which || knows(which) ? named : spokenOf(which)
    if (!size || !meant[0]) return false
    const isSized = SIZE.test(meant[0].name)
    const resized = isSized ? meant[0].name.replace(SIZE, size) : meant[0].name + size
    // "555" may be cigarettes.
    if (/^\d+$/.test(one.name) && !knows(resized)) return false
    if (one.counts.length) one.name = which ? one.name : resized
    else if (!isSized) meant[0].name = resized
    else meant.filter(({ name }) => !name.toLowerCase().includes(size.toLowerCase())).forEach(unsure)
    return !one.counts.length
  }

  /** Tells whether it only says of the goods before it which they are, as "百事的" does after "可乐5箱". */
  function isKind(one: Goods, isFirst: boolean): boolean {
    const isStated = /的\)?$/.test(one.text)
    if (one.counts.length || !latest[0]?.counts.length || (isFirst && !isStated)) return false
    const said = one.name[1] ? one.name : one.text
    const about = /^都/.test(one.text) ? goods.filter(({ counts }) => counts.length) : latest
    const names = about.map(({ name }) => kindOf(name, said, shop, !isStated))
    for (const [place, other] of about.entries()) other.name = names[place] ?? other.name
    return names.some(Boolean)
  }

  /** "红牛免了" and "红牛我这还有" say of ordered goods that their count may not hold. */
  function isRemark(one: Goods): boolean {
    const { text, name } = one
    const about = spokenOf(text)
    const isSame = about.some((other) => other.name === name || wordOf(other) === name)
    if (!about[0] || (!isSame && knows(name)) || !NOT_SO.test(text.replace(/^还有/, '').replace(wordOf(about[0]), '')))
      return false
    about.forEach(unsure)
    if (!isSame) goods.push(one)
    latest = about
    return true
  }

  /** In "红牛5箱 加多宝3箱 红牛8箱" the 8 may stand for the 5, but "红牛再来8箱" and "周三红牛8箱" are more. */
  function doubtRepeated(one: Goods): void {
    const isPlain = ({ text, name }: Goods) => name !== '' && text.startsWith(name)
    if (!isPlain(one) || !one.counts[0] || /^(?:再|还|另|加|多)/.test(one.text.slice(one.name.length))) return
    const { unit } = one.counts[0]
    const isSaid = !knows(one.name) && /[说讲想]/.test(one.name)
    const same = [
      ...goods.slice(listed).filter((other) => isSame(other.name, one.name)),
      // "绿茶要3箱" and "老婆说绿茶3箱" after "绿茶500ml 5箱"
      ...spokenOf(one.name).filter((other) => other.name !== one.name && (isSaid || wordOf(other) === one.name)),
    ].filter((other) => other.counts[0]?.unit === unit)
    if (same.some(isPlain)) [...same, one].forEach(unsure)
  }

  function add(one: Goods, { found, isDoubtful, isLine, sign: lead }: Said, begun: number): void {
    const sign = /[→⇢]/.exec(lead + one.text)?.[0]
    const isEmpty = !one.name && !one.counts.length
    // "多少钱" is no doubt about the goods.
    if (isEmpty && (!isDoubtful || isTalk(one.text.replace('?', '')))) return
    // In "330ml、500ml各2箱" it is one of them.
    const isShared = found.some(({ name }) => name.endsWith('各'))
    if (!isDoubtful && !sign && !isShared && isSize(one)) return
    const { name } = one
    if (!isDoubtful && !sign && isKind(one, isLine && one === found[0])) return
    if (!one.counts.length && !isDoubtful && isRemark(one)) return
    const isEach = name.endsWith('各')
    if (isDoubtful || STREET.test(name)) unsure(one)
    if (isEach && one.counts[0]?.text && !sign) return share(one, begun)
    one.name = name.replace(/(?<=.)各$/, '')

    const names = isEach ? namesIn(name.slice(0, -1).trim()) : [name]
    const isPlace = BY_PLACE.test(name)
    let earlier = latest
    let change: 'more' | 'instead' | 'open' = sign ? 'instead' : 'more'
    if (name && (sign || isDoubtful || isPlace)) {
      earlier = names.flatMap((each) => meantBy(each, sign === '⇢'))
      if (!earlier[0] && !sign && !knows(name)) earlier = spokenOf(name)
    } else if (name) {
      earlier = old.length ? meantBy(name, true).filter((other) => old.includes(other)) : []
      change = goesOn ? 'instead' : 'open'
    } else if (isDoubtful && !one.counts.length) {
      // "绿茶家里还有，先不拿" is about 绿茶, "今天先不拿" about all.
      const [other] = isLine ? [] : latest
      earlier =
        other && other.counts.every(({ quantity }) => !quantity) && knows(other.name)
          ? meantBy(other.name, false)
          : goods
    }
    const isTwice = earlier.length > 0 && change === 'open'
    if (isTwice) unsure(one)
    if (isDoubtful || (name !== '各' && earlier.length > names.length)) change = 'open'

    for (const other of earlier) {
      const unit = other.counts[0]?.unit ?? ''
      if (change === 'more' && !name) resize(other, one.counts)
      if (change === 'open') unsure(other)
      else if (change === 'more') other.counts = [...other.counts, ...one.counts]
      else other.counts = one.counts.map((count) => ({ ...count, unit: count.unit || unit }))
    }
    old = old.filter((other) => !earlier.includes(other))
    // "不对，雪碧5箱" takes back what was said before, "老王那边改成5箱" may be about anything.
    if (isNext && name && !earlier.length) latest.forEach(unsure)
    isNext &&= !name
    if (lead === '→' ? one === found[0] && !earlier.length : sign === '→' && !earlier.length)
      (lead ? latest : goods).forEach(unsure)
    const isNew =
      !earlier.length || isTwice || (name && isDoubtful && !isPlace && one.counts.length && earlier[0]!.name !== name)
    if (isNew) doubtRepeated(one)
    // A count without a line of its own shows in that of its goods.
    else if (one.counts.length && !earlier[1]) earlier[0]!.text += `\n${one.text}`
    if (isNew && (/\p{L}/u.test(name) || one.counts.length || (name && isShared))) goods.push(one)
    // "可乐5箱，刚看了下，要3箱" is about 可乐.
    const isTold = !one.counts.length && !knows(name) && name.includes('了')
    if (earlier.length) latest = earlier.slice(-1)
    else if (!isTold) latest = goods.slice(-1)
  }

  for (const sentence of said) {
    const begun = goods.length
    if (sentence.isLine) listed = begun
    if (sentence.sign) {
      old = [...goods]
      isAnew = !sentence.found.some(({ name, counts }) => name || counts.length)
      isNext = isAnew && sentence.sign === '→'
    }
    goesOn = isAnew || !sentence.isLine || Boolean(sentence.sign)
    for (const one of sentence.found) {
      // Each is compared with all before it, and nobody else is answered meanwhile.
      if (goods.length > MOST_GOODS) return goods
      add(one, sentence, begun)
    }
    if (sentence.isDoubtful) listed = goods.length
  }
  return goods
}
