/*
 * Converts stored trade and stock data so that movements are tied to the document lines they
 * serve. nameReturned links return lines to order lines, keepParts uses those links while filling
 * moved_part, and replayMistakes then values goods anew without the old correction orders. That
 * order matters: keepParts still reads the corrections that replayMistakes deletes, and
 * replayMistakes reads moved_part. These two also drop a table or column that they read, so
 * neither can run twice on one database.
 */
import type { Database } from '../database/index.ts'
import { part } from '../exact.ts'
import { Refusal } from '../refuse.ts'
import { nameLine } from './nameLine.ts'
import { layAll, isSame, type IdLine } from './parts.ts'
import { refreshProgress, shareOf } from './progress.ts'
import { revalue } from './worth.ts'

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
    // Lines that already name their source are left out, so a second run doesn't split them again.
    const linesOf = (ids: string) =>
      db.all<Line>(
        `select id, goods, combination, unit, scale, base, count, total, returned from trade_line
         where company = :company and goods <> '' and source_line = '' and orders in (${ids}) order by orders, place`,
        { company, source },
      )
    const sold = linesOf(':source')
    const back = linesOf('select id from trade where company = :company and source = :source and state > 0')
    // isFree is settled here because nameLine overwrites total with that of the remainder, which
    // is 0 once nothing remains.
    const named = back.map((line) => ({ ...line, isFree: !line.total }))
    const taken = new Map<string, number>()
    /** Returns were counted against certain lines. What finds no room there takes any line that has some. */
    const rooms = [({ returned, base }: Line) => Math.min(returned, base), ({ base }: Line) => base]
    // Each room is a ceiling for both rounds together, as taken is subtracted from it. If lines A
    // and B say 3 and 2 were returned, a return of 5 is split into 3 for A and 2 for B; the second
    // round finds nothing left.
    for (const room of rooms) {
      const laid = layAll(sold, named, (line) => room(line) - (taken.get(line.id) ?? 0))
      for (const [line, { parts }] of laid) {
        for (const { line: of, base } of parts) {
          taken.set(of.id, (taken.get(of.id) ?? 0) + base)
          // Turns line into its own remainder, so the next part, or the next round, goes on with
          // what is still unnamed.
          nameLine(db, company, line, of.id, base)
        }
      }
    }
  }
}

/**
 * Unit and scale are no part of the key: boxes and pieces of one article on two lines count as two
 * candidates, so neither stands alone.
 */
const KEY = 'company, trade, goods, combination, way'

/** What has moved for documents, in their direction, and the goods that stand on one line of them alone. */
const GONE = `
  create temp table gone as
  select booked.company, booked.source trade, source_kind kind, booked.id orders, move.place, move.id at, goods, combination,
    move.unit, scale, count, base * sign(stk_type) base, base * stk_type > 0 way,
    sign(stk_type) * (value + iif(source_kind = 'purchase' and base > 0, (
      select coalesce(sum(correction.data ->> ('$.dearer[' || more.place || ']')), 0)
      from stock_order correction join stock_move more on more.company = correction.company and more.orders = correction.id
      where correction.company = booked.company and correction.source = booked.source and correction.state = 1
        and correction.data ->> '$.at' = booked.id and more.goods = move.goods and more.combination = move.combination
        and coalesce(correction.data ->> ('$.of[' || more.place || ']'), move.place) = move.place), 0)) value,
    booked.data ->> ('$.typed[' || move.place || ']') is not null typed
  from stock_order booked cross join stock_move move on move.company = booked.company and move.orders = booked.id
  where booked.state = 1 and source_kind in ('sales', 'sales-refund', 'purchase', 'purchase-refund') and base <> 0
  union all
  select cleared.company, trade, kind, '', 0, 0, goods, combination, unit, 0, 0, base * sign, base * sign > 0, value * sign, 0
  from (select *, iif(kind in ('sales', 'purchase-refund'), -1, 1) sign from cleared_move
    join trade on trade.company = cleared_move.company and trade.id = trade) cleared
  where base <> 0;
  create index temp.gone_trade on gone (company, trade);
  create temp table alone as
  select company, orders trade, goods, combination, base > 0 way, min(id) line, min(total) total, min(base) base
  from trade_line where goods <> '' group by 1, 2, 3, 4, 5 having count(*) = 1;
  create index temp.alone_key on alone (${KEY});`

interface Gone extends Omit<IdLine, 'id'> {
  /**
   * The stock order that moved the goods; "" for a movement taken from cleared_move, which has no
   * order, unit or count left.
   */
  orders: string
  place: number
  count: number
  /**
   * For a purchase receipt this includes the full price difference of later corrections, also for
   * goods that had left by then: 8,200,000 booked and -7,400,000 corrected give 800,000.
   */
  value: number
  typed: number
}

