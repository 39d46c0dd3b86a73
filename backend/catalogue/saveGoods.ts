import type { z } from 'zod'
import { mayDo } from '../accounts/members.ts'
import { newId, type Database } from '../database/index.ts'
import { refuse } from '../refuse.ts'
import { keptCombinations, scalePrice, summarizeSkus, validatForm, type GoodsData, type GoodsSku } from '../shared.ts'
import { findGoods, writeGoods, type Viewer } from './goods.ts'
import type { goodsFields } from './goodsFields.ts'

/** The unit that a stored row is sold in now, since the base unit may have been renamed. */
const unitNow = (row: GoodsSku, before: GoodsData, after: GoodsData) =>
  row.unit === before.unit ? after.unit : row.unit

/**
 * Document lines point at price rows, so a row keeps its id: the one that it was sent with, else that of the stored row
 * of the same unit and combination. Answers the stored row for each row.
 */
function matchSkus(after: GoodsData, before?: GoodsData): (GoodsSku | undefined)[] {
  const free = new Set(before?.sku_datas)
  const take = (fits: (row: GoodsSku) => boolean): GoodsSku | undefined => {
    for (const row of free) {
      if (!fits(row)) continue
      free.delete(row)
      return row
    }
    return undefined
  }
  const named = after.sku_datas.map(({ sku_id }) => (sku_id ? take((row) => row.sku_id === sku_id) : undefined))
  return named.map((found, index) => {
    const { unit, name } = after.sku_datas[index]!
    return found ?? take((row) => row.name === name && unitNow(row, before!, after) === unit)
  })
}

/** A purchase price that the caller does not see: the stored one, which follows the scale as long as it is linked. */
function hiddenPrice({ scale }: GoodsSku, stored: GoodsSku | undefined, before: GoodsData | undefined) {
  const piece = before?.bid_price ?? ''
  return !stored || stored.bid_price === scalePrice(piece, stored.scale) ? scalePrice(piece, scale) : stored.bid_price
}

/** Customers' prices follow a renamed spec value; those of combinations that have gone go with them. */
function renameCombinations(db: Database, company: string, goods: string, kept: Map<string, string[]>): void {
  if (!kept.size || [...kept].every(([old, values]) => old === values.join('/'))) return
  const prices = db.all<{ combination: string; party: string; unit: string } & Record<string, string | number | null>>(
    `select * from party_price where company = :company and goods = :goods and combination <> ''`,
    { company, goods },
  )
  // Two values may have changed names with each other.
  db.run(`delete from party_price where company = :company and goods = :goods and combination <> ''`, {
    company,
    goods,
  })
  for (const price of prices) {
    const values = kept.get(price.combination)
    if (!values) continue
    db.run(
      `insert into party_price (company, party, goods, combination, unit, last_price, own_price)
       values (:company, :party, :goods, :combination, :unit, :last_price, :own_price)`,
      { ...price, combination: values.join('/') },
    )
  }
}

/** Stores what the edit page sends; without an id a new goods. Answers its id. */
export function saveGoods(
  { db, company, member }: Viewer,
  goodsId: string,
  data: z.infer<typeof goodsFields>,
  now: number,
): string {
  const before: GoodsData | undefined = goodsId ? JSON.parse(findGoods(db, company, goodsId).data) : undefined
  const [base] = data.unit_list
  if (data.unit && base?.unit !== data.unit) refuse('基本单位有误，请重新设置单位')
  const scales = new Map(data.unit_list.map(({ unit, scale }, index) => [unit, index ? scale : 1]))
  const goods: GoodsData = {
    ...data,
    scale: 1,
    unit_list: data.unit_list.map((row, index) => (index ? row : { ...row, scale: 1 })),
    cid: data.cids.at(-1) ?? '',
    sku_datas: data.sku_datas.map((row) => ({
      ...row,
      name: row.skus.length ? row.skus.join('/') : row.name,
      scale: scales.get(row.unit) ?? refuse('价格对应的单位已删除，请重新设置价格'),
    })),
  }
  goods.spec_list = data.spec_list.map(({ origins: _, ...spec }) => spec)
  const stored = matchSkus(goods, before)
  const hidden = !mayDo(member, 'bid-price')
  for (const [index, row] of goods.sku_datas.entries()) {
    row.sku_id = stored[index]?.sku_id ?? newId()
    // Who may not see purchase prices sends them empty. New rows cost what the goods did.
    if (hidden && row.bid_price === '') row.bid_price = hiddenPrice(row, stored[index], before)
    // Rows of a crate were once made with the code of the piece, which stands on the piece alone.
    const piece = row.scale > 1 && (before?.sku_datas ?? []).find(({ scale, name }) => scale === 1 && name === row.name)
    if (piece && piece.code === row.code) row.code = ''
  }
  Object.assign(goods, summarizeSkus(goods.sku_datas, goods.unit))
  const fault = validatForm(goods)
  if (fault) refuse(fault)
  const id = goodsId || newId()
  writeGoods(db, company, id, goods, now)
  if (before?.spec_list.length) renameCombinations(db, company, id, keptCombinations(before.spec_list, data.spec_list))
  if (before && before.unit !== goods.unit) {
    const renamed = { company, id, unit: goods.unit }
    // What a customer paid for a crate is not the price of a piece that is called 箱 from now on.
    db.run('delete from party_price where company = :company and goods = :id and unit = :unit', renamed)
    db.run('update party_price set unit = :unit where company = :company and goods = :id and unit = :before', {
      ...renamed,
      before: before.unit,
    })
  }
  return id
}
