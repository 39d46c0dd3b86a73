import { mayDo } from '../../accounts/members.ts'
import { findGoods } from '../../catalogue/goods.ts'
import { combinationOf, recordId, validCombinations } from '../../catalogue/stock.ts'
import { part, toCount, toThousandths } from '../../exact.ts'
import { book, checkWarehouse, forgetStock, type Mover, type StockLine } from '../../ledgers/stock.ts'
import { refuse } from '../../refuse.ts'
import { isSerial, type GoodsData } from '../../shared.ts'

interface StockRecord {
  warehouse: string
  combination: string
  quantity: number
  value: number
}

/** A deleted warehouse is empty for good: what once lay there must not keep the rest from being changed. */
const recordsOf = ({ db, company }: Mover, goods: string): StockRecord[] =>
  db.all(
    `select warehouse, combination, quantity, value from stock
     where company = :company and goods = :goods
       and warehouse in (select id from warehouse where company = :company and deleted = 0)
     order by warehouse, combination`,
    { company, goods },
  )

const byWarehouse = (records: readonly StockRecord[]): [string, StockRecord[]][] =>
  [...new Set(records.map(({ warehouse }) => warehouse))].map((id) => [
    id,
    records.filter(({ warehouse }) => warehouse === id),
  ])

/** A change of one stock record, in the base unit of its goods. */
function lineOf(id: string, goods: GoodsData, combination: string, base: number, cost?: number): StockLine {
  const { name, unit, trace_type: trace = 0, img, code } = goods
  return {
    goods: id,
    name,
    combination,
    unit,
    count: base,
    scale: 1000,
    base,
    trace,
    ...(cost !== undefined && { cost }),
    show: { goods_img: img, goods_no: code, goods_spec: combination },
  }
}

/** Cents as the ledger keeps the cost of a base unit. */
const toCost = (cents: number): number => Math.round(cents * 10_000)

const adjust = (mover: Mover, warehouse: string, lines: StockLine[], remark: string): string =>
  book(mover, { type: 0, warehouse, lines, unpicked: true, data: { remark } })

/** Everything leaves that lies there of a goods, or in one of its stock records: also what is traced. */
export function clearStock(mover: Mover, goodsId: string, stockId: string): void {
  const { db, company } = mover
  const goods: GoodsData = JSON.parse(findGoods(db, company, goodsId).data)
  const records = recordsOf(mover, goodsId).filter(
    ({ warehouse, combination }) => !stockId || recordId(warehouse, goodsId, combination) === stockId,
  )
  if (!records.length) refuse(stockId ? '该库存记录已删除' : '该商品没有库存')
  const valid = validCombinations(goods)
  for (const [warehouse, own] of byWarehouse(records)) {
    const held = own.filter(({ quantity }) => quantity)
    const lines = held.map(({ combination, quantity }): StockLine => {
      const line = lineOf(goodsId, goods, combination, -quantity)
      if (!isSerial(line.trace)) return line
      const serials = db.all<{ sn: string }>(
        `select sn from serial where company = :company and warehouse = :warehouse and goods = :goodsId
           and combination = :combination and state = 1`,
        { company, warehouse, goodsId, combination },
      )
      return { ...line, serials }
    })
    if (lines.length) adjust(mover, warehouse, lines, '清空库存')
    else checkWarehouse(mover, warehouse)
    for (const { combination } of own) {
      if (!valid.includes(combination)) forgetStock(mover, { warehouse, goods: goodsId, combination })
    }
  }
}

const CHANGED = '库存刚刚有变动，请核对后重新修改'

/** A row of the table in which stock is corrected: what was loaded, and what the user has made of it. */
export interface CorrectedRow {
  stock_id: string
  sku_id: string
  /** In cents for one base unit. */
  cost_price: number | ''
  remain_count: number
  loaded_count?: number
  loaded_price?: number
}

/**
 * Brings the stock records of a warehouse to what was typed. Rows that still say what was loaded change nothing, even
 * when goods have been sold since.
 */
export function correctStock(mover: Mover, goodsId: string, warehouse: string, rows: readonly CorrectedRow[]): void {
  const { db, company, member } = mover
  checkWarehouse(mover, warehouse)
  const goods: GoodsData = JSON.parse(findGoods(db, company, goodsId).data)
  const records = new Map(
    recordsOf(mover, goodsId).map((row) => [recordId(row.warehouse, goodsId, row.combination), row]),
  )
  const seen = new Set<string>()
  const lines = rows.flatMap((row): StockLine[] => {
    const record = records.get(row.stock_id)
    if (row.stock_id && record?.warehouse !== warehouse) refuse(CHANGED, 'stock-changed')
    const combination = record ? record.combination : combinationOf(goods, row.sku_id)
    if (!record && !validCombinations(goods).includes(combination)) refuse(`请选择“${goods.name}”的规格`)
    if (seen.has(combination)) refuse(`“${goods.name}”的同一规格出现了两次`)
    seen.add(combination)

    // Somebody has stocked it since the table was loaded.
    if (!record && records.has(recordId(warehouse, goodsId, combination))) refuse(CHANGED, 'stock-changed')
    const present = record ?? { quantity: 0, value: 0 }
    const quantity = toThousandths(row.remain_count)
    if (quantity < 0) refuse('库存量不能小于零')
    const isCounted = quantity !== toThousandths(row.loaded_count ?? toCount(present.quantity))
    // Goods that left since the table was loaded would be back.
    if (isCounted && row.loaded_count !== undefined && toThousandths(row.loaded_count) !== present.quantity) {
      refuse(CHANGED, 'stock-changed')
    }
    const price = Number(row.cost_price)
    const loaded = row.loaded_price ?? (present.quantity ? part(present.value, 1000, present.quantity) / 10 : price)
    const isPriced = price !== loaded
    if (price < 0) refuse('成本价错误')
    if (isPriced && !mayDo(member, 'stock-edit-cost')) refuse('没有修改成本价的权限', 'no-permission')
    const base = isCounted ? quantity - present.quantity : 0
    // A row for what is not there and does not come makes no record.
    if (!base && !(isPriced && record)) return []
    return [lineOf(goodsId, goods, combination, base, isPriced ? toCost(price) : undefined)]
  })
  if (lines.length) adjust(mover, warehouse, lines, '修改库存')
}

/** Everything that lies there of a goods costs the same from now on: so many cents for one base unit. */
export function changeCost(mover: Mover, goodsId: string, price: number): void {
  if (price <= 0) refuse('成本价错误')
  const goods: GoodsData = JSON.parse(findGoods(mover.db, mover.company, goodsId).data)
  const records = recordsOf(mover, goodsId)
  if (!records.length) refuse('该商品还没有入过库，请先入库')
  for (const [warehouse, own] of byWarehouse(records)) {
    const lines = own.map(({ combination }) => lineOf(goodsId, goods, combination, 0, toCost(price)))
    adjust(mover, warehouse, lines, '调整成本价')
  }
}