/** Goods that had come at another price than that of their line, give or take the rounding of one unit. */
const isOther = ({ value, base, count }: Gone, line: Line): boolean =>
  Math.abs(shareOf(line, 0, base) - value) > 10 + Math.abs(count) / 2000

/**
 * What stock orders have moved of which line was once guessed at each step. It stays with the lines as they were counted;
 * of the same goods bought at two prices those have come in that had cost as much.
 */
export function keepParts(db: Database): void {
  // Where a single line has these goods there is nothing to choose: it gets the movement whole,
  // with its value.
  db.script(`${GONE}
    insert into moved_part (company, line, orders, place, base, value, agreed)
    select gone.company, line, orders, place, gone.base, value, kind = 'purchase' and way and typed
    from gone join alone using (${KEY}) order by at;`)
  // Returns come before orders because the needed amount of an order line, below, subtracts what
  // its returns have in moved_part. With orders first, goods sent back would look as if they had
  // never left.
  const others = db.all<{ company: string; trade: string; kind: string }>(
    `select distinct company, trade, kind from gone left join alone using (${KEY}) where line is null
     order by kind like '%refund' desc`,
  )
  for (const { company, trade, kind } of others) {
    // What was taken back before it had left is never sent, and what one line no longer needed has left for the other.
    const lines = db.all<Line & { moved: number; needed: number }>(
      `select id, goods, combination, unit, scale, base, count, total, returned, moved, base - coalesce((
         select sum(line.base - rest - coalesce((select sum(base) from moved_part part
           where part.company = line.company and part.line = line.id), 0))
         from trade back cross join trade_line line on line.company = back.company and line.orders = back.id
         where back.company = :company and source = :trade and live = 1 and source_line = own.id), 0) needed
       from trade_line own where company = :company and orders = :trade and goods <> '' order by place`,
      { company, trade },
    )
    const gone = db.all<Gone>(
      `select gone.*, 0 total from gone left join alone using (${KEY})
       where gone.company = :company and gone.trade = :trade and line is null order by at`,
      { company, trade },
    )
    const isBought = kind === 'purchase'
    const amounts = gone.map((one) => {
      // Only untyped purchase movements use this preference. The price may differ by 10 plus a
      // two-thousandth of the count, so a count of 5,000 allows 12.5 tenths of a cent.
      const alike = lines.find((line) => isSame(line, one) && !isOther(one, line))
      return { ...one, line: isBought && !one.typed ? alike?.id : undefined, isFree: isBought ? !one.value : undefined }
    })
    const taken = new Map<Line, number>()
    // The ceilings widen from round to round. Of a line of 10 with 4 moved, whose return of 4 has
    // nothing to come and only 1 really moved back, 3 never left: needed is 7, and the rounds
    // allow 4, then 7, then 10.
    const rooms = [
      ({ moved, needed }: (typeof lines)[number]) => Math.min(moved, needed),
      ({ needed }: (typeof lines)[number]) => needed,
      ({ base }: (typeof lines)[number]) => base,
    ]
    for (const room of rooms) {
      for (const [one, { parts, left }] of layAll(lines, amounts, (line) => room(line) - (taken.get(line) ?? 0))) {
        for (const { line, base } of parts) {
          // A share of what is still left, not of the whole: both value and base shrink below, so
          // the last part takes the remainder and the rounding adds up.
          const value = part(one.value, base, one.base)
          const agreed = isBought && base > 0 && one.typed
          db.run(
            `insert into moved_part (company, line, orders, place, base, value, agreed)
             values (:company, :line, :orders, :place, :base, :value, :agreed)`,
            { company, line: line.id, orders: one.orders, place: one.place, base, value, agreed: agreed ? 1 : 0 },
          )
          taken.set(line, (taken.get(line) ?? 0) + base)
          one.value -= value
          one.base -= base
        }
        // The next rounds lay only what found no room, and no longer insist on the line with the
        // matching price.
        Object.assign(one, { base: left, line: undefined })
      }
    }
  }
  // Collected before the script below drops gone, but refreshed only after it, when all parts are
  // in place.
  const changed = db.all<{ company: string; id: string }>(
    `select company, trade id from gone where kind = 'purchase' union select company, source from trade where source <> ''`,
  )
  db.script(`
    -- Nothing else tells what goods have cost whose purchase was cleared.
    update stock_move set paid = gone.value from gone where stock_move.id = at and kind = 'purchase' and gone.base > 0
      and not exists (select 1 from trade_line line where line.company = gone.company and line.orders = trade);
    drop table gone; drop table alone; drop table cleared_move`)
  for (const { company, id } of [...changed, ...others.map(({ company, trade }) => ({ company, id: trade }))])
    refreshProgress(db, company, id)
}

