import type { z } from 'zod'
import { mayDo, mayUseWarehouse, seenWarehouses } from '../../accounts/members.ts'
import type { Viewer } from '../../accounts/viewer.ts'
import { newId, type Database } from '../../database/index.ts'
import { times, toCents, toCount, toTenths } from '../../exact.ts'
import { date, id, givenId, object, text } from '../../input.ts'
import { countLines, type CountedLine } from '../../ledgers/lines.ts'
import { nextNumber } from '../../ledgers/numbers.ts'
import { batchesOf } from '../../ledgers/picks.ts'
import { book, type Mover, type StockLine } from '../../ledgers/stock.ts'
import type { Page } from '../../page.ts'
import { refuse } from '../../refuse.ts'
import { checkSeen } from '../seen.ts'
import { groupBy, type OrdersLine } from '../../shared.ts'
import {
  countPicked,
  deleteBelow,
  isSide,
  listWarehouseOrders,
  priced,
  warehouseLines,
  warehouseNames,
  type warehouseQuery,
  type WarehouseRow,
} from './warehouseOrders.ts'
import { digestOf, savedBefore } from './savedBefore.ts'

export const transferForm = object({
  data: object({
    new_id: givenId,
    orders_date: date,
    out_warehouse_id: id,
    into_warehouse_id: id,
    remark: text(1000),
    orders_goods: warehouseLines,
  }),
})

/** Makes a transfer. The goods stay where they are until it is carried out. */
export function saveTransfer(mover: Mover, { data }: z.infer<typeof transferForm>): string {
  const saved = savedBefore(mover, 'transfer', data)
  if (saved) return saved
  const { db, company, account, member, now } = mover
  const { orders_date, out_warehouse_id: warehouse, into_warehouse_id: target, remark } = data
  if (warehouse === target) refuse('不允许同仓库调拨')
  if (![warehouse, target].every((id) => mayUseWarehouse(member, id))) refuse('您没有该仓库的权限', 'no-permission')
  const open = db.all(
    'select id from warehouse where company = :company and deleted = 0 and id in (:warehouse, :target)',
    { company, warehouse, target },
  )
  if (open.length < 2) refuse('该仓库已删除，请重新选择')
  const orders_goods = priced(mover, data.orders_goods)
  const lines = countPicked(db, company, orders_goods)
  const worth = lines.map(({ count }, place) => times(toTenths(orders_goods[place]!.goods_price), count))
  const id = data.new_id || newId()
  db.run(
    `insert into transfer (company, id, no, warehouse, target, maker, create_time, orders_date, data)
     values (:company, :id, :no, :warehouse, :target, :account, :now, :orders_date, :data)`,
    {
      company,
      id,
      no: nextNumber(db, company, 'DBD', now),
      warehouse,
      target,
      account,
      now,
      orders_date,
      data: JSON.stringify({
        create_uname: member.name,
        remark,
        digest: digestOf(data),
        orders_total_money: toCents(worth.reduce((all, one) => all + one, 0)),
      }),
    },
  )
  for (const [place, { goods, name, combination, unit, count, scale, base }] of lines.entries()) {
    if (base <= 0) refuse(`“${name}”的调拨量必须大于0`)
    db.run(
      `insert into transfer_line (company, orders, place, goods, combination, unit, count, scale, base, data)
       values (:company, :id, :place, :goods, :combination, :unit, :count, :scale, :base, :data)`,
      {
        company,
        id,
        place,
        goods,
        combination,
        unit,
        count,
        scale,
        base,
        data: JSON.stringify({ ...orders_goods[place], total_money: toCents(worth[place]!) }),
      },
    )
  }
  return id
}

/** Whoever has the warehouse that receives says that all has arrived. */
export function complete(mover: Mover, id: string): void {
  const { db, company, member } = mover
  const { target = '', name } = db.one<{ target: string; name: string }>(
    `select target, name from transfer join warehouse on warehouse.company = transfer.company and warehouse.id = target
     where transfer.company = :company and transfer.id = :id`,
    { company, id },
  ) ?? { name: '' }
  if (target && !mayUseWarehouse(member, target)) refuse(`您没有仓库“${name}”的权限`, 'no-permission')
  advance(mover, id, 2, 9)
}

