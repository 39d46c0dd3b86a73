import { isSeen, mayDo, seenWarehouses } from '../accounts/members.ts'
import type { Viewer } from '../accounts/viewer.ts'
import { part, toCents, toCount, toTenths, toThousandths } from '../exact.ts'
import { boughtCost, type Cost } from '../ledgers/costs.ts'
import { heldBack, holdings, type Holding } from '../ledgers/holding.ts'
import { baseRowOf, scalePrice, specCombinations, type GoodsData } from '../shared.ts'
import type { GoodsStock, SkuStock, StockStats, UnitStockStats, WarehouseStock } from '../shared.ts'
import type { GoodsRow } from './goods.ts'

/** What lies of one combination, in one warehouse or in several together. */
export interface Lot {
  combination: string
  quantity: number
  value: number
  last_cost: number
}
interface PlacedLot extends Lot {
  goods: string
  warehouse: string
}

const SPLIT = '-'
/** A stock record has no id of its own: it is the place of a combination. */
export const recordId = (warehouse: string, goods: string, combination: string): string =>
  [warehouse, goods, combination].join(SPLIT)
export function readRecordId(id: string) {
  const [warehouse = '', goods = '', ...combination] = id.split(SPLIT)
  return { warehouse, goods, combination: combination.join(SPLIT) }
}

export const validCombinations = ({ spec_list }: GoodsData): string[] =>
  spec_list.length ? specCombinations(spec_list).map((values) => values.join('/')) : ['']

const baseSku = ({ sku_datas, unit }: GoodsData, name: string) =>
  sku_datas.find((row) => row.unit === unit && row.name === name)
/** Combinations that share one price row are known by their names. */
const skuIdOf = (goods: GoodsData, combination: string): string =>
  (combination && baseSku(goods, combination)?.sku_id) || combination
/** The combination that a price row or its name stands for; "" when it serves all of them. */
export const combinationOf = ({ sku_datas, spec_list }: GoodsData, skuId: string): string =>
  sku_datas.find(({ sku_id }) => sku_id === skuId)?.name ?? (spec_list.length ? skuId : '')

const sum = (lots: readonly Lot[]) =>
  lots.reduce(
    (all, { quantity, value, last_cost }) => ({
      quantity: all.quantity + quantity,
      value: all.value + value,
      last_cost: Math.max(all.last_cost, last_cost),
    }),
    { quantity: 0, value: 0, last_cost: 0 },
  )

/** Some prices are not for everybody: they read 0. */
function sightOf({ member }: Viewer) {
  const [cost, bid] = [mayDo(member, 'cost-price'), mayDo(member, 'bid-price')]
  return { cost: (cents: number) => (cost ? cents : 0), bid: (cents: number) => (bid ? cents : 0) }
}
type Sight = ReturnType<typeof sightOf>

/** What goods cost now: as those that are there, else as the last one, else as they are bought. */
function costNow(goods: GoodsData, lots: readonly Lot[]): Cost {
  const { quantity, value, last_cost } = sum(lots)
  if (quantity) return { value, base: quantity }
  return last_cost ? { value: last_cost, base: 1_000_000 } : boughtCost(goods, lots[0]?.combination ?? '')
}
const costOf = ({ value, base }: Cost, thousandths: number): number => part(value, thousandths, base)

const PRICES = ['price', 'bid_price', 'market_price'] as const

/** The prices of a goods in one unit: its own there, else those of the piece. */
function pricesIn(goods: GoodsData, unit: string, scale: number, combination = '') {
  const rows = goods.sku_datas.filter((row) => row.unit === unit)
  const own = rows.find(({ name }) => name === combination) ?? rows.find(({ name }) => !name) ?? rows[0]
  const base = baseRowOf(goods.sku_datas, { name: combination }, goods.unit) ?? goods
  return Object.fromEntries(
    PRICES.map((field) => [field, Number(own ? own[field] : scalePrice(base[field], scale)) || 0]),
  ) as Record<(typeof PRICES)[number], number>
}