/**
 * Looked up afresh wherever it is used. INPUTS therefore deletes the movements of these orders
 * before the orders themselves; the other way round it would find none and leave the movements
 * behind.
 */
const CORRECTION = `(select id from stock_order where data ->> '$.corrects' is not null)`

/** What went in with each movement, as far as its value tells, without the orders that once corrected prices. */
const INPUTS = `
  create temp table again as
  select distinct move.company, goods, combination from stock_order booked cross join stock_move move
    on move.company = booked.company and move.orders = booked.id
  where booked.state < 0 or booked.id in ${CORRECTION}
  union
  select company, goods, combination from (
    select move.company, goods, combination from stock_order booked
      cross join stock_move move on move.company = booked.company and move.orders = booked.id
      cross join moved_part part on part.company = move.company and part.orders = move.orders and part.place = move.place
    where booked.source_kind = 'purchase' and move.base > 0 and reversal = 0
    group by move.id having abs(sum(part.value) - move.value) > 10);
  update stock_move set voided = 1 where orders in (select id from stock_order where state < 0);
  delete from stock_move where orders in ${CORRECTION};
  delete from stock_order where data ->> '$.corrects' is not null;
  update stock_move set listed = value where base > 0 and cost is null and voided = 0
    and orders not in (select id from stock_order where source_kind in ('purchase', 'transfer'));
  update stock_move set paid = listed, listed = null where listed is not null and not usual and not exists (
    select 1 from moved_part part where part.company = stock_move.company and part.orders = stock_move.orders);
  -- How many of the earlier units the later ones hold isn't known: what one has cost says nothing from here on.
  update stock_move set factor = 0 where id in (
    select max(id) from stock_move where closed and not voided group by company, goods, combination);
  alter table stock_move drop column usual;`

/**
 * Prices that were put right and orders that were taken back changed only what came later. Those goods are worth now what
 * they would be without the mistake. Where that can't be told any more they keep their values.
 */
export function replayMistakes(db: Database): void {
  // Lists the goods to work out anew before it voids or deletes the movements by which they are
  // recognized.
  db.script(INPUTS)
  const now = Date.now()
  for (const { company, goods, combination } of db.all<Record<'company' | 'goods' | 'combination', string>>(
    'select * from again',
  )) {
    const key = { company, goods, combination }
    // Read before revalue runs, since the stored value and last cost are needed further down to
    // restore what can't be worked out.
    const stocks = db.all<{ warehouse: string; value: number; last_cost: number }>(
      `select warehouse, value, last_cost from stock
       where company = :company and goods = :goods and combination = :combination`,
      key,
    )
    // One savepoint for each article and combination, so that a refusal undoes this one alone and
    // keeps those already done.
    db.script('savepoint goods')
    let isDone = true
    try {
      // The callback only marks the result as incomplete; unlike a refusal, it rolls nothing back
      // here.
      revalue({ db, company, now }, key, () => (isDone = false))
    } catch (error) {
      // Anything but a refusal is a real failure and stops the whole conversion.
      if (!(error instanceof Refusal)) throw error
      isDone = false
      db.script('rollback to goods')
    }
    // Needed after a rollback too: "rollback to" undoes the changes but leaves the savepoint open.
    db.script('release goods')
    const own = `company = :company and goods = :goods and combination = :combination and warehouse = :warehouse and voided = 0`
    for (const { warehouse, value, last_cost } of stocks) {
      // An empty stock has no value from which to tell a cost. If the replay left 0 behind a
      // movement with factor 0, the earlier last cost is put back.
      db.run(
        `update stock set last_cost = :last_cost where company = :company and warehouse = :warehouse and goods = :goods
           and combination = :combination and quantity = 0 and last_cost = 0
           and exists (select 1 from stock_move where factor = 0 and ${own})`,
        { ...key, warehouse, last_cost },
      )
      if (isDone) continue
      // The stock keeps its value, so its latest valid movement absorbs the difference. With
      // movements of 8,200,000 and -4,100,000 left after a correction was deleted, and a stock
      // value of 400,000, the last one is changed by -3,700,000 and the sum agrees again.
      db.run(
        `update stock_move set value = value + :value - (select sum(value) from stock_move where ${own})
         where id = (select max(id) from stock_move where ${own})`,
        { ...key, warehouse, value },
      )
    }
  }
  db.script('drop table again')
}
