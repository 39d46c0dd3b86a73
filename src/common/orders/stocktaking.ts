import type { Decimal } from 'decimal.js'
import { exact, piecesIn } from '../exact'
import { worthFor, type Worth } from '../goodsUtils/bought'
import { groupBy } from '../groupBy'

/** What was counted of a goods, beside what the books say. */
export interface CountedGoods {
  goods_id?: string
  goods_spec?: string
  goods_cnt?: number | string
  /** For one unit, in cents. */
  goods_price?: number | string
  /** Base units in its unit. */
  scale?: number
  /** What the books say, in base units; lines of one goods share it. */
  book?: number
  /** What the books say that such goods cost: the price is that, rounded to one unit. */
  cost?: Worth
}

/**
 * What each line of one goods is compared with when the books say so much: whole boxes go to the boxes, the rest to the
 * smallest unit. 12 boxes and 5 pieces that are there differ in neither.
 */
export function sharedBook(book: number, scales: readonly number[]): number[] {
  const shares = scales.map(() => 0)
  const places = scales.map((_, place) => place).sort((one, other) => scales[other]! - scales[one]!)
  let left = exact(book)
  for (const place of places) {
    const share = place === places.at(-1) ? left : left.div(scales[place]!).floor().times(scales[place]!)
    shares[place] = share.toNumber()
    left = left.minus(share)
  }
  return shares
}

const sum = (values: readonly Decimal[]): Decimal => values.reduce((all, one) => all.plus(one), exact(0))

/** How far the lines of one goods are from the books, in the unit of the first. */
function differenceOf(lines: readonly CountedGoods[]) {
  const [{ scale, goods_price, cost }] = lines as [CountedGoods]
  const pieces = sum(lines.map((line) => exact(piecesIn(line.scale || 1, line.goods_cnt)).minus(exact(line.book))))
  const count = pieces.div(scale || 1)
  const money = cost ? exact(worthFor(cost, pieces.abs().toNumber())) : count.abs().times(exact(goods_price))
  return { count, money }
}

/**
 * What a stock-taking has found too much and too little, money in cents. Goods that were counted in boxes and in pieces
 * are one: 2 boxes and 3 pieces are no difference to 27 pieces.
 */
export function takingTotals(lines: readonly CountedGoods[]) {
  const goods = groupBy(lines, ({ goods_id, goods_spec }) => `${goods_id}\n${goods_spec}`)
  const differences = [...goods.values()].map(differenceOf)
  const more = differences.filter(({ count }) => count.greaterThan(0))
  const less = differences.filter(({ count }) => count.lessThan(0))
  const counts = (side: typeof more) =>
    sum(side.map(({ count }) => count))
      .toDecimalPlaces(3)
      .toNumber()
  const money = (side: typeof more) =>
    sum(side.map((one) => one.money))
      .toDecimalPlaces(1)
      .toNumber()
  return {
    overage_count: counts(more),
    overage_money: money(more),
    /** 0 or below. */
    shortage_count: counts(less),
    shortage_money: money(less),
  }
}
