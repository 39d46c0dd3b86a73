import type { z } from 'zod'
import { mayDo } from '../accounts/members.ts'
import type { Viewer } from '../accounts/viewer.ts'
import { newId, type Database } from '../database/index.ts'
import { isAwaited } from '../ledgers/holding.ts'
import { closeLines, closeMoves, holdsStock } from '../ledgers/stock.ts'
import { refuse } from '../refuse.ts'
import {
  addedSpecs,
  baseRowOf,
  keptCombinations,
  scalePrice,
  specCombinations,
  summarizeSkus,
  validatForm,
  type Cents,
  type GoodsData,
  type GoodsSku,
} from '../shared.ts'
import { renameCombinations, settleCombinations, spreadPrices } from './changedSpecs.ts'
import { findGoods, updateTime, writeGoods } from './goods.ts'
import type { goodsFields } from './goodsFields.ts'
import { refuseSharedCodes } from './sharedCodes.ts'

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

/** A purchase price that the caller does not see: the stored one, which follows that of a piece as long as it is linked. */
function hiddenPrice(row: GoodsSku, stored: GoodsSku | undefined, before: GoodsData | undefined, typed: Cents) {
  const piece =
    (before && baseRowOf(before.sku_datas, stored ?? row, before.unit)?.bid_price) ?? before?.bid_price ?? ''
  const isLinked = !stored || stored.bid_price === scalePrice(piece, stored.scale)
  return isLinked ? scalePrice(typed || piece, row.scale) : stored.bid_price
}

const unitOf = ({ unit_list }: GoodsData, name?: string) => unit_list.find(({ unit }) => unit === name)
/** A unit under a name that neither had before: whether it is the same measure, only who changes it can tell. */
const isNewName = (before: GoodsData, after: GoodsData): boolean =>
  before.unit !== after.unit && !unitOf(before, after.unit) && !unitOf(after, before.unit)
/** How many of the earlier base units make the present one, as a fraction: a twelfth has no exact number. */
const baseChange = (before: GoodsData, after: GoodsData): [number, number] => [
  unitOf(before, after.unit)?.scale ?? 1,
  unitOf(after, before.unit)?.scale ?? 1,
]

/**
 * As long as a goods lies somewhere, its pieces stay pieces and are traced as they came in. Without stock it can be
 * counted otherwise from now on.
 */
function changeCounting(
  db: Database,
  company: string,
  id: string,
  before: GoodsData,
  after: GoodsData,
  isOtherMeasure: boolean,
): void {
  const isRetraced = (before.trace_type ?? 0) !== (after.trace_type ?? 0)
  // 120 bottles would read as 120 crates, or 10 crates as 10 bottles; 80 bags are no 80 pounds.
  const [times, parts] = baseChange(before, after)
  const isRescaled = times !== 1 || parts !== 1 || isOtherMeasure
  if (!isRetraced && !isRescaled) return
  if (holdsStock(db, company, id)) {
    refuse(`该商品仍有库存，请先清空库存再修改${isRetraced ? '序列号或批次管理' : '基本单位'}`)
  }
  // What was ordered by the crate would arrive as so many bottles.
  if (isRescaled && isAwaited(db, company, id)) refuse('该商品还有单据未出入库，请先处理单据再修改基本单位')
  closeMoves(db, company, id)
  if (!isRescaled) return
  // What a bag has cost says nothing of a pound.
  const scale = isOtherMeasure ? 0 : times / parts
  closeLines(db, company, id, scale)
  db.run(
    `update goods set last_price = iif(:scale, cast(round(last_price * :scale) as integer), null),
       last_bid_price = iif(:scale, cast(round(last_bid_price * :scale) as integer), null)
     where company = :company and id = :id`,
    { company, id, scale },
  )
  if (isOtherMeasure) db.run('delete from party_price where company = :company and goods = :id', { company, id })
}

/** What the phone has asked before it saved a changed goods. */
export interface GoodsAnswers {
  /** The new base unit is no other name of the old one. */
  isOtherMeasure?: boolean
  /** Which values of the added specs all that is there has. */
  belongs?: string[]
  /** Another goods may keep a code that this one gets, too. */
  sharesCodes?: boolean
}

/**
 * Who pays 280 for a crate of 12 bottles pays 560 for one of 24, and as much when it is called 件 from now on. He still
 * pays 280 for it when bottles are no longer sold, or only now.
 */
