import { isSeen, mayDo, seenWarehouses } from '../accounts/members.ts'
import type { Viewer } from '../accounts/viewer.ts'
import type { Database } from '../database/index.ts'
import { part, toCents, toCount } from '../exact.ts'
import { boughtCost, type Cost } from '../ledgers/costs.ts'
import { refuse } from '../refuse.ts'
import {
  baseRowOf,
  discountRate,
  groupBy,
  PRICE_FIELDS,
  scalePrice,
  summarizeSkus,
  type Goods,
  type GoodsData,
  type GoodsSku,
} from '../shared.ts'
import { initialsOf } from './initials.ts'

export interface GoodsRow {
  id: string
  name: string
  is_top: number
  create_time: number
  last_price: number | null
  last_bid_price: number | null
  warning: number
  threshold_max: number
  threshold_min: number
  data: string
}

export const GOODS_COLUMNS = `goods.id, goods.name, is_top, goods.create_time, last_price, last_bid_price,
  warning, threshold_max, threshold_min, data`

/** What a reply tells beside the goods themselves. */
export interface Wanted {
  /** The customer whose prices it carries. */
  storeId?: string
  /** The warehouse whose stock it tells; without one that of all together. */
  warehouseId?: string
  showStock?: boolean
  /** For a picker, which also fills columns with what goods cost. */
  showSkus?: boolean
}

interface PartyPrice {
  goods: string
  combination: string
  unit: string
  last_price: number | null
  own_price: number | null
}

/** The customer's prices as fields of a record; what there is none of stays away, since even 0 would be a price. */
const partyFields = (price?: PartyPrice) => ({
  ...(price && price.own_price !== null && { biz_price: price.own_price / 10 }),
  ...(price && price.last_price !== null && { last_price: price.last_price / 10 }),
})

/**
 * What lies there of each of these goods, in thousandths of its base unit. Who looks into no warehouse is told nothing: he
 * would take a 0 for sold out.
 */
function readStock({ db, company, member }: Viewer, ids: string, warehouseId = ''): Map<string, number> | undefined {
  const seen = seenWarehouses(member, warehouseId)
  if (seen === '[]') return undefined
  const rows = db.all<{ goods: string; quantity: number }>(
    `select goods, sum(quantity) quantity from stock
     where company = :company and goods in (select value from json_each(:ids)) and ${isSeen(seen)} group by goods`,
    { company, ids, seen },
  )
  return new Map(rows.map(({ goods, quantity }) => [goods, quantity]))
}

const stockFields = (row: GoodsRow, thousandths = 0) => ({
  stock_num: toCount(thousandths),
  remain_count: toCount(thousandths),
  stock_warning_enable: row.warning === 1,
  stock_threshold_max: toCount(row.threshold_max),
  stock_threshold_min: toCount(row.threshold_min),
})

/** What a base unit of some goods costs by the books, in cents: by spec where some lie, or have lain; else as bought. */
function readCosts({ db, company }: Viewer, rows: readonly GoodsRow[]): Map<string, Partial<Goods>> {
  const stocked = groupBy(
    db.all<{ goods: string; combination: string; base: number; value: number; last: number }>(
      `select goods, combination, sum(quantity) base, sum(value) value, max(last_cost) last from stock
       where company = :company and goods in (select value from json_each(:ids)) group by goods, combination`,
      { company, ids: JSON.stringify(rows.map(({ id }) => id)) },
    ),
    ({ goods }) => goods,
  )
  const cents = ({ value, base }: Cost) => toCents(part(value, 1000, base))
  return new Map(
    rows.map(({ id, data }) => {
      const known = (stocked.get(id) ?? []).filter(({ base, last }) => base || last)
      const costs = known.map(({ combination, base, value, last }) => [
        combination,
        cents(base ? { value, base } : { value: last, base: 1_000_000 }),
      ])
      return [id, { cost_price: cents(boughtCost(JSON.parse(data), '')), cost_prices: Object.fromEntries(costs) }]
    }),
  )
}

const withoutBidPrice = <T extends object>(record: T): T => {
  const { bid_price: _, ...rest } = record as T & { bid_price?: unknown }
  return rest as T
}

/** Goods that were stored before their changes were counted are as old as their making. */
export const updateTime = (row: GoodsRow, data: GoodsData): number => data.update_time ?? row.create_time

/**
 * A unit or spec that is priced by another row has none of its own. Where the customer has a price for it, it needs one:
 * what he pays for a crate is seldom what he pays for its pieces.
 */
