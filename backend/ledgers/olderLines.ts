import { newId, type Database } from '../database/index.ts'
import { part } from '../exact.ts'
import { layAll, type IdLine } from './parts.ts'
import { refreshProgress } from './progress.ts'

interface Line extends IdLine {
  count: number
  returned: number
}

/**
 * Returns once didn't say which lines of their order they take back. They take them as they were counted then; one that took
 * back some of several becomes as many lines.
 */
export function nameReturned(db: Database): void {
  const orders = db.all<{ company: string; source: string }>(
    `select distinct company, source from trade where source <> '' and state > 0`,
  )
  for (const { company, source } of orders) {
    const linesOf = (ids: string) =>
      db.all<Line>(
        `select id, goods, combination, unit, scale, base, count, total, returned from trade_line
         where company = :company and goods <> '' and source_line = '' and orders in (${ids}) order by orders, place`,
        { company, source },
      )
    const sold = linesOf(':source')
    const back = linesOf('select id from trade where company = :company and source = :source and state > 0')
    const named = back.map((line) => ({ ...line, isFree: !line.total }))
    const taken = new Map<string, number>()
    /** As they were counted, and what finds no line so wherever there is room. */
    const rooms = [({ returned, base }: Line) => Math.min(returned, base), ({ base }: Line) => base]
    for (const room of rooms) {
      const laid = layAll(sold, named, (line) => room(line) - (taken.get(line.id) ?? 0))
      for (const [line, { parts }] of laid) {
        for (const { line: of, base } of parts) {
          taken.set(of.id, (taken.get(of.id) ?? 0) + base)
          nameLine(db, company, line, of.id, base)
        }
      }
    }
    refreshProgress(db, company, source)
  }
}

/** Some of a line that takes back a line of its order. What is left of it becomes a line of its own. */
function nameLine(db: Database, company: string, line: Line, of: string, base: number): void {
  const isAll = base === line.base
  const rest = { id: newId(), base: line.base - base, count: 0, total: 0 }
  if (!isAll) {
    rest.count = line.count - part(line.count, base, line.base)
    rest.total = line.total - part(line.total, base, line.base)
    db.run(
      `insert into trade_line (company, id, orders, place, kind, day, party, seller, live, goods, combination, unit, count,
         scale, base, closed, total, moved, data)
       select company, :rest, orders, (select max(place) + 1 from trade_line last
           where last.company = :company and last.orders = line.orders),
         kind, day, party, seller, live, goods, combination, unit, :count, scale, :base, closed, :total,
         max(0, moved - :own), json_set(data, '$.goods_cnt', :count / 1000.0, '$.total_money', :total / 10.0)
       from trade_line line where company = :company and id = :id`,
      { company, id: line.id, own: base, rest: rest.id, count: rest.count, base: rest.base, total: rest.total },
    )
  }
  const [count, total] = [line.count - rest.count, line.total - rest.total]
  db.run(
    `update trade_line set source_line = :of, base = :base, count = :count, total = :total, moved = min(moved, :base),
       data = json_set(data, '$.goods_cnt', :count / 1000.0, '$.total_money', :total / 10.0)
     where company = :company and id = :id`,
    { company, id: line.id, of, base, count, total },
  )
  Object.assign(line, rest)
}
