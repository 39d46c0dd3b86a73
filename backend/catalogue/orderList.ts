import { isWeight, type Goods } from './orderPart.ts'
import { MEASURES, numberOf, PLACE, STREET } from './orderWords.ts'

/** The goods of "可乐和雪碧" and "绿茶 红茶". */
function namesIn(joined: string): string[] {
  const names = joined.split(/(?<=.)[和跟与+](?=.)/)
  return names.length > 1 ? names : joined.split(/ (?=[\u4e00-\u9fff])/)
}

const BY_PLACE = new RegExp(`^${PLACE}$`)
/** "绿茶要1L的" says which, not how many. */
const WHICH = new RegExp(
  String.raw`^(.*?)(?:不[要是].*)?(?:[要是]|换成?)(\d[\d.]* ?(?:${MEASURES})|[大小][瓶桶袋包盒罐]?)的?$`,
  'i',
)

const unsure = (one: Goods): void => void (one.counts = one.counts.map((count) => ({ ...count, quantity: null })))

interface Sentence {
  isDoubtful: boolean
  /** "不对，雪碧5箱" */
  isOther: boolean
  /** How many goods there were before it. */
  begun: number
}

/**
 * What has been ordered so far. Later words add goods, change how many of earlier ones are meant, or say that none are.
 * `isAbove` where counts on lines of their own stand above their goods.
 */
export function orderList(isAbove: boolean) {
  const goods: Goods[] = []

  /** In "牛肉丸、鸡柳各5件" the first has its quantity from the last; a line "各5件" is about all before it. */
  function share(one: Goods, begun: number): void {
    const joined = one.name.slice(0, -1).trim()
    // "珍珠米5公斤、玉米面5公斤各5袋" has sizes, "猪肉5斤、鸡蛋、鸭蛋各2箱" has none.
    const isSized = /\d ?(?:公?斤|千克|吨|kg)$/i.test(joined)
    let place = goods.length
    for (; place > (joined ? begun : 0); place--) {
      const other = goods[place - 1]!
      const [size, more] = other.counts
      if (size && (more || !isSized || !isWeight(size))) break
      other.name += size?.text ?? ''
      other.counts = one.counts
    }
    if (joined) goods.push(...namesIn(joined).map((name) => ({ ...one, name })))
    else if (place === goods.length) goods.forEach(unsure)
  }

  /** The earlier goods that "可乐改成3箱" or "可乐不要了" is about, also where "可乐330ml" stands there; all for "". */
  function meantBy(name: string, isStated: boolean): Goods[] {
    if (BY_PLACE.test(name)) {
      const [, place = ''] = /^第 ?(.+).$/.exec(name) ?? []
      const one = goods.every(({ counts }) => counts.length) && goods[(numberOf(place.trim()) ?? 0) - 1]
      return one ? [one] : goods
    }
    const same = goods.filter((other) => other.name === name)
    const short = name.replace(/^那[个种]/, '').replaceAll(' ', '')
    // "冰红茶5箱，红茶只要2箱" are two.
    const isAlike = (other: string) =>
      isStated ? other.startsWith(short) : other.includes(short) || short.includes(other)
    return same.length ? same : goods.filter((other) => other.name && isAlike(other.name.replaceAll(' ', '')))
  }

  /** After "绿茶500ml 3箱，绿茶要1L的" nobody knows whether it is still 3. */
  function isOtherSize({ text }: Goods): boolean {
    const [, which, size] = WHICH.exec(text.replace(/^把/, '')) ?? []
    if (!size) return false
    const meant = which ? meantBy(which, false) : goods.slice(-1)
    meant.filter(({ name }) => !name.toLowerCase().includes(size.toLowerCase())).forEach(unsure)
    return meant.length > 0
  }

  /** Names the goods of the count above. */
  function isCounted({ name, text }: Goods): boolean {
    const count = goods.at(-1)
    if (!isAbove || !name || count?.name !== '') return false
    count.name = name
    count.text += ` ${text}`
    return true
  }

  function add(one: Goods, { isDoubtful, isOther, begun }: Sentence): void {
    if (!one.counts.length && (isOtherSize(one) || (!isDoubtful && isCounted(one)))) return
    const { name, sign } = one
    const isCorrected = sign !== undefined
    const isEach = name.endsWith('各')
    if (isDoubtful || STREET.test(name)) unsure(one)
    if (isEach && one.counts.length && !isCorrected) return share(one, begun)
    one.name = name.replace(/(?<=.)各$/, '')

    const names = isEach ? namesIn(name.slice(0, -1).trim()) : [name]
    const isPlace = BY_PLACE.test(name)
    const isLater = isCorrected || isDoubtful || isPlace
    const earlier = name
      ? names.filter(() => isLater).flatMap((each) => meantBy(each, sign === '⇢'))
      : isAbove && !isLater && goods.at(-1)?.name
        ? []
        : goods.slice(-1)
    const isClear = !isDoubtful && (name === '各' || earlier.length <= names.length)
    for (const other of earlier) {
      const unit = other.counts[0]?.unit ?? ''
      if (!isClear) unsure(other)
      else if (isCorrected) other.counts = one.counts.map((count) => ({ ...count, unit: count.unit || unit }))
      else other.counts = [...other.counts, ...one.counts]
    }
    // "不对，雪碧5箱" takes back what was said before.
    if (isOther && !earlier.length) goods.slice(-1).forEach(unsure)
    const isNew = !earlier.length || (name && isDoubtful && !isPlace && one.counts.length && earlier[0]!.name !== name)
    if (isNew && (/\p{L}/u.test(name) || one.counts.length)) goods.push(one)
  }

  /** All of them; a last count above no goods means that the others may be shifted too. */
  function all(): Goods[] {
    if (isAbove && goods.length > 1 && !goods.at(-1)!.name) goods.forEach(unsure)
    return goods
  }

  return { goods, add, all }
}