/** Takes a transfer one step on. A second tap finds it in another state. */
export function advance({ db, company, member }: Mover, id: string, from: number, to: number): void {
  const seen = seenWarehouses(member)
  const found = db.run(
    `update transfer set state = :to
     where company = :company and id = :id and state = :from and ${isSide('transfer', seen)}`,
    { company, id, from, to, seen },
  )
  if (!found) refuse('该调拨单的状态已变更，请刷新后重试')
}

type LineRow = CountedLine & { orders: string; data: string }
const linesOf = (db: Database, company: string, ids: readonly string[]): (LineRow & { line: OrdersLine })[] =>
  db
    .all<LineRow>(
      `select orders, goods, combination, unit, count, scale, base, data from transfer_line
       where company = :company and orders in (select value from json_each(:ids)) order by orders, place`,
      { company, ids: JSON.stringify(ids) },
    )
    .map((row) => ({ ...row, line: JSON.parse(row.data) }))

/** Carries a transfer out: what leaves one warehouse arrives in the other, with its batches and at its cost. */
export function carryOut(mover: Mover, id: string): void {
  const { db, company } = mover
  advance(mover, id, 1, 2)
  const { no, warehouse, target } = db.one<Required<WarehouseRow>>(
    'select no, warehouse, target from transfer where company = :company and id = :id',
    { company, id },
  )!
  const stored = linesOf(db, company, [id])
  const sent = stored.map(({ line, count }) => ({ ...line, goods_cnt: toCount(count) }))
  const lines = countLines(db, company, sent, stored).map((line, place): StockLine => {
    const { goods_img, goods_no, goods_spec, remark } = sent[place]!
    return { ...line, show: { goods_img, goods_no, goods_spec, remark } }
  })
  const source = { kind: 'transfer', id, no }
  const left = book(mover, { type: -4, warehouse, lines, source, unpicked: true })
  const moves = db.all<{ value: number }>(
    'select value from stock_move where company = :company and orders = :left order by place',
    { company, left },
  )
  const arriving = lines.map((line, place) => ({
    ...line,
    worth: -moves[place]!.value,
    batches: batchesOf(db, company, left, place),
  }))
  book(mover, { type: 4, warehouse: target, lines: arriving, source, granted: true })
}

export function deleteTransfer(mover: Mover, id: string, seen?: number): void {
  const { db, company } = mover
  const known = db.one<{ no: string; state: number }>(
    'select no, state from transfer where company = :company and id = :id',
    { company, id },
  )
  if (known) checkSeen(known.no, known.state, seen)
  if (!deleteBelow(mover, 'transfer', id, 2)) refuse('该调拨单已调拨或已删除，不能作废')
  db.run('delete from transfer_line where company = :company and orders = :id', { company, id })
}

export function listTransfers(viewer: Viewer, query: z.infer<typeof warehouseQuery>): Page {
  const { db, company, member } = viewer
  const seesPrices = mayDo(member, 'bid-price')
  return listWarehouseOrders(viewer, 'transfer', query, (rows) => {
    const names = warehouseNames(db, company)
    const lines = groupBy(
      linesOf(
        db,
        company,
        rows.map((row) => row.id),
      ),
      ({ orders }) => orders,
    )
    return rows.map(({ id, no, warehouse, target = '', create_time, orders_date, state, data }) => ({
      ...JSON.parse(data),
      digest: undefined,
      ...(!seesPrices && { orders_total_money: undefined }),
      _id: id,
      orders_no: no,
      orders_date,
      create_time,
      state,
      out_warehouse_id: warehouse,
      out_warehouse_name: names.get(warehouse),
      into_warehouse_id: target,
      into_warehouse_name: names.get(target),
      orders_goods: (lines.get(id) ?? []).map(({ line }) =>
        seesPrices ? line : { ...line, goods_price: undefined, total_money: undefined },
      ),
    }))
  })
}
