import type { Database } from '../database/index.ts'
import { heldCombinations } from '../ledgers/holding.ts'
import { refuse } from '../refuse.ts'
import { specCombinations, type GoodsData } from '../shared.ts'

/** What can be chosen of a goods: where each combination has a price of its own, those without one can't. */
function offered({ spec_list, sku_diff_price, sku_datas }: GoodsData): Set<string> {
  if (!spec_list.length) return new Set([''])
  const names = specCombinations(spec_list).map((values) => values.join('/'))
  const priced = new Set(sku_datas.map(({ name }) => name))
  return new Set(sku_diff_price ? names.filter((name) => priced.has(name)) : names)
}

/** As many as a sentence can name. */
const MOST_NAMED = 5
const few = (texts: string[]): string => texts.slice(0, MOST_NAMED).join('、') + (texts.length > MOST_NAMED ? '等' : '')

/**
 * Which combinations go on, and as what. Nothing that lies somewhere or is waited for may stay behind under a name that
 * nobody can choose any more, nor become one with other stock: its cost, and what can be taken back, would be mixed up.
 */
export function settleCombinations(
  db: Database,
  company: string,
  goods: string,
  before: GoodsData,
  after: GoodsData,
  moved: Map<string, string[]>,
): Map<string, string[]> {
  const held = heldCombinations(db, company, goods)
  const kept = new Map<string, string[]>()
  const owners = new Map<string, string>()
  const stuck = new Set<string>()
  const isHeld = ([old]: [string, string[]]) => held.has(old)
  for (const [old, values] of [...[...moved].filter(isHeld), ...[...moved].filter((one) => !isHeld(one))]) {
    const name = values.join('/')
    const owner = owners.get(name)
    if (owner === undefined) {
      owners.set(name, old)
      kept.set(old, values)
    } else if (held.has(old)) stuck.add(owner).add(old)
  }
  const [were, are] = [offered(before), offered(after)]
  for (const old of held.keys()) {
    // Deleted and added again, it is there as before, unless another has got its name.
    const name = kept.get(old)?.join('/') ?? (owners.has(old) ? undefined : old)
    if (were.has(old) && (name === undefined || !are.has(name))) stuck.add(old)
  }
  if (!stuck.size) return kept
  const named = few([...stuck].map((old) => `${old || '无规格'}（${few(held.get(old)!)}）`))
  refuse(`以下规格还有库存或未出入库的单据，不能删除或合并：${named}。请先处理，再修改规格`, 'specs-held')
}

/** Lines of documents also tell the combination as text. */
const LINES = ['trade_line', 'transfer_line']
/** Everything that is kept by combination. */
const BY_COMBINATION = ['party_price', 'stock', 'stock_move', 'batch', 'serial', ...LINES]
/** Two values may have changed names with each other: marked ones are out of each other's way. */
const MARK = '\u0001'

/**
 * Prices, stock and documents follow a renamed spec value. Customers' prices go with the combinations that have gone;
 * stock of these stays until somebody clears it.
 */
export function renameCombinations(db: Database, company: string, goods: string, kept: Map<string, string[]>): void {
  const names = JSON.stringify([...kept.keys()])
  db.run(
    `delete from party_price where company = :company and goods = :goods and combination <> ''
       and combination not in (select value from json_each(:names))`,
    { company, goods, names },
  )
  const renamed = [...kept]
    .map(([old, values]) => [old, values.join('/')] as const)
    .filter(([old, name]) => old !== name)
  if (!renamed.length) return
  const taken = db.one<{ combination: string }>(
    `select combination from stock_move where company = :company and goods = :goods
       and combination in (select value from json_each(:next)) and combination not in (select value from json_each(:names))`,
    { company, goods, names, next: JSON.stringify(renamed.map(([, name]) => name)) },
  )
  if (taken) refuse(`已删除的规格“${taken.combination}”有出入库记录，请换一个名称`)
  for (const table of LINES) {
    for (const [old, name] of renamed) {
      db.run(
        `update ${table} set data = json_set(data, '$.goods_spec', :name)
         where company = :company and goods = :goods and combination = :old`,
        { company, goods, old, name },
      )
    }
  }
  for (const table of BY_COMBINATION) {
    for (const [old, name] of renamed) {
      db.run(
        `update ${table} set combination = :name where company = :company and goods = :goods and combination = :old`,
        {
          company,
          goods,
          old,
          name: MARK + name,
        },
      )
    }
    db.run(
      `update ${table} set combination = substr(combination, 2)
       where company = :company and goods = :goods and substr(combination, 1, 1) = :mark`,
      { company, goods, mark: MARK },
    )
  }
}

/** A customer pays for every flavour what he paid before there were any. */
export function spreadPrices(
  db: Database,
  company: string,
  goods: string,
  kept: Map<string, string[]>,
  after: readonly string[][],
  added: readonly number[],
): void {
  const without = (values: readonly string[]) => values.filter((_, place) => !added.includes(place)).join('/')
  for (const own of kept.values()) {
    for (const values of after.filter((one) => without(one) === without(own) && one.join('/') !== own.join('/'))) {
      db.run(
        `insert or ignore into party_price (company, party, goods, combination, unit, last_price, own_price)
         select company, party, goods, :name, unit, last_price, own_price from party_price
         where company = :company and goods = :goods and combination = :own`,
        { company, goods, name: values.join('/'), own: own.join('/') },
      )
    }
  }
}