/** What one of a unit is bought for; 0 when nobody has said. A box without a price of its own costs what its pieces do. */
export function bidPriceIn(goods: GoodsData, unit: string, combination: string): number {
  const scale = goods.unit_list.find((one) => one.unit === unit)?.scale ?? 1
  const pieces = pricesIn(goods, goods.unit, 1, combination).bid_price
  return pricesIn(goods, unit, scale, combination).bid_price || Number(scalePrice(pieces, scale))
}

function figuresOf(goods: GoodsData, lots: readonly Lot[], held: number, sight: Sight, combination?: string) {
  const { quantity, value } = sum(lots)
  const sales = lots.reduce((all, lot) => {
    const row = baseRowOf(goods.sku_datas, { name: lot.combination }, goods.unit)
    return all + part(toTenths(row?.price ?? goods.price), lot.quantity, 1000)
  }, 0)
  const unit_stats = goods.unit_list.map(({ unit, scale, unit_desc = '' }): UnitStockStats => {
    const thousandths = toThousandths(scale) || 1000
    const prices = pricesIn(goods, unit, scale, combination)
    return {
      unit,
      unit_desc,
      scale,
      ...prices,
      bid_price: sight.bid(bidPriceIn(goods, unit, combination ?? '')),
      cost_price: sight.cost(toCents(costOf(costNow(goods, lots), thousandths))),
      remain_count: toCount(part(quantity, 1000, thousandths)),
      holding_count: toCount(part(held, 1000, thousandths)),
    }
  })
  return {
    name: goods.name,
    img: goods.img,
    code: goods.code,
    unit_list: goods.unit_list,
    stock_num: toCount(quantity),
    cost_amount: sight.cost(toCents(value)),
    sales_amount: toCents(sales),
    profit_amount: sight.cost(toCents(sales - value)),
    profit_rate: sight.cost(sales ? part(sales - value, 10_000, sales) / 100 : 0),
    unit_stats,
  }
}

/** Left to itself the database would rather read all records of the company in their own order. */
export const lotsOf = ({ db, company }: Viewer, goods: readonly string[], seen: string | null): PlacedLot[] =>
  db.all(
    `select goods, warehouse, combination, quantity, value, last_cost from stock indexed by stock_goods
     where company = :company and goods in (select value from json_each(:goods)) and ${isSeen(seen)}`,
    { company, goods: JSON.stringify(goods), seen },
  )

const heldOf = (held: readonly Holding[], goods: string, combination?: string): number =>
  held
    .filter((one) => one.goods === goods && (combination === undefined || one.combination === combination))
    .reduce((all, { base }) => all + base, 0)

/** Goods with what lies of them in these warehouses, told in the unit that they are stocked in. */
export function readStockGoods(
  viewer: Viewer,
  rows: readonly GoodsRow[],
  seen = seenWarehouses(viewer.member),
): GoodsStock[] {
  const ids = rows.map(({ id }) => id)
  const lots = lotsOf(viewer, ids, seen)
  const held = holdings(viewer.db, viewer.company, ids, seen)
  const sight = sightOf(viewer)
  return rows.map((row) => {
    const goods: GoodsData = JSON.parse(row.data)
    const own = lots.filter((lot) => lot.goods === row.id)
    const figures = figuresOf(goods, own, heldOf(held, row.id), sight)
    const shown = figures.unit_stats.find(({ unit }) => unit === goods.stock_unit) ?? figures.unit_stats[0]!
    return { ...shown, ...figures, _id: row.id, create_time: row.create_time }
  })
}

/** The same for stock records, each in its base unit. */
export function readStockSkus(
  viewer: Viewer,
  rows: readonly (GoodsRow & Lot & { warehouse: string; warehouse_name: string })[],
) {
  const ids = [...new Set(rows.map(({ id }) => id))]
  const places = [...new Set(rows.map(({ warehouse }) => warehouse))]
  const held = new Map(
    places.map((place) => [place, holdings(viewer.db, viewer.company, ids, JSON.stringify([place]))]),
  )
  const sight = sightOf(viewer)
  return rows.map((row) => {
    const { id, warehouse, warehouse_name: name, combination } = row
    const goods: GoodsData = JSON.parse(row.data)
    const figures = figuresOf(goods, [row], heldOf(held.get(warehouse)!, id, combination), sight, combination)
    return {
      ...figures.unit_stats[0]!,
      ...figures,
      _id: recordId(warehouse, id, combination),
      goods_id: id,
      create_time: row.create_time,
      ...(combination && { skuInfo: { name: combination } }),
      warehouseInfo: { name },
    }
  })
}

