import type { Database } from '../../database/index.ts'
import { part, toCents, toCount, toTenths } from '../../exact.ts'
import { countLines } from '../../ledgers/lines.ts'
import { forgetCleared, isSettled } from '../../ledgers/money.ts'
import { nameLine } from '../../ledgers/nameLine.ts'
import { refreshProgress } from '../../ledgers/progress.ts'
import { book, giftsWith, unbook, type Mover, type StockLine } from '../../ledgers/stock.ts'
import { refuse } from '../../refuse.ts'
import { feeTotal, ordersTotals, trades, wholeYuan, type OrdersLine } from '../../shared.ts'
import type { Supplement } from './fields.ts'
import { storedLines, takenBack } from './lines.ts'
import { forgetPrices } from './prices.ts'
import { checkSource, findOf, findTrade, type TradeRow } from './trade.ts'

const dataOf = ({ data }: TradeRow): Record<string, any> => JSON.parse(data)

/** Notes what has happened to a document, if it is still as it was read. A second tap finds nothing to do. */
function change(
  { db, company, now }: Pick<Mover, 'db' | 'company' | 'now'>,
  row: TradeRow,
  set: string,
  data: object = {},
  columns = {},
): void {
  const changed = db.run(
    `update trade set ${set}, data = json_patch(data, :data), update_time = max(:now, update_time + 1)
     where company = :company and id = :id and update_time = :before and state = :state`,
    {
      company,
      id: row.id,
      now,
      before: row.update_time,
      state: row.state,
      data: JSON.stringify(data),
      ...columns,
    },
  )
  if (!changed) refuse(`${trades[row.kind].name}${row.no}的状态已变更，请刷新后重试`)
  db.run(
    `update trade_line set live = (select state > 0 from trade where company = :company and id = :id)
     where company = :company and orders = :id`,
    { company, id: row.id },
  )
}

interface LineRow {
  id: string
  scale: number
  rest: number
  base: number
  count: number
  total: number
  data: string
}
const linesOf = (db: Database, company: string, id: string): LineRow[] =>
  db.all(
    'select id, scale, rest, base, count, total, data from trade_line where company = :company and orders = :id order by place',
    {
      company,
      id,
    },
  )

/** From now on the document is owed, and a return stands on its order. Moves no stock. */
export function approve(mover: Mover, row: TradeRow): void {
  const { db, company, member } = mover
  if (row.source) {
    checkSource(db, company, row.kind, row.source, row.party)
    // Until now another return could take back the same ones.
    for (const [line, parts] of takenBack(db, company, row, storedLines(db, company, row.id))) {
      if (parts[0]?.line.id === line.of) continue
      for (const { line: sold, base } of parts) nameLine(db, company, line, sold.id, base)
    }
  }
  change(mover, row, 'approved = :now', { approved_uname: member.name })
  refreshProgress(db, company, row.id)
}

/** Moves all that a document still has to move through one warehouse. */
export function moveRest(mover: Mover, row: TradeRow, warehouse: string): void {
  const { db, company } = mover
  const { kind, id, no } = row
  const { stockType, goods } = trades[kind]
  const stored = linesOf(db, company, id)
  const counted = countLines(
    db,
    company,
    stored.map(({ data, count, scale }) => ({
      ...(JSON.parse(data) as OrdersLine),
      goods_cnt: toCount(count),
      unit_scale: toCount(scale),
    })),
    storedLines(db, company, id),
  )
  const lines = counted.flatMap((line, place): StockLine[] => {
    const { id: own, rest, base, data } = stored[place]!
    if (!rest) return []
    if (line.trace) refuse(`“${line.name}”按序列号或批次管理，请在${goods}单中办理`)
    const { goods_img, goods_no, goods_spec, remark }: OrdersLine = JSON.parse(data)
    return [
      {
        ...line,
        line: own,
        base: rest,
        count: part(line.count, rest, base),
        show: { goods_img, goods_no, goods_spec, remark },
      },
    ]
  })
  if (!lines.length) refuse(`单据${no}没有需要${goods}的商品`)
  const { party } = dataOf(row)
  book(mover, {
    type: stockType,
    warehouse,
    lines,
    source: { kind, id, no },
    data: { biz_id: row.party, biz_name: party?.name ?? '' },
    find: party?.name,
  })
}

export const ship = (mover: Mover, row: TradeRow): void => change(mover, row, 'shipped = :now')
export const complete = (mover: Mover, row: TradeRow): void => change(mover, row, 'done = :now')

/** The customer has taken the goods over. He may do so without being anybody here. */
export const sign = (signer: Pick<Mover, 'db' | 'company' | 'now'>, row: TradeRow, signature_url: string): void =>
  change(signer, row, 'signed = :now', { signature_url, signature_time: signer.now })

/**
 * The stock orders that have moved the goods of a document, or one of them, the latest first. What was given away
 * with them goes with them; gifts that came alone go with all.
 */
