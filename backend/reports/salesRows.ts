/*
 * Turns the figures that salesFigures adds up per group into the rows of the sales reports: a full
 * list, a single target, or one target split by goods, customer or date. In each, the group keys
 * of the figures are the ids with which factsOf reads names, and rowOf renders the sums as
 * amounts, counts and rates. Where groups have to be merged, add does it into a fresh noFigures,
 * so the maps from salesFigures stay as they were. A net total must be known before the first row
 * is rendered, because each rate is a share of it.
 */
import type { Viewer } from '../accounts/viewer.ts'
import { initialsOf } from '../catalogue/initials.ts'
import { isIn, soughtFor } from '../database/keyword.ts'
import { part, toCents, toCount } from '../exact.ts'
import { dateText, type DateType } from './days.ts'
import { documentSums, sumOf } from './documents.ts'
import {
  netCost,
  netProfit,
  netQuantity,
  netTotal,
  netWaived,
  noFigures,
  salesFigures,
  type Figures,
  type Scope,
} from './sales.ts'

export type ReportKind = 'store' | 'goods' | 'category' | 'brand' | 'member'

/** 2500 of 10000 are 25 percent. */
export const percent = (some: number, whole: number): number => (whole > 0 ? part(some, 10_000, whole) / 100 : 0)

/**
 * One row as the phone reads it. Customers and members count in orders, goods in base units. Cost and profit are for
 * administrators.
 */
function rowOf({ member: { isAdmin } }: Viewer, figures: Figures, whole: number, inGoods: boolean) {
  // All three are net of returns, so a group with more returned than sold has a negative total.
  // percent then gives a profit rate of 0 instead of dividing by it.
  const [total, profit, waived] = [netTotal(figures), netProfit(figures), netWaived(figures)]
  const { orders, refund, sold, back, gifts } = figures
  // Read only by the party row. With goods 100, fee 5, total 98 and waived 3 the discount below
  // comes to 100 + 5 - 98 + 3 = 10.
  const [goods, fee] = [orders.goods - refund.goods, orders.fee - refund.fee]
  // For anyone but administrators the spread of false adds nothing, so the cost and profit keys
  // are absent, not zero.
  return {
    total_count: inGoods ? toCount(netQuantity(figures)) : orders.count,
    total_amount: toCents(total),
    total_rate: percent(total, whole),
    ...(isAdmin && {
      total_cost_amount: toCents(netCost(figures)),
      total_profit_amount: toCents(profit),
      total_profit_rate: percent(profit, total),
    }),
    ...(inGoods
      ? {
          sales_amount: toCents(sold.total),
          sales_count: toCount(sold.base),
          gift_count: toCount(gifts),
          refund_amount: toCents(back.total),
          refund_count: toCount(back.base),
        }
      : {
          orders: { orders_amount: toCents(orders.total), orders_count: orders.count },
          refund: { orders_amount: toCents(refund.total), orders_count: refund.count },
          total_goods_amount: toCents(goods),
          total_extentfee_amount: toCents(fee),
          // What was taken off in rounding counts as a discount, and so does what was let off of the total.
          total_discount_amount: toCents(goods + fee - total + waived),
          total_waived_amount: toCents(waived),
        }),
  }
}

const PARTY_KEYS = { store: 'party', member: 'seller' } as const

interface PartyFacts {
  id: string
  name: string
}

interface GoodsFacts {
  id: string
  name: string
  code: string
  unit: string
  price: number
  category: string
  category_name: string
  brand: string
  brand_name: string
}

/**
 * Takes the place of facts for the group "". Goods without a category or brand get the same empty
 * key from GOODS_FACTS, so both end up in one row.
 */
const NO_GOODS = { category: '', category_name: '', brand: '', brand_name: '' }

/**
 * The left joins keep goods whose category or brand has no row of its own; the name then falls
 * back to the one stored with the goods, for categories the last of cid_names. The ids travel as
 * one JSON array, so a single parameter holds however many there are.
 */
const GOODS_FACTS = `select goods.id, goods.name, goods.find, goods.data ->> '$.code' code, goods.data ->> '$.unit' unit,
    goods.data ->> '$.price' price, coalesce(goods.data ->> '$.cid', '') category,
    coalesce(category.name, goods.data ->> '$.cid_names[#-1]', '') category_name,
    coalesce(goods.data ->> '$.brand_id', '') brand, coalesce(brand.name, goods.data ->> '$.brand_name', '') brand_name
  from goods left join category on category.company = goods.company and category.id = goods.data ->> '$.cid'
    left join brand on brand.company = goods.company and brand.id = goods.data ->> '$.brand_id'
  where goods.company = :company and goods.id in (select value from json_each(:ids))`

/**
 * The table name goes into the SQL text itself, which is why its type allows two literals only.
 * Members get null for find, which makes factsOf search the name and its initials.
 */
