import type { z } from 'zod'
import { mayDo } from '../../accounts/members.ts'
import type { Viewer } from '../../accounts/viewer.ts'
import { newId } from '../../database/index.ts'
import { part, toCents, toCount, toThousandths } from '../../exact.ts'
import { date, id, list, givenId, object, optionalCount, text } from '../../input.ts'
import type { CountedLine } from '../../ledgers/lines.ts'
import { nextNumber } from '../../ledgers/numbers.ts'
import { book, checkWarehouse, findStock, type Mover } from '../../ledgers/stock.ts'
import type { Page } from '../../page.ts'
import { refuse } from '../../refuse.ts'
import { groupBy, sharedBook } from '../../shared.ts'
import {
  countPicked,
  deleteBelow,
  listWarehouseOrders,
  priced,
  warehouseLine,
  warehouseNames,
  type warehouseQuery,
} from './warehouseOrders.ts'
import { digestOf, savedBefore } from './savedBefore.ts'

/** `book` is what the form has taken the books to say, to be compared and never to be calculated with. */
const countedLines = list(object({ ...warehouseLine, book: optionalCount }), 1000)
export const takingForm = object({
  data: object({ new_id: givenId, orders_date: date, warehouse_id: id, remark: text(200), orders_goods: countedLines }),
})
type Lines = z.infer<typeof countedLines>
interface Taking {
  digest?: string
  overage_money: number
  shortage_money: number
  orders_goods: Lines
}

/** Differences are booked in pieces: a shortage of one piece is no fraction of a box. */
function inPieces({ db, company }: Mover, line: CountedLine, base: number): CountedLine {
  const { unit } = db.one<{ unit: string }>(
    `select data ->> '$.unit' unit from goods where company = :company and id = :goods`,
    { company, goods: line.goods },
  )!
  return { ...line, unit, scale: 1000, count: base, base }
}

/** Sets the stock of the counted goods to what was counted, whatever the phone took the book stock to be. */
export function saveTaking(mover: Mover, { data }: z.infer<typeof takingForm>): string {
  const saved = savedBefore(mover, 'stocktaking', data)
  if (saved) return saved
  const { db, company, account, member, now } = mover
  const { orders_date, warehouse_id: warehouse, remark } = data
  checkWarehouse(mover, warehouse, { counting: true })
  const orders_goods = priced(mover, data.orders_goods)
  const lines = countPicked(db, company, orders_goods)
  const books = new Map<CountedLine, number>()
  const sent = new Map(lines.map((line, place) => [line, orders_goods[place]!.book]))
  const changed: string[] = []
  const found = [...groupBy(lines, ({ goods, combination }) => `${goods}\n${combination}`).values()].map((own) => {
    const [line] = own as [CountedLine]
    const { quantity } = findStock(db, company, warehouse, line)
    const counted = own.map((one) => sent.get(one))
    const isKnown = counted.every((book) => book !== undefined)
    if (isKnown && counted.reduce<number>((all, book) => all + toThousandths(book), 0) !== quantity) {
      changed.push(`“${line.name}${line.combination && `(${line.combination})`}”`)
    }
    const shares = sharedBook(
      quantity,
      own.map(({ scale }) => scale),
    )
    for (const [place, one] of own.entries()) books.set(one, shares[place]!)
    return { line, difference: own.reduce((all, { base }) => all + base, 0) - quantity }
  })
  // What was sold since the form has read it would be back.
  if (changed.length) refuse(`${changed.join('、')}的库存刚刚有变动，请核对新的差异后再保存`, 'stock-changed')
  const shown = lines.map((line, place) => {
    if (line.base < 0) refuse(`“${line.name}”的实际数量不能小于0`)
    const book = books.get(line)!
    return {
      ...orders_goods[place]!,
      stock_cnt: toCount(part(book, 1000, line.scale)),
      scale: toCount(line.scale),
      book: toCount(book),
    }
  })
  const id = data.new_id || newId()
  const no = nextNumber(db, company, 'PDD', now)
  /** Books all differences of one direction, and answers what these goods are worth, in cents. */
  function settle(type: number): number {
    const sign = Math.sign(type)
    const differing = found.filter(({ difference }) => Math.sign(difference) === sign)
    if (!differing.length) return 0
    const booked = book(mover, {
      type,
      warehouse,
      lines: differing.map(({ line, difference }) => inPieces(mover, line, Math.abs(difference))),
      source: { kind: 'invetak', id, no },
      unpicked: true,
      counting: true,
    })
    const { total } = db.one<{ total: number }>(
      'select total from stock_order where company = :company and id = :booked',
      { company, booked },
    )!
    return toCents(total)
  }
  const [overage_money, shortage_money] = [settle(1), settle(-5)]
  db.run(
    `insert into stocktaking (company, id, no, warehouse, maker, create_time, orders_date, data)
     values (:company, :id, :no, :warehouse, :account, :now, :orders_date, :data)`,
    {
      company,
      id,
      no,
      warehouse,
      account,
      now,
      orders_date,
      data: JSON.stringify({
        create_uname: member.name,
        remark,
        digest: digestOf(data),
        overage_money,
        shortage_money,
        orders_goods: shown,
      }),
    },
  )
  return id
}

/** The stock that a finished stock-taking has corrected would stay, and nothing would say why. */
export function deleteTaking(mover: Mover, id: string): void {
  if (!deleteBelow(mover, 'stocktaking', id, 9)) refuse('该盘点单已调整库存，不能作废')
}

/** A taking as the member may see it: what is missing tells what such goods cost, and its lines what they are bought for. */
function readTaking({ member }: Viewer, data: string) {
  const { digest: _, overage_money, shortage_money, orders_goods, ...taking }: Taking = JSON.parse(data)
  const seesCost = mayDo(member, 'cost-price')
  const seesPrices = seesCost && mayDo(member, 'bid-price')
  return {
    ...taking,
    ...(seesCost && { overage_money, shortage_money }),
    orders_goods: seesPrices ? orders_goods : orders_goods.map(({ goods_price: __, ...line }) => line),
  }
}

export function listTakings(viewer: Viewer, query: z.infer<typeof warehouseQuery>): Page {
  const { db, company } = viewer
  return listWarehouseOrders(viewer, 'stocktaking', query, (rows) => {
    const names = warehouseNames(db, company)
    return rows.map(({ id, no, warehouse, create_time, orders_date, state, data }) => ({
      ...readTaking(viewer, data),
      _id: id,
      orders_no: no,
      orders_date,
      create_time,
      state,
      warehouse_id: warehouse,
      warehouse_name: names.get(warehouse),
    }))
  })
}
