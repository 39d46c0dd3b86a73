import type { z } from 'zod'
import { newId, type Database } from '../../database/index.ts'
import { amount, id, list, object, picture, text } from '../../input.ts'
import type { Mover } from '../../ledgers/stock.ts'
import { refuse } from '../../refuse.ts'
import { formatDate, type CourierTrace, type Delivery } from '../../shared.ts'
import { findTrade } from './trade.ts'

interface DeliveryRow {
  id: string
  orders: string
  data: string
}

/** The parcels of a sales order, the oldest first. */
export const deliveriesOf = (db: Database, company: string, orders: string): Delivery[] =>
  db
    .all<DeliveryRow>(
      'select id, orders, data from delivery where company = :company and orders = :orders order by create_time, id',
      { company, orders },
    )
    .map((row) => ({ ...JSON.parse(row.data), _id: row.id, rel_type: 'sales', rel_id: row.orders }))

export const deliveryForm = object({
  data: object({
    id,
    rel_id: id,
    express_no: text(64),
    express_fee: amount.default(0),
    express_name: text(50),
    express_code: text(20),
    imgs: list(picture, 4).default([]),
    remark: text(200),
  }),
})

export function saveDelivery(
  { db, company, member, now }: Mover,
  { id: known, rel_id, ...form }: z.infer<typeof deliveryForm>['data'],
): void {
  if (!form.express_no) refuse('请录入物流/快递单号')
  if (form.express_fee < 0) refuse('快递费用不能小于零')
  const parcel = db.one<{ orders: string }>('select orders from delivery where company = :company and id = :known', {
    company,
    known,
  })
  if (known && !parcel) refuse('该快递单已删除')
  const orders = findTrade(db, company, 'sales', parcel?.orders ?? rel_id)
  if (orders.state < 0) refuse(`销售单${orders.no}已作废，不能录入快递单`)
  if (known) {
    db.run(`update delivery set data = json_patch(data, :data) where company = :company and id = :known`, {
      company,
      known,
      data: JSON.stringify(form),
    })
    return
  }
  db.run('insert into delivery (company, id, orders, create_time, data) values (:company, :id, :orders, :now, :data)', {
    company,
    id: newId(),
    orders: orders.id,
    now,
    data: JSON.stringify({ ...form, create_uname: member.name }),
  })
}

export function deleteDelivery({ db, company }: Mover, known: string): void {
  if (!db.run('delete from delivery where company = :company and id = :known', { company, known })) {
    refuse('该快递单已删除')
  }
}

/** What is known here of a parcel's way. Where it is now only its courier can tell. */
export function traceOf(db: Database, known: string): CourierTrace {
  const row =
    db.one<{ data: string; made: number; shipped: number | null; signed: number | null }>(
      `select delivery.data, delivery.create_time made, shipped, signed
       from delivery join trade on trade.company = delivery.company and trade.id = delivery.orders
       where delivery.id = :known`,
      { known },
    ) ?? refuse('该快递单已删除')
  const { express_no, express_code, express_name }: Delivery = JSON.parse(row.data)
  const steps: [Action: number, AcceptStation: string, time: number | null][] = [
    [1, '商家已登记快递单号', row.made],
    [2, '商家已发货', row.shipped],
    [7, '客户已签收订单', row.signed],
  ]
  return {
    express_no,
    shipper_code: express_code ?? '',
    shipper_name: express_name,
    location: '',
    state: 0,
    traces: steps
      .flatMap(([Action, AcceptStation, time]) => (time ? [{ Action, AcceptStation, time }] : []))
      .sort((one, other) => other.time - one.time)
      .map(({ time, ...step }) => ({ ...step, AcceptTime: formatDate(time) })),
  }
}