function receiptsOf(db: Database, company: string, id: string, one = ''): string[] {
  const own = db
    .all<{ id: string }>(
      `select id from stock_order where company = :company and source = :id and state = 1
         and (:one = '' or id = :one) order by create_time desc, id desc`,
      { company, id, one },
    )
    .map((order) => order.id)
  return one || !own.length ? own : [...giftsWith(db, company, id), ...own]
}

const UNSIGNED = { signature_url: null, signature_time: null }

/** Without its goods a document is neither completed nor on its way; what a customer has signed for stays signed. */
export function reopen(mover: Mover, row: TradeRow): void {
  const steps = [row.done && 'done = null', row.shipped && !row.signed && 'shipped = null'].filter(Boolean)
  if (steps.length) change(mover, row, steps.join(', '))
}

/** Takes one step back: stock movements, shipping with the customer's signature, or completion; or all of them. */
export function undo(
  mover: Mover,
  row: TradeRow,
  type: 'stock' | 'deliver' | 'complete' | 'all',
  stockOrder = '',
): void {
  if (type === 'deliver') return change(mover, row, 'shipped = null, signed = null', UNSIGNED)
  if (type === 'complete') return change(mover, row, 'done = null')
  if (type === 'all') change(mover, row, 'done = null, shipped = null, signed = null', UNSIGNED)
  else reopen(mover, row)
  const booked = receiptsOf(mover.db, mover.company, row.id, stockOrder)
  if (!booked.length && type === 'stock') refuse('没有可撤销的出入库记录')
  for (const id of booked) unbook(mover, id)
}

/** Voids a document and takes its stock movements back. A voided one that is deleted again is gone for good. */
export function remove(mover: Mover, row: TradeRow): void {
  const { db, company } = mover
  const { id, no } = row
  if (row.state < 0) {
    for (const [table, column] of Object.entries({
      trade: 'id',
      trade_line: 'orders',
      trade_code: 'orders',
      delivery: 'orders',
    })) {
      db.run(`delete from ${table} where company = :company and ${column} = :id`, { company, id })
    }
    return
  }
  if (isSettled(db, company, id)) refuse(`单据${no}已有结算记录，请先作废结算单据`)
  const back = db.one<{ no: string }>('select no from trade where company = :company and source = :id and state > 0', {
    company,
    id,
  })
  if (back) refuse(`单据${no}已有退货单${back.no}，请先删除退货单`)
  for (const order of receiptsOf(db, company, id)) unbook(mover, order)
  db.run(
    `delete from moved_part where company = :company
       and line in (select id from trade_line where company = :company and orders = :id)`,
    { company, id },
  )
  forgetCleared(db, company, id)
  // Without its movements it stands in another state.
  change(mover, findTrade(db, company, row.kind, id), 'voided = :now')
  refreshProgress(db, company, id)
  if (row.source) refreshProgress(db, company, row.source)
  if (row.kind === 'sales') forgetPrices(mover, row.party, storedLines(db, company, id))
}

/** Adds what was learnt after the goods had left: another address, a remark, fees and inner costs. */
export function supplement(mover: Mover, row: TradeRow, changes: readonly Supplement[]): void {
  const data = dataOf(row)
  let total = row.total
  for (const entry of changes) {
    if (entry.type === 'bizInfo') {
      const { type: _, ...party } = entry
      data.party = { ...data.party, ...party }
    } else if (entry.type === 'remark') data.remark = entry.remark
    else if (entry.type === 'cost') {
      Object.assign(data, { orders_inner_costs: entry.items, orders_inner_cost: feeTotal(entry.items) })
    } else {
      Object.assign(data, { orders_extend_fees: entry.items, orders_extend_fee: feeTotal(entry.items) })
      const lines = linesOf(mover.db, mover.company, row.id).map((line) => ({
        goods_cnt: 1,
        total_money: toCents(line.total),
      }))
      const sum = ordersTotals({
        lines,
        fee: data.orders_extend_fee,
        discount: data.orders_discount_money,
      }).orders_total_money
      total = toTenths(data.orders_auto_amtzero ? wholeYuan(sum) : sum)
    }
  }
  const paid = row.settled + row.discount + row.chargeoff
  if (paid && (paid * total < 0 || Math.abs(total) < Math.abs(paid)))
    refuse('单据金额不能低于已结算的金额，请先作废结算单')
  data.orders_total_money = toCents(total)
  const find = findOf(row.no, data.party?.name, data.remark)
  // A signature stands for the sum that was signed.
  const isOther = row.signed && total !== row.total
  if (isOther) mover.tell?.('订单金额已变更，原签名已失效，请让客户重新签收')
  change(
    mover,
    row,
    `total = :total, find = :find ${isOther ? ', signed = null' : ''}`,
    { ...data, ...(isOther && UNSIGNED) },
    { total, find },
  )
}