function movePartyPrices(db: Database, company: string, goods: string, before: GoodsData, after: GoodsData): void {
  const [times, parts] = baseChange(before, after)
  for (const [place, { unit, scale }] of after.unit_list.entries()) {
    const size = (scale * times) / parts
    const there = before.unit_list[place]
    const isRenamed = there?.scale === size && !unitOf(after, there.unit)
    const earlier = unitOf(before, unit) ?? (isRenamed ? there : undefined)
    if (!earlier || (earlier.unit === unit && earlier.scale === size)) continue
    db.run(
      `update or replace party_price set unit = :unit, last_price = cast(round(last_price * :ratio) as integer),
         own_price = cast(round(own_price * :ratio) as integer)
       where company = :company and goods = :goods and unit = :earlier`,
      { company, goods, unit, earlier: earlier.unit, ratio: size / earlier.scale },
    )
  }
}

/** Orders that wait, and those that are written at this moment, still know what has got another name. */
function renamedSince(before: GoodsData, after: GoodsData, kept: Map<string, string[]>): GoodsData['renamed'] {
  const units = before.unit_list.flatMap(({ unit, scale }, place) => {
    const now = after.unit_list[place]
    const isRenamed = now && now.scale === scale && !unitOf(after, unit) && !unitOf(before, now.unit)
    return isRenamed ? [[unit, now.unit]] : []
  })
  const specs = [...kept].map(([old, values]) => [old, values.join('/')]).filter(([old, name]) => old !== name)
  return {
    units: { ...before.renamed?.units, ...Object.fromEntries(units) },
    specs: { ...before.renamed?.specs, ...Object.fromEntries(specs) },
  }
}

/** Stores what the edit page sends; without an id a new goods. Answers its id. */
export function saveGoods(
  { db, company, member }: Viewer,
  goodsId: string,
  data: z.infer<typeof goodsFields>,
  now: number,
  { isOtherMeasure = false, belongs = [], sharesCodes = false }: GoodsAnswers = {},
): string {
  const row = goodsId ? findGoods(db, company, goodsId) : undefined
  const before: GoodsData | undefined = row && JSON.parse(row.data)
  const changed = row && updateTime(row, before!)
  if (changed && data.update_time && data.update_time !== changed) refuse('商品已被他人修改，请重新打开')
  const [base] = data.unit_list
  if (data.unit && base?.unit !== data.unit) refuse('基本单位有误，请重新设置单位')
  const scales = new Map(data.unit_list.map(({ unit, scale }, index) => [unit, index ? scale : 1]))
  const goods: GoodsData = {
    ...data,
    update_time: changed,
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
    // Who may not see purchase prices sends them empty, or as many times the one that he has typed for a piece. New rows
    // cost what the goods did.
    const typed = (row.unit !== goods.unit && baseRowOf(goods.sku_datas, row, goods.unit)?.bid_price) || ''
    const isUnseen = ['', scalePrice(typed, row.scale)].includes(row.bid_price)
    if (hidden && isUnseen) row.bid_price = hiddenPrice(row, stored[index], before, typed)
    // Rows of a crate were once made with the code of the piece, which stands on the piece alone.
    const piece = row.scale > 1 && (before?.sku_datas ?? []).find(({ scale, name }) => scale === 1 && name === row.name)
    if (piece && piece.code === row.code && stored[index]?.code === row.code) row.code = ''
  }
  Object.assign(goods, summarizeSkus(goods.sku_datas, goods.unit))
  const fault = validatForm(goods)
  if (fault) refuse(fault)
  const id = goodsId || newId()
  if (!sharesCodes) refuseSharedCodes(db, company, id, [goods.code, ...goods.sku_datas.map(({ code = '' }) => code)])
  const isOther = isOtherMeasure && !!before && isNewName(before, goods)
  if (before) changeCounting(db, company, id, before, goods, isOther)
  const hasSpecs = !!before && (before.spec_list.length > 0 || data.spec_list.length > 0)
  const moved = hasSpecs ? keptCombinations(before.spec_list, data.spec_list, belongs) : new Map<string, string[]>()
  const kept = hasSpecs ? settleCombinations(db, company, id, before, goods, moved) : moved
  // A pound is no other name of a bag.
  if (before && !isOther) goods.renamed = renamedSince(before, goods, kept)
  writeGoods(db, company, id, goods, now)
  if (before && hasSpecs) {
    const added = belongs.length ? addedSpecs(before.spec_list, data.spec_list) : []
    renameCombinations(db, company, id, kept)
    if (added.length) spreadPrices(db, company, id, kept, specCombinations(data.spec_list), added)
  }
  if (before && !isOther) movePartyPrices(db, company, id, before, goods)
  return id
}