/** Where a goods lies. */
export function readPlaces(viewer: Viewer, goods: string): WarehouseStock[] {
  const { db, company, member } = viewer
  const seen = seenWarehouses(member)
  const { cost } = sightOf(viewer)
  return db
    .all<{ id: string; name: string; quantity: number; value: number }>(
      `select warehouse.id, name, sum(quantity) quantity, sum(value) value
       from stock join warehouse on warehouse.company = stock.company and warehouse.id = stock.warehouse
       where stock.company = :company and goods = :goods and deleted = 0 and ${isSeen(seen)}
       group by warehouse.id order by sort, warehouse.create_time, warehouse.id`,
      { company, goods, seen },
    )
    .map(({ id, name, quantity, value }) => ({
      _id: id,
      warehouse_name: name,
      remain_count: toCount(quantity),
      cost_amount: cost(toCents(value)),
    }))
}

/** The combinations of a goods with their stock, also those without any, and at last those that it no longer has. */
export function readSkuStocks(
  viewer: Viewer,
  { id, data }: GoodsRow,
  { skuId, warehouse }: { skuId: string; warehouse: string },
): SkuStock[] {
  const goods: GoodsData = JSON.parse(data)
  const seen = seenWarehouses(viewer.member, warehouse)
  const everywhere = lotsOf(viewer, [id], null)
  const places: string[] | null = seen && JSON.parse(seen)
  const lots = everywhere.filter((lot) => !places || places.includes(lot.warehouse))
  const held = holdings(viewer.db, viewer.company, [id], seen)
  const valid = validCombinations(goods)
  const gone = [...new Set(lots.map(({ combination }) => combination))].filter((name) => !valid.includes(name))
  const wanted = skuId && combinationOf(goods, skuId)
  const { cost } = sightOf(viewer)
  return [...valid, ...gone]
    .filter((combination) => !wanted || combination === wanted)
    .map((combination) => {
      const own = lots.filter((lot) => lot.combination === combination)
      const { quantity, value, last_cost } = sum(own)
      // Where none has been yet they come in at what they cost elsewhere.
      const priced = quantity || last_cost ? own : everywhere.filter((lot) => lot.combination === combination)
      const [only, another] = own
      const place = only && !another ? only.warehouse : ''
      const isGone = gone.includes(combination)
      const now = costNow(goods, priced.length ? priced : [{ combination, ...sum([]) }])
      return {
        stock_id: place && recordId(place, id, combination),
        sku_id: skuIdOf(goods, combination),
        sku_name: combination,
        unit: goods.unit,
        warehouse_id: place || warehouse,
        cost_price: cost(toCents(costOf(now, 1000))),
        ...(mayDo(viewer.member, 'cost-price') && { cost: { cents: toCents(now.value), pieces: toCount(now.base) } }),
        remain_count: toCount(quantity),
        holding_count: toCount(heldOf(held, id, combination)),
        cost_amount: cost(toCents(value)),
        expire: isGone,
        expired: isGone,
      }
    })
}

/** What the warehouses that the viewer sees, or one of them, hold and are worth. */
export function readStockStats({ db, company, member }: Viewer, warehouse: string): StockStats {
  const seen = seenWarehouses(member, warehouse)
  const stats = db.one<{ kinds: number; quantity: number; value: number }>(
    `select count(distinct goods) kinds, coalesce(sum(quantity), 0) quantity, coalesce(sum(value), 0) value from stock
     where company = :company and ${isSeen(seen)} and quantity > 0`,
    { company, seen },
  )!
  return {
    stock_remain_cost: mayDo(member, 'cost-price') ? toCents(stats.value) : 0,
    stock_goodstype_count: stats.kinds,
    stock_remain_count: toCount(stats.quantity),
    stock_holding_count: toCount(heldBack(db, company, seen)),
  }
}
