import type { GoodsRow } from '@/records/selected'
import { isSpecOfGoods, NAMES } from './naming'
import * as rules from './rules'

const PRICES = ['goods_price', 'goods_rate']

/**
 * Notes what is typed into a line: it is meant for the goods that the line asks for by its name, and what stands "noted" on
 * a supplier's paper also for those that take their place.
 */
export function noteTyped(row: GoodsRow, name: string, isNoted = false): void {
  // The unit is that of the goods: its price counts for no other.
  if (name === 'goods_unit') return
  // Another spec has its own price; how many are wanted, and whether for nothing, is known.
  if (isSpecOfGoods(row, name)) {
    row.__typed = row.__typed?.filter((field) => field !== name && (isNoted || !PRICES.includes(field)))
    return
  }
  // A name that is cleared, or typed over picked goods, asks for others; a mistyped one is put right.
  if (!NAMES.includes(name)) row.__typed = [...new Set([...(row.__typed ?? []), name])]
  else if (!isNoted && (row.goods_id || row.__article || !row[name])) row.__typed = []
}

/**
 * Neither a gift tick nor a discount that was typed for the article before counts for the one that takes its place, nor
 * what of that one may come back, and for how much.
 */
const NEW_ARTICLE = {
  gift: false,
  __triggerField: '',
  __article: undefined,
  __own_money: undefined,
  __max_goods_cnt: undefined,
  __counted: undefined,
}
/** Shown, and perhaps changed, where unit and spec were asked for. */
const ASKED = ['goods_cnt', 'goods_price', 'goods_spec']

/** Puts goods into a line. Where it has asked for them, what has been typed there since stays. */
export function takeGoods(row: GoodsRow, goods: GoodsRow, hasAsked: boolean): void {
  const isSame = !!row.goods_id && row.goods_id === goods.goods_id
  const isAnswered = (field: string) => goods.__is_asked && ASKED.includes(field) && goods[field] !== ''
  const typed = hasAsked ? (row.__typed ?? []).filter((field) => row[field] !== '' && !isAnswered(field)) : []
  const kept: GoodsRow = Object.fromEntries(typed.map((field) => [field, row[field]]))
  // Without a list price to take it off, it has been worked out as none.
  const isDiscounted = typed.includes('goods_rate') && row.__triggerField === 'goods_rate'
  if (isDiscounted) Object.assign(kept, { goods_rate: row.__triggerValue, __triggerField: 'goods_rate' })
  if (isSame && row.gift) kept.gift = true
  if (typed.includes('goods_cnt')) kept.__counted = 'goods_cnt'
  const { goods_cnt, goods_price, remark } = goods
  // In another spec they keep what only the line tells.
  const told = isSame ? Object.entries(goods).filter(([, value]) => value !== '') : Object.entries(goods)
  Object.assign(row, NEW_ARTICLE, Object.fromEntries(told), {
    goods_cnt: isAnswered('goods_cnt') ? goods_cnt : rules.countFor(row, goods),
    remark: remark || row.remark,
    __offered: { goods_cnt, goods_price },
    ...kept,
  })
  if (kept.gift) rules.tick(row, 'gift', true)
}
