import { LEAVES, NAMING_MEMBERS } from '../../accounts/binding.ts'
import { action } from '../../action.ts'
import { addUnits } from '../../catalogue/names.ts'
import { RESETS, resets } from '../../database/resets.ts'
import { list, object, oneOf } from '../../input.ts'
import { keepMoved, keepPaid } from '../../ledgers/progress.ts'
import { recount } from '../../ledgers/recount.ts'
import { refuse } from '../../refuse.ts'
import { tradeKinds, trades } from '../../shared.ts'

/** What is still named by records that stay is hidden instead, as when it is deleted one by one. */
const NAMED: Record<string, { by: string; hide: string }> = {
  goods: {
    by: 'select 1 from trade_line where trade_line.company = goods.company and trade_line.goods = goods.id',
    hide: 'deleted = 1',
  },
  store: {
    by: `select 1 from trade where trade.company = store.company and party = store.id
      union all select 1 from money_order where money_order.company = store.company and party = store.id`,
    hide: 'hidden = 1',
  },
  supplier: {
    by: `select 1 from trade where trade.company = supplier.company and party = supplier.id
      union all select 1 from money_order where money_order.company = supplier.company and party = supplier.id`,
    hide: 'hidden = 1',
  },
  member: {
    by: Object.entries(NAMING_MEMBERS)
      .map(([table, columns]) => {
        const names = columns.map((column) => `${table}.${column}`).join(', ')
        return `select 1 from ${table} where ${table}.company = member.company and member.id in (${names})`
      })
      .join(' union all '),
    hide: LEAVES,
  },
}

/** Clears the chosen kinds of the company's data, and works out afresh what the rest adds up to. */
export const clearData = action({
  access: 'creator',
  writes: true,
  input: object({ clears: list(oneOf(RESETS), RESETS.length) }),
  run({ db, company, now }, { clears }) {
    if (!clears.length) refuse('未勾选任何清除项')
    if (clears.includes('stock')) keepMoved(db, company)
    const kinds = tradeKinds.filter((kind) => clears.includes(trades[kind].party === 'store' ? 'sales' : 'purchase'))
    if (kinds.length) keepPaid(db, company, kinds)
    for (const [table, kinds] of Object.entries(resets)) {
      const conditions = clears.flatMap((kind) => kinds[kind] ?? [])
      if (!conditions.length) continue
      // Whom other records name is asked once these have gone.
      if (NAMED[table]) continue
      db.run(`delete from ${table} where company = :company and (${conditions.join(' or ')})`, { company })
    }
    const holdsStock = `select 1 from stock where company = :company and quantity > 0`
    if (clears.includes('goods') && db.one(holdsStock, { company })) refuse('仍有商品库存，请同时勾选“清除库存”')
    for (const [table, { by, hide }] of Object.entries(NAMED)) {
      const condition = clears.flatMap((kind) => resets[table]![kind] ?? [])[0]
      if (!condition) continue
      db.run(`delete from ${table} where company = :company and ${condition} and not exists (${by})`, { company })
      db.run(`update ${table} set ${hide} where company = :company and ${condition}`, { company, now })
    }
    // Members would keep areas that have gone.
    if (clears.includes('store')) {
      db.run(`update member set data = json_remove(data, '$.area_ids', '$.area_names') where company = :company`, {
        company,
      })
    }
    // Forms offer these while there are no others: the first of his own would take them away.
    if (clears.includes('goods')) addUnits(db, company, now)
    recount(db, company)
  },
})
