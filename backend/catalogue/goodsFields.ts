/*
 * Describes the fields that a goods may be saved with, and fills in defaults for many that are
 * left out. The small shapes at the top are shared, so a change to one reaches the goods itself
 * and the lists inside it. Codes of the goods and of its price rows pass through the same
 * normalising, which makes ＡＢ１２ into AB12, so that both compare alike.
 */
import { z } from 'zod'
import { count, flag, id, kept, list, money, object, optionalCount, picture, text, time } from '../input.ts'
import { constant } from '../shared.ts'

/**
 * Spread into the goods, its price rows and `unit_prices`. A price left out becomes '', which is
 * not the same as 0: other code takes '' for not given.
 */
const prices = {
  price: money.default(''),
  market_price: money.default(''),
  bid_price: money.default(''),
  min_price: money.default(''),
}
const unit = text(50)
/** What a Chinese keyboard types wide, a scanner reads plain. */
const code = text(100).transform((typed) => typed.normalize('NFKC'))
/**
 * For price rows, whose `scale` and `zsort` may be missing. The scales of `unit_list` and
 * `unit_prices` use plain `count`, without this default.
 */
const number = count.default(0)

/** What the edit page owns. Stock, last prices, pins and times are never taken from the phone. */
export const goodsFields = object({
  name: text(200),
  code,
  img: picture,
  imgs: list(picture, 3).default([]),
  desc: text(2000),
  remark: text(1000),
  unit,
  unit_list: list(object({ unit, scale: count, unit_desc: text(100) })),
  unit_desc: text(200),
  sales_unit: unit,
  purchase_unit: unit,
  stock_unit: unit,
  spec: text(200),
  spec_list: list(
    object({ name: text(50), code: text(64), values: list(text(50)), origins: list(text(60)).optional() }),
  ).default([]),
  sku_datas: list(
    object({
      sku_id: id,
      name: text(200),
      skus: list(text(50)).default([]),
      unit,
      unit_desc: text(100),
      scale: number,
      code,
      img: picture,
      ...prices,
      zsort: number,
    }),
    20_000,
  ),
  sku_diff_price: flag,
  pack_list: list(
    object({ name: text(50), pack_unit: unit, unit, value: count, desc: text(200), remark: text(200) }),
  ).default([]),
  ...prices,
  price_title: text(100),
  cids: list(id, 10).default([]),
  cid_names: list(text(50), 10).default([]),
  brand_id: id,
  brand_name: text(50),
  supplier_id: id,
  supplier_name: text(100),
  producer: text(200),
  trace_type: z.coerce
    .number()
    .pipe(z.union(constant.TRACE_TYPE_VALUES.map((value) => z.literal(value))))
    .default(0),
  sn_trace: flag,
  bn_trace: flag,
  bn_period: optionalCount,
  bn_warning: optionalCount,
  weight: kept,
  volume: kept,
  unit_type: kept,
  unit_prices: list(object({ unit, scale: count, ...prices })).optional(),
  update_time: time.optional(),
})
