import { part, toCount } from '../../exact.ts'
import { book, findStock, type Mover, type StockLine } from '../../ledgers/stock.ts'
import { groupBy, trades } from '../../shared.ts'
import type { StoredLine } from './lines.ts'
import type { TradeRow } from './trade.ts'

interface Receipt {
  orders: string
  warehouse: string
  goods: string
  combination: string
  base: number
}

const keyOf = ({ goods, combination }: { goods: string; combination: string }) => `${goods}\n${combination}`

/** “豆油”4瓶 */
function amountText({ db, company }: Mover, id: string, base: number): string {
  const goods = db.one<{ name: string; unit: string }>(
    `select name, data ->> '$.unit' unit from goods where company = :company and id = :id`,
    { company, id },
  )!
  return `“${goods.name}”${toCount(base)}${goods.unit}`
}

/** What has come in of some lines, and what it is worth by their totals. */
function arrived(lines: readonly StoredLine[]): { base: number; worth: number } {
  const moved = lines.filter((line) => line.moved > 0)
  return {
    base: moved.reduce((all, line) => all + line.moved, 0),
    worth: moved.reduce((all, line) => all + part(line.total, line.moved, line.base), 0),
  }
}

/**
 * A price that was corrected after goods had come in also counts for those of them that still lie there. Those that have
 * left keep the cost that they left with, which is said. Each receipt gets a correction of its own that goes with it.
 */
export function correctReceipts(
  mover: Mover,
  { id, no }: Pick<TradeRow, 'id' | 'no'>,
  before: readonly StoredLine[],
  after: readonly StoredLine[],
): void {
  const { db, company } = mover
  const receipts = db.all<Receipt>(
    `select booked.id orders, move.warehouse, goods, combination, sum(base) base
     from stock_order booked join stock_move move on move.company = booked.company and move.orders = booked.id
     where booked.company = :company and booked.source = :id and booked.state = 1 and base > 0 and closed = 0
     group by booked.id, goods, combination order by max(move.id) desc`,
    { company, id },
  )
  const corrections = new Map<string, StockLine[]>()
  const gone: string[] = []
  const lines = groupBy(
    after.filter(({ goods, base }) => goods && base > 0),
    keyOf,
  )
  for (const [key, own] of lines) {
    const now = arrived(own)
    const then = arrived(before.filter((line) => line.base > 0 && keyOf(line) === key))
    const dearer = now.worth - then.worth
    if (!dearer || !now.base) continue
    const [line] = own as [StoredLine]
    /** The latest to come in are the last to leave. */
    const lying = new Map<string, number>()
    let left = 0
    for (const { orders, warehouse, base } of receipts.filter((receipt) => keyOf(receipt) === key)) {
      const stock = findStock(db, company, warehouse, line)
      const here = Math.min(base, lying.get(warehouse) ?? stock.quantity)
      lying.set(warehouse, (lying.get(warehouse) ?? stock.quantity) - here)
      left += base - here
      const share = Math.max(part(dearer, here, now.base), -stock.value)
      if (share) {
        const correction = { ...line, count: 0, base: 0, scale: 1000, dearer: share, show: { remark: '进价更正' } }
        corrections.set(`${orders}\n${warehouse}`, [...(corrections.get(`${orders}\n${warehouse}`) ?? []), correction])
      }
    }
    if (left) gone.push(amountText(mover, line.goods, left))
  }
  for (const [key, corrected] of corrections) {
    const [corrects, warehouse] = key.split('\n') as [string, string]
    book(mover, {
      type: trades.purchase.stockType,
      warehouse,
      lines: corrected,
      source: { kind: 'purchase', id, no },
      data: { corrects, remark: '进价更正' },
      granted: true,
    })
  }
  if (gone.length) mover.tell?.(`${gone.join('、')}已出库，其成本不变`)
}
