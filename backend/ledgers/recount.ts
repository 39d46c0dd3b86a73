import type { Database } from '../database/index.ts'
import { refreshProgress } from './progress.ts'

const SUMS = [
  // Stock is what its movements add up to.
  `insert into stock (company, warehouse, goods, combination, quantity, value, update_time)
   select company, warehouse, goods, combination, sum(base), sum(value), max(time) from stock_move
   where company = :company and voided = 0 group by warehouse, goods, combination having sum(base) <> 0
   on conflict do update set quantity = excluded.quantity, value = excluded.value
     where quantity <> excluded.quantity or value <> excluded.value`,
  `update stock set quantity = 0, value = 0 where company = :company and quantity > 0 and coalesce(
     (select sum(base) from stock_move move where move.company = stock.company and move.warehouse = stock.warehouse
        and move.goods = stock.goods and move.combination = stock.combination and voided = 0), 0) = 0`,
  `update batch set quantity = picked.base from
     (select batch.id, coalesce(sum(pick.base) filter (where booked.state = 1), 0) base from batch
      left join pick on pick.company = batch.company and pick.batch = batch.id
      left join stock_order booked on booked.company = pick.company and booked.id = pick.orders
      where batch.company = :company group by batch.id) picked
   where batch.company = :company and batch.id = picked.id and batch.quantity <> picked.base`,
  // Documents are settled by the lines in force, accounts move by the approved documents.
  `update trade set settled = sums.settled, discount = sums.discount, chargeoff = sums.chargeoff from
     (select trade.id, coalesce(sum(line.amount), 0) settled, coalesce(sum(line.discount), 0) discount,
        coalesce(sum(line.chargeoff), 0) chargeoff from trade
      left join settle_line line on line.company = trade.company and line.trade = trade.id and line.live = 1
      where trade.company = :company group by trade.id) sums
   where trade.company = :company and trade.id = sums.id and (trade.settled, trade.discount, trade.chargeoff) is not
     (sums.settled, sums.discount, sums.chargeoff)`,
  `update money_order set used = sums.used from
     (select money_order.id, coalesce(sum(line.chargeoff), 0) used from money_order
      left join settle_line line on line.company = money_order.company and line.money = money_order.id and line.live = 1
      where money_order.company = :company and settle_type in (30, 40) group by money_order.id) sums
   where money_order.company = :company and money_order.id = sums.id and money_order.used <> sums.used`,
  `update money_account set balance = sums.balance from
     (select money_account.id, opening + coalesce(sum(flow), 0) balance from money_account
      left join money_order on money_order.company = money_account.company and money_order.account = money_account.id
        and money_order.state = 1
      where money_account.company = :company group by money_account.id) sums
   where money_account.company = :company and money_account.id = sums.id and money_account.balance <> sums.balance`,
]

/**
 * Works all sums of a company out afresh from what has moved. Answers how many were wrong: none, unless a part of the
 * data has been cleared.
 */
export function recount(db: Database, company: string): number {
  const corrected = SUMS.reduce((all, sum) => all + db.run(sum, { company }), 0)
  const roots = db.all<{ id: string }>(`select id from trade where company = :company and source = ''`, { company })
  return roots.reduce((all, { id }) => all + refreshProgress(db, company, id), corrected)
}