function withPartyRows({ sku_datas: rows, unit_list, unit: baseUnit }: GoodsData, prices: PartyPrice[]) {
  const added = prices.flatMap(({ combination, unit }) => {
    const scale = unit_list.find((entry) => entry.unit === unit)?.scale
    const base = baseRowOf(rows, { name: combination }, baseUnit)
    const isPriced = rows.some((row) => row.unit === unit && (row.name ?? '') === combination)
    if (!scale || !base || isPriced) return []
    const own = baseRowOf(rows, { name: combination }, unit) ?? base
    const scaled = PRICE_FIELDS.map((field) => [field, scalePrice(own[field], scale, own.scale)])
    const skus = combination ? combination.split('/') : []
    return [{ ...own, ...Object.fromEntries(scaled), name: combination, skus, unit, scale, code: '' }]
  })
  return [...rows, ...added]
}

/** Whether what a customer pays becomes his own price. Once that is switched off, the prices of then count no more. */
export const remembersPrices = (db: Database, company: string): boolean =>
  !!db.one(
    `select 1 from setting where company = :company and name = 'salesOrdersForm' and data ->> '$.storagePrice'`,
    { company },
  )

/** What a customer pays by his grade, in tenths of the price. */
function rateOf({ db, company }: Viewer, store: string): number {
  const row = db.one<{ data: string }>('select data from store where company = :company and id = :store', {
    company,
    store,
  })
  return (row && discountRate(JSON.parse(row.data))) || 10
}

/**
 * The phone counts a crate without a customer's price as so many pieces at his. Where crates are cheaper than their
 * pieces, who has bought a single one would pay more for a crate than he did before.
 */
function isDearerByPiece({ price, scale }: GoodsSku, goods: GoodsData, piece: number, rate: number): boolean {
  const isCheaper = Number(price) > 0 && Number(price) < Number(scalePrice(goods.price, scale))
  return isCheaper && Number(scalePrice(piece, scale)) > Number(scalePrice(price, rate, 10))
}

/** What the brands, suppliers and categories of some goods are called by now. Goods keep the names of those that are gone. */
function namesOf({ db, company }: Viewer, goods: readonly GoodsData[]) {
  const ids = JSON.stringify(goods.flatMap(({ brand_id, supplier_id, cids = [] }) => [brand_id, supplier_id, ...cids]))
  const rows = ['brand', 'supplier', 'category'].map(
    (table) => `select id, name from ${table} where company = :company and id in (select value from json_each(:ids))`,
  )
  const found = db.all<{ id: string; name: string }>(rows.join(' union all '), { company, ids })
  const names = new Map(found.map(({ id, name }) => [id, name]))
  return ({ brand_id, brand_name, supplier_id, supplier_name, cids = [], cid_names = [] }: GoodsData) => ({
    brand_name: names.get(brand_id) ?? brand_name,
    supplier_name: names.get(supplier_id) ?? supplier_name,
    cid_names: cids.map((cid, place) => names.get(cid) ?? cid_names[place] ?? ''),
  })
}

/** Stored goods as the caller may see them, with the prices of a customer and the stock if these are wanted. */
export function readGoods(
  viewer: Viewer,
  rows: GoodsRow[],
  { storeId, warehouseId, showStock, showSkus }: Wanted = {},
): Goods[] {
  const { db, company, member } = viewer
  const ids = JSON.stringify(rows.map(({ id }) => id))
  const stars = new Set(
    db
      .all<{ goods: string }>(
        `select goods from star
         where company = :company and member = :member and goods in (select value from json_each(:ids))`,
        { company, member: member.id, ids },
      )
      .map(({ goods }) => goods),
  )
  const prices = storeId
    ? db.all<PartyPrice>(
        `select goods, combination, unit, last_price, iif(:remembers, own_price, null) own_price from party_price
         where company = :company and party = :storeId and goods in (select value from json_each(:ids))`,
        { company, storeId, ids, remembers: remembersPrices(db, company) ? 1 : 0 },
      )
    : []
  const pricesOf = groupBy(prices, ({ goods }) => goods)
  const rate = storeId && prices.length ? rateOf(viewer, storeId) : 10
  const stock = showStock ? readStock(viewer, ids, warehouseId) : undefined
  const seesBidPrice = mayDo(member, 'bid-price')
  const costs = showSkus && mayDo(member, 'cost-price') ? readCosts(viewer, rows) : undefined

  const records = rows.map((row): GoodsData => JSON.parse(row.data))
  const named = namesOf(viewer, records)

  return rows.map((row, place) => {
    const data = records[place]!
    const own = pricesOf.get(row.id) ?? []
    const priceOf = (unit: string, combination = '') =>
      partyFields(own.find((price) => price.unit === unit && price.combination === combination))
    const piece = priceOf(data.unit)
    // 0 tells the phone that he pays the usual price.
    const usualFields = (sku: GoodsSku) =>
      piece.biz_price && isDearerByPiece(sku, data, piece.biz_price, rate) && { biz_price: 0 }
    const goods: Goods = {
      ...data,
      ...named(data),
      // Beside the price of a piece that of a crate would read as if pieces cost up to that.
      price_title: summarizeSkus(
        data.sku_datas.filter((sku) => sku.unit === data.unit),
        data.unit,
      ).price_title,
      _id: row.id,
      goods_id: row.id,
      create_time: row.create_time,
      update_time: updateTime(row, data),
      is_top: row.is_top === 1,
      is_star: stars.has(row.id),
      sku_datas: withPartyRows(data, own).map((sku) => ({
        ...sku,
        ...usualFields(sku),
        ...priceOf(sku.unit, sku.name),
      })),
      ...piece,
      ...costs?.get(row.id),
      ...(seesBidPrice && row.last_bid_price !== null && { last_bid_price: row.last_bid_price / 10 }),
      ...(stock && stockFields(row, stock.get(row.id))),
    }
    if (seesBidPrice) return goods
    return {
      ...withoutBidPrice(goods),
      sku_datas: goods.sku_datas.map(withoutBidPrice),
      ...(goods.unit_prices && { unit_prices: goods.unit_prices.map(withoutBidPrice) }),
    }
  })
}