const parties = (table: 'store' | 'member') =>
  `select id, name, ${table === 'store' ? 'find' : 'null'} find from ${table}
   where company = :company and id in (select value from json_each(:ids))`

/**
 * An id is missing from the result both when the table has no such row and when the row does not
 * match the keyword. Callers must expect gaps.
 */
function factsOf<T extends PartyFacts>({ db, company }: Viewer, sql: string, ids: string[], keyword = '') {
  const sought = soughtFor(keyword)
  const rows = db
    .all<T & { find: string | null }>(sql, { company, ids: JSON.stringify(ids) })
    .filter(({ name, find }) => !keyword || isIn(find ?? `${name.toLowerCase()}\n${initialsOf(name)}`, sought))
  // The rows still carry find, so output is built through partyFields and goodsFields and not by
  // spreading a row.
  return new Map<string, T>(rows.map((row) => [row.id, row]))
}

const partyFields = (id: string, names: Map<string, PartyFacts>) => ({
  biz_id: id,
  biz_name: names.get(id)?.name ?? '',
})

const goodsFields = (facts: GoodsFacts) => ({
  goods_id: facts.id,
  goods_name: facts.name,
  goods_code: facts.code,
  goods_unit: facts.unit,
  goods_price: facts.price,
  category_id: facts.category,
  category_name: facts.category_name,
  brand_name: facts.brand_name,
})

type Named = [fields: object, figures: Figures]

/** Keeps the groups that were sought. Without a keyword what has no name stands under "". */
function sought(groups: Map<string, Figures>, facts: Map<string, unknown>, keyword: string): Map<string, Figures> {
  const kept = new Map<string, Figures>()
  for (const [id, figures] of groups) {
    // With a keyword, a group without facts either did not match or has no name to match, so it is
    // dropped from rows and totals alike.
    if (!facts.has(id) && keyword) continue
    // Several unknown ids can share "": two of them with totals of 300 and 200 become one group of
    // 500.
    const key = facts.has(id) ? id : ''
    const sum = kept.get(key) ?? noFigures()
    add(sum, figures)
    kept.set(key, sum)
  }
  return kept
}

/**
 * Changes sum in place. The names are listed by hand, so a new field of Figures stays out of
 * merged rows and totals until it is added here.
 */
function add(sum: Figures, { orders, refund, sold, back, gifts }: Figures): void {
  for (const name of ['count', 'total', 'goods', 'fee', 'cost', 'waived'] as const) {
    sum.orders[name] += orders[name]
    sum.refund[name] += refund[name]
  }
  for (const name of ['base', 'total'] as const) {
    sum.sold[name] += sold[name]
    sum.back[name] += back[name]
  }
  sum.gifts += gifts
}

/** Goods one by one, or by their category or brand. */
function goodsRows(
  kind: 'goods' | 'category' | 'brand',
  groups: Map<string, Figures>,
  facts: Map<string, GoodsFacts>,
): Named[] {
  if (kind === 'goods') {
    // The lookup cannot fail: sought leaves only ids that have facts, and "".
    return [...groups].map(([id, figures]) => [id ? goodsFields(facts.get(id)!) : { unknown: true }, figures])
  }
  const sums = new Map<string, { fields: object; figures: Figures }>()
  for (const [id, figures] of groups) {
    // The kind picks the columns: for brand these are brand and brand_name. The name of the first
    // goods met stands for the whole group.
    const { [kind]: key, [`${kind}_name` as const]: name } = facts.get(id) ?? NO_GOODS
    const sum = sums.get(key) ?? { fields: { [`${kind}_id`]: key, [`${kind}_name`]: name }, figures: noFigures() }
    add(sum.figures, figures)
    sums.set(key, sum)
  }
  return [...sums.values()].map(({ fields, figures }) => [fields, figures])
}

const byTotal = ([, one]: Named, [, other]: Named) => netTotal(other) - netTotal(one)

/** The sales report: one row for each customer, goods, category, brand or member, the largest first. */
export function salesReport(viewer: Viewer, kind: ReportKind, scope: Scope, keyword = '') {
  const { db, company } = viewer
  const isParty = kind === 'store' || kind === 'member'
  // Categories and brands are also added up by goods first; goodsRows merges them once the facts
  // are known.
  const all = salesFigures(db, company, isParty ? PARTY_KEYS[kind] : 'goods', scope)
  const ids = [...all.keys()]
  let named: Named[]
  let kinds: number
  if (isParty) {
    const names = factsOf<PartyFacts>(viewer, parties(kind), ids, keyword)
    named = [...sought(all, names, keyword)].map(([id, figures]) => [partyFields(id, names), figures])
    kinds = named.length
  } else {
    const facts = factsOf<GoodsFacts>(viewer, GOODS_FACTS, ids, keyword)
    named = goodsRows(kind, sought(all, facts, keyword), facts)
    // Counts the goods that were found, also when the rows are categories or brands.
    kinds = facts.size
  }
  // Added up after the keyword has filtered, so rates are shares of what is listed: rows of 3000
  // and 1000 show 75 and 25 percent.
  const whole = noFigures()
  for (const [, figures] of named) add(whole, figures)
  const total = netTotal(whole)
  const { total_count, total_amount, total_cost_amount, total_profit_amount } = rowOf(viewer, whole, total, !isParty)
  return {
    cates_count: kinds,
    total_count,
    total_amount,
    total_cost_amount,
    total_profit_amount,
    sales_count: isParty ? whole.orders.count : toCount(whole.sold.base),
    sales_amount: toCents(isParty ? whole.orders.total : whole.sold.total),
    refund_count: isParty ? whole.refund.count : toCount(whole.back.base),
    refund_amount: toCents(isParty ? whole.refund.total : whole.back.total),
    details: named
      .sort(byTotal)
      // Thousands of rows: copying both into a third object would take longer than the figures.
      .map(([fields, figures]) => Object.assign(rowOf(viewer, figures, total, !isParty), fields)),
  }
}

