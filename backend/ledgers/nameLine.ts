/*
 * Ties a return line to one line of its order. If only some of it is taken, the remainder first
 * goes into a new row with its share of count, total and progress. The caller's object then stands
 * for that remainder, so that repeated calls can split one line step by step.
 */
import { newId, type Database } from '../database/index.ts'
import { part } from '../exact.ts'

/** Says of some of a return's line which line of its order it takes back. What is left of it becomes a line of its own. */
export function nameLine(
  db: Database,
  company: string,
  line: { id: string; base: number; count: number; total: number },
  of: string,
  base: number,
): void {
  const isAll = base === line.base
  const rest = { id: newId(), base: line.base - base, count: 0, total: 0 }
  if (!isAll) {
    rest.count = line.count - part(line.count, base, line.base)
    rest.total = line.total - part(line.total, base, line.base)
    // Runs before the update because it reads moved and rest of the undivided row. With base 10,
    // moved 4, rest 6 and 6 taken, the new row gets moved 0 and rest 4, the old one moved 4 and
    // rest 2.
    db.run(
      `insert into trade_line (company, id, orders, place, kind, day, party, seller, live, goods, combination, unit, count,
         scale, base, closed, total, moved, rest, data)
       select company, :rest, orders, (select max(place) + 1 from trade_line last
           where last.company = :company and last.orders = line.orders),
         kind, day, party, seller, live, goods, combination, unit, :count, scale, :base, closed, :total,
         max(0, moved - :own), max(0, rest - max(0, :own - moved)), json_set(data, '$.goods_cnt', :count / 1000.0, '$.total_money', :total / 10.0)
       from trade_line line where company = :company and id = :id`,
      { company, id: line.id, own: base, rest: rest.id, count: rest.count, base: rest.base, total: rest.total },
    )
  }
  // Subtracting the remainder keeps the sum of both rows exact, however the share was rounded.
  const [count, total] = [line.count - rest.count, line.total - rest.total]
  db.run(
    `update trade_line set source_line = :of, base = :base, count = :count, total = :total, moved = min(moved, :base),
       rest = min(rest, max(0, :base - moved)), data = json_set(data, '$.goods_cnt', :count / 1000.0, '$.total_money', :total / 10.0)
     where company = :company and id = :id`,
    { company, id: line.id, of, base, count, total },
  )
  Object.assign(line, rest)
}