/** One goods for a page of its own, with its stock. Without a customer it tells what anybody paid last. */
export function readOne(viewer: Viewer, row: GoodsRow, wanted: Wanted): Goods {
  const [goods] = readGoods(viewer, [row], { ...wanted, showStock: true, showSkus: true })
  return { ...goods!, ...(!wanted.storeId && row.last_price !== null && { last_price: row.last_price / 10 }) }
}

/** A goods that has not been deleted; without one the user is told. */
export function findGoods(db: Database, company: string, id: string): GoodsRow {
  const row = db.one<GoodsRow>(
    `select ${GOODS_COLUMNS} from goods where company = :company and id = :id and deleted = 0`,
    { company, id },
  )
  return row ?? refuse('该商品不存在或已删除')
}

/** Stores a goods with what it is found by. `data` names the time of the change before, which the new one comes after. */
export function writeGoods(db: Database, company: string, id: string, data: GoodsData, now: number): void {
  const codes = [
    { code: data.code, sku: '' },
    ...data.sku_datas.map(({ code = '', sku_id = '' }) => ({ code, sku: sku_id })),
  ]
  // A row of stock reads "粉/S": that finds it, as either word does.
  const combinations = data.sku_datas.map(({ name }) => name)
  const specs = data.spec_list.length
    ? [...data.spec_list.flatMap(({ values }) => values), ...combinations]
    : [data.spec]
  const words = new Set([data.name, ...codes.map(({ code }) => code), ...specs, initialsOf(data.name)].filter(Boolean))
  db.run(
    `insert into goods (company, id, name, cids, create_time, find, data)
     values (:company, :id, :name, :cids, :now, :find, :data)
     on conflict do update set name = :name, cids = :cids, find = :find, data = :data`,
    {
      company,
      id,
      now,
      name: data.name,
      cids: data.cids.map((cid) => ` ${cid} `).join(''),
      find: [...words].join('\n').toLowerCase(),
      data: JSON.stringify({ ...data, update_time: Math.max(now, (data.update_time ?? 0) + 1) }),
    },
  )
  db.run('delete from goods_code where company = :company and goods = :id', { company, id })
  const taken = new Set([''])
  for (const { code, sku } of codes) {
    // Rows of a crate may carry the code of the piece, which comes first.
    if (taken.has(code)) continue
    taken.add(code)
    db.run('insert into goods_code (company, code, goods, sku) values (:company, :code, :id, :sku)', {
      company,
      code,
      id,
      sku,
    })
  }
}

/** Finds the goods with a code, by its own before that of a price row; the newest when several have it. */
export function findByCode(db: Database, company: string, code: string): (GoodsRow & { sku: string }) | undefined {
  return db.one(
    `select ${GOODS_COLUMNS}, sku from goods_code join goods on goods.company = goods_code.company and goods.id = goods
     where goods_code.company = :company and code = :code and deleted = 0
     order by sku <> '', goods.create_time desc, goods.id desc limit 1`,
    { company, code },
  )
}
