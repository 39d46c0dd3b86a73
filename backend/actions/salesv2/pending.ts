import { z } from 'zod'
import { action } from '../../action.ts'
import { newId } from '../../database/index.ts'
import { id, list, longRecord, object, oneOf, shownGoods, text, time } from '../../input.ts'
import { inTodaysNames } from '../../ledgers/lines.ts'
import { tradeKinds, trades, type PermissionCode } from '../../shared.ts'

const ENTER = tradeKinds.map((kind) => `${trades[kind].right}-create` as PermissionCode)
const LIFETIME = 7 * 86_400_000
const MOST_SHOWN = 10
const kind = oneOf(tradeKinds)

/** Held documents belong to whoever put them aside; administrators reach all. */
const OWN = 'company = :company and (:isAdmin or maker = :account)'

/** Two phones may have taken it up: what one has held anew since stays beside what the other does with it. */
const AS_SEEN = '(:heldAt = 0 or create_time = :heldAt)'

const held = longRecord.pipe(z.looseObject({ orders_goods: list(z.looseObject(shownGoods).partial()).optional() }))

export const listOrders = action({
  access: ENTER,
  // Both names are in use.
  input: object({ orderType: kind.optional(), ordersType: kind.optional() }),
  run({ db, company, account, member: { isAdmin }, now }, { orderType, ordersType = orderType ?? 'sales' }) {
    const rows = db.all<{ id: string; create_time: number; data: string }>(
      `select id, create_time, data from pending
       where ${OWN} and kind = :kind and create_time > :oldest order by create_time desc, id limit :most`,
      { company, account, isAdmin, kind: ordersType, oldest: now - LIFETIME, most: MOST_SHOWN },
    )
    return rows.map(({ id, create_time, data: stored }) => {
      const { data, ...held } = JSON.parse(stored)
      // A change of a document goes by the names that stand there.
      const lines = !data._id && data.orders_goods && { orders_goods: inTodaysNames(db, company, data.orders_goods) }
      return { ...held, data: { ...data, ...lines }, _id: id, ordersType, create_date: create_time }
    })
  },
})

export const saveOrders = action({
  access: ENTER,
  writes: true,
  input: object({
    ordersId: id,
    heldAt: time.optional(),
    data: object({ ordersType: kind, data: held, remark: text(200) }),
  }),
  run({ db, company, account, member: { isAdmin }, now }, { ordersId, heldAt, data: { ordersType, ...held } }) {
    db.run('delete from pending where company = :company and create_time <= :oldest', {
      company,
      oldest: now - LIFETIME,
    })
    const row = { company, account, kind: ordersType, now, data: JSON.stringify(held) }
    const replaced = db.run(
      `update pending set kind = :kind, create_time = max(:now, create_time + 1), data = :data
       where ${OWN} and id = :ordersId and ${AS_SEEN}`,
      { ...row, isAdmin, ordersId, heldAt: heldAt ?? 0 },
    )
    if (replaced) return ordersId
    // The phone names what it holds, so that one whose answer was lost is not held twice.
    const isTaken = db.one('select 1 from pending where company = :company and id = :ordersId', { company, ordersId })
    const added = ordersId && !isTaken ? ordersId : newId()
    db.run(
      `insert into pending (company, id, kind, maker, create_time, data)
       values (:company, :added, :kind, :account, :now, :data)`,
      { ...row, added },
    )
    return added
  },
})

/** Also called after the document was saved for good, so one that has gone already is no fault. */
export const deleteOrders = action({
  access: ENTER,
  writes: true,
  input: object({ ordersId: id, heldAt: time.optional() }),
  run({ db, company, account, member: { isAdmin } }, { ordersId, heldAt = 0 }) {
    const values = { company, account, isAdmin, ordersId, heldAt }
    db.run(`delete from pending where ${OWN} and id = :ordersId and ${AS_SEEN}`, values)
  },
})