export type TargetKind = 'store' | 'goods' | 'member'
/** Sales that nobody is named for are asked for as "default". */
const targetScope = (kind: TargetKind, id: string): Partial<Scope> =>
  kind === 'member' ? { seller: id === 'default' ? '' : id } : kind === 'store' ? { party: id } : { goods: id }

/** One customer, goods or member of the sales report, also when nothing was sold. */
export function salesOfOne(viewer: Viewer, kind: TargetKind, id: string, scope: Scope) {
  const { db, company } = viewer
  const own = { ...scope, ...targetScope(kind, id) }
  // Sales without a seller are grouped under "", so "default" has to be translated for the lookup
  // as well as for the scope.
  const key = kind === 'member' && id === 'default' ? '' : id
  const inGoods = kind === 'goods'
  // A target without sales has no group, and noFigures gives it a row of zeros.
  const figures = salesFigures(db, company, inGoods ? 'goods' : PARTY_KEYS[kind], own).get(key) ?? noFigures()
  const facts = inGoods
    ? factsOf<GoodsFacts>(viewer, GOODS_FACTS, [id]).get(id)
    : factsOf<PartyFacts>(viewer, parties(kind), [id]).get(id)
  // Only the days and the reader's own documents are passed on, not the target, so the rate is its
  // share of all those sales and not of itself.
  const whole = documentSums(db, company, scope.days, { own: scope.own })
  const total = sumOf(whole, 'sales').total - sumOf(whole, 'sales-refund').total
  // Unknown goods add no fields at all, while an unknown customer or member keeps its id with an
  // empty name.
  const fields = inGoods ? facts && goodsFields(facts as GoodsFacts) : { biz_id: key, biz_name: facts?.name ?? '' }
  const row = { ...fields, ...rowOf(viewer, figures, total, inGoods) }
  return { ...row, cates_count: 1, details: [row] }
}

/** The sales of one customer, goods or member by goods, by customer or by date. */
export function salesDetail(
  viewer: Viewer,
  { kind, id, by }: { kind: TargetKind; id: string; by: 'goods' | 'store' | DateType },
  scope: Scope,
) {
  const { db, company } = viewer
  const own = { ...scope, ...targetScope(kind, id) }
  const groups = salesFigures(db, company, by === 'store' ? 'party' : by, own)
  // Here the rates are shares of the target's own net total, unlike in salesOfOne.
  const total = [...groups.values()].reduce((all, figures) => all + netTotal(figures), 0)
  const ids = [...groups.keys()]
  const read = (inGoods: boolean, [fields, figures]: Named) => ({
    ...fields,
    ...rowOf(viewer, figures, total, inGoods),
  })
  if (by === 'goods') {
    const facts = factsOf<GoodsFacts>(viewer, GOODS_FACTS, ids)
    return goodsRows('goods', sought(groups, facts, ''), facts)
      .sort(byTotal)
      .map((row) => read(true, row))
  }
  // For other targets this is false, and spreading it below adds no key.
  const unit = kind === 'goods' && { goods_unit: factsOf<GoodsFacts>(viewer, GOODS_FACTS, [id]).get(id)?.unit ?? '' }
  if (by === 'store') {
    const names = factsOf<PartyFacts>(viewer, parties('store'), ids)
    // These groups do not pass through sought, so customers without a name keep a row each, with
    // an empty biz_name.
    return [...groups]
      .map(([party, figures]): Named => {
        const fields = partyFields(party, names)
        return [{ ...fields, ...unit, _id: party, store_name: fields.biz_name }, figures]
      })
      .sort(byTotal)
      .map((row) => read(kind === 'goods', row))
  }
  // Dates run from the latest back, not by total. The keys are numbers held as text, hence the
  // conversion before comparing.
  return ids
    .sort((one, other) => Number(other) - Number(one))
    .map((date) =>
      read(kind === 'goods', [{ date: dateText(date), date_type: by, biz_id: id, ...unit }, groups.get(date)!]),
    )
}
