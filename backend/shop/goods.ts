import { outsider } from '../accounts/viewer.ts'
import { GOODS_COLUMNS, readGoods, type GoodsRow } from '../catalogue/goods.ts'
import type { Database } from '../database/index.ts'
import { holds, soughtFor } from '../database/keyword.ts'
import { dayOf, toCount } from '../exact.ts'
import { refuse } from '../refuse.ts'
import { scalePrice, specCombinations, type Goods, type ShopGoods, type ShopSku } from '../shared.ts'

const WEEKS = 4 * 7 * 86_400_000
const HOT = 10
/** Over a slow line a list had better not wait for hundreds of price rows: the goods are asked for when they are opened. */
const MOST_LISTED_SKUS = 30

interface Asked {
  /** The customer whose prices count. */
  customer: string
  showStock: boolean
}

/** A crate follows what the customer pays for a piece, unless he has a price for it, or pays the usual one (0). */
function ownPrice({ unit_list, biz_price, unit: base }: Goods, sku: Goods['sku_datas'][number]) {
  const scale = unit_list.find(({ unit }) => unit === sku.unit)?.scale ?? 1
  return sku.biz_price ?? (biz_price && (sku.unit === base ? biz_price : scalePrice(biz_price, scale)))
}

/**
 * The price rows, one for each combination: a row for all of them is stored without a name. Those of specs that the trader
 * has removed since are left out: nobody could order them.
 */
function skusOf(goods: Goods): ShopSku[] {
  const { spec_list, sku_datas } = goods
  const combinations = specCombinations(spec_list)
  const known = new Set(combinations.map((skus) => skus.join('/')))
  const named = new Set(sku_datas.map(({ unit, name }) => `${unit} ${name ?? ''}`))
  return sku_datas.flatMap((sku) => {
    if (sku.name && known.size && !known.has(sku.name)) return []
    const shown = {
      sku_id: sku.sku_id ?? '',
      unit: sku.unit,
      price: Number(ownPrice(goods, sku) || sku.price) || 0,
      market_price: Number(sku.market_price) || 0,
    }
    if (sku.name || !combinations.length) return [{ ...shown, name: sku.name ?? '', skus: sku.skus ?? [] }]
    return combinations
      .map((skus) => ({ ...shown, name: skus.join('/'), skus }))
      .filter(({ unit, name }) => !named.has(`${unit} ${name}`))
  })
}

/** The price in a list: that of the specs on which the goods opens, where it has some. */
function listPrice(goods: Goods, [first]: ShopSku[]) {
  const pieces = goods.sku_datas.filter(({ unit }) => unit === goods.unit)
  const opened = first?.name && (pieces.find(({ name }) => name === first.name) ?? pieces.find(({ name }) => !name))
  const own = opened ? ownPrice(goods, opened) : goods.biz_price
  return { isOwn: !!own, price: Number(own || (opened || goods).price) || 0 }
}

/** Every field that strangers see is named here: what goods cost the trader is none of their business. */
function shown(goods: Goods): ShopGoods {
  const { _id, name, code, desc, unit, spec, is_top } = goods
  const skus = skusOf(goods)
  const { price, isOwn } = listPrice(goods, skus)
  const units = goods.unit_list.length ? goods.unit_list : [{ unit, scale: 1 }]
  return {
    _id,
    goods_id: _id,
    name,
    img: goods.img,
    imgs: goods.imgs?.length ? goods.imgs : [goods.img].filter(Boolean),
    code,
    desc,
    unit,
    unitdesc: units.find((entry) => entry.unit === unit)?.unit_desc ?? '',
    unit_list: units.map(({ unit, unit_desc = '', scale }) => ({ unit, unit_desc, scale })),
    spec,
    spec_list: goods.spec_list.filter(({ values }) => values.length).map(({ name, values }) => ({ name, values })),
    sku_datas: skus,
    price,
    market_price: Number(goods.market_price) || 0,
    is_top,
    ...(isOwn && { is_store_price: true, store_prices: [{ price }] }),
  }
}

export function readShopGoods(db: Database, company: string, rows: GoodsRow[], { customer, showStock }: Asked) {
  const goods = readGoods(outsider(db, company), rows, { storeId: customer }).map(shown)
  if (!showStock) return goods
  const stock = new Map(
    db
      .all<{ goods: string; quantity: number }>(
        `select goods, sum(quantity) quantity from stock
         where company = :company and goods in (select value from json_each(:ids)) group by goods`,
        { company, ids: JSON.stringify(goods.map(({ _id }) => _id)) },
      )
      .map(({ goods, quantity }) => [goods, quantity]),
  )
  return goods.map((item) => ({ ...item, stock_num: toCount(stock.get(item._id) ?? 0) }))
}

const listed = (goods: ShopGoods): ShopGoods =>
  goods.sku_datas.length > MOST_LISTED_SKUS
    ? { ...goods, sku_datas: goods.sku_datas.slice(0, 1), sku_datas_hasNext: true }
    : goods

interface Query {
  cid: string
  keyword: string
  pageNo: number
  pageSize: number
}

export function listShopGoods(db: Database, company: string, query: Query, asked: Asked): ShopGoods[] {
  const rows = db.all<GoodsRow>(
    `select ${GOODS_COLUMNS} from goods
     where company = :company and deleted = 0 and (:cid = '' or instr(cids, :cid)) and (:keyword = '' or ${holds('find')})
     order by is_top desc, create_time desc, id desc limit :size offset :offset`,
    {
      company,
      cid: query.cid && ` ${query.cid} `,
      ...soughtFor(query.keyword),
      size: query.pageSize,
      offset: (query.pageNo - 1) * query.pageSize,
    },
  )
  return readShopGoods(db, company, rows, asked).map(listed)
}

/** What sold in most orders of late, filled up with pinned and new goods. */
export function hotGoods(db: Database, company: string, now: number, asked: Asked): ShopGoods[] {
  const ids = db.all<{ id: string }>(
    `with sold as (
       select goods, count(*) times from trade_line
       where company = :company and kind = 'sales' and live = 1 and day >= :since group by goods)
     select id from goods left join sold on sold.goods = id
     where company = :company and deleted = 0
     order by coalesce(times, 0) desc, is_top desc, create_time desc, id desc limit ${HOT}`,
    { company, since: dayOf(now - WEEKS) },
  )
  const rows = findRows(
    db,
    company,
    ids.map(({ id }) => id),
  )
  const order = new Map(ids.map(({ id }, place) => [id, place]))
  rows.sort((one, other) => order.get(one.id)! - order.get(other.id)!)
  return readShopGoods(db, company, rows, asked).map(listed)
}

export const findRows = (db: Database, company: string, ids: string[]): GoodsRow[] =>
  db.all(
    `select ${GOODS_COLUMNS} from goods
     where company = :company and deleted = 0 and id in (select value from json_each(:ids))`,
    { company, ids: JSON.stringify(ids) },
  )

export function oneShopGoods(db: Database, company: string, id: string, asked: Asked): ShopGoods {
  const [goods] = readShopGoods(db, company, findRows(db, company, [id]), asked)
  return goods ?? refuse('该商品已下架', 'goods-gone')
}
