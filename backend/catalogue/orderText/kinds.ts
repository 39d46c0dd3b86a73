import { nameIn } from './names.ts'
import { MEASURES } from './numbers.ts'
import type { ShopWords } from './shopWords.ts'

/** Behind a count these tell how goods should come, who takes them or what he pays, and not which they are. */
const REMARK = new RegExp(
  [
    '[送放付款票账价钱税急谢赶搬卸车楼店仓库货单客给等取催欠补赠拼备先说讲别勿我你轻]|(?<!福临)门|帮(?!宝)|拿(?!铁)',
    '电话|微信|联系|现金|便宜|优惠|特价|自[提己用]|月[底初结]|[年节宴]|[路街巷村]$|小区|家里|压坏|老板|学校|[食饭]堂|超市|餐厅|公司|工地|医院|宾馆|网吧|酒吧|后厨|办公|老地方|老规矩|照旧',
    '[早晚](?:点?$|上)|[上中下]午|[今明后昨]天|(?:周|星期)[一二三四五六日天]|尽[快量]|快[点些]',
    '日期|新鲜|^最?新$|新[一批]|好(?:$|[点些])|不(?![含加辣])|一?样$|正常|普通|整[箱件]|包装|[瓶罐听]装$|[瓶罐听卷]$|[大中小][包袋盒桶提]$|经典|传统|有糖|[用吃喝要]$',
    '^[冰热凉鲜冻真]$|冰镇|冷藏|常温|[姐哥叔嫂总]$',
  ].join('|'),
)
const PERSON = /^[老小阿].$/
const SIZE = new RegExp(String.raw`\d[\d.]*(?:${MEASURES})?`, 'gi')
const SAID = new RegExp(String.raw`^(?:都|我?只?要|是)*(\d连包|\p{L}{1,8}?)牌?(\d[\d.]*(?:${MEASURES}))?[的装]?$`, 'iu')

/**
 * What goods are called once it is said behind their count which they are: "可乐500ml 百事" for "可乐500ml 5箱（百事）".
 * Nothing where that is no part of a name, as "送到后门". What stands there like goods of its own must be a kind of them, or
 * a brand that they lack.
 */
export function kindOf(name: string, said: string, shop: ShopWords, isOwn = false): string | undefined {
  const { plain, names, brands, knows, isGoods, find } = shop
  const [, kind = '', size = ''] = SAID.exec(plain(said)) ?? []
  const called = name.replace(/各$/, '').trim()
  const word = plain(called).replace(SIZE, '')
  if (!word || !nameIn(kind) || word.includes(kind)) return
  const all = kind.includes(word) ? called.replace(word, kind) + size : `${called}${size} ${kind}`
  const isLike = (own: string) => own.includes(word) && own.replace(word, '').includes(kind)
  const isRemark = REMARK.test(kind) || (PERSON.test(kind) && !knows(kind)) || !/\p{Script=Han}/u.test(kind)
  if (isOwn && !size && isGoods(kind)) return
  if ((kind.length > 1 || !isRemark) && (names.some(isLike) || find(all))) return all
  if (isOwn && !size && find(kind)) return
  if (brands.includes(kind)) return isOwn && brands.some((brand) => brand && word.includes(brand)) ? undefined : all
  return isOwn || isRemark || kind.length === 1 ? undefined : all
}

/**
 * "元气森林青瓜" for the second of "元气森林白桃5箱，青瓜3箱", and "美年达桃子" after "美年达青柠", though the shop has only 脉动 in both:
 * a kind alone is one of the goods before it, whose `full` name tells whether the shop's go with them.
 */
export function nextKind(name: string, full: string, { plain, names, find }: ShopWords): string {
  const [said, before] = [plain(name), plain(full)]
  const [own = '', more] = names.filter((own) => own.includes(said))
  const [brand = '', rest = ''] = own.split(said)
  if (!said || more || (brand.length < 2 && /\p{Script=Han}/u.test(said))) return name
  if (before.includes(brand || rest.slice(0, 2))) return find(name) ? name : brand + name
  const kinds = names
    .filter((other) => other.startsWith(brand) && other.endsWith(rest))
    .map((other) => other.slice(brand.length, other.length - rest.length))
  const kind = kinds.find((kind) => before.indexOf(kind) > 0)
  if (kind) return before.replace(kind, name)
  // "香辣" of 香辣牛肉面
  return brand && kinds[1] && /^(?!.装)\p{Script=Han}{2}/u.test(rest) ? `${full} ${name}` : name
}

/** `kindOf` for all words of a note in brackets; one that is a remark tells of a kind only where the shop knows it. */
export const noted = (name: string, note: string, shop: ShopWords): string =>
  note
    .slice(1, -1)
    .split(' ')
    .reduce((called, said) => kindOf(called, said, shop, REMARK.test(note)) ?? called, name)
