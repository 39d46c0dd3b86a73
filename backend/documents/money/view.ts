import type { Viewer } from '../../accounts/viewer.ts'
import { toCents } from '../../exact.ts'
import { refuse } from '../../refuse.ts'
import { paperOf } from '../paper.ts'
import { MONEY_COLUMNS, readMoney, type MoneyRow } from './money.ts'

const SIDES = {
  1: { table: 'store', orders: 'sales', takes: 'receipt' },
  2: { table: 'supplier', orders: 'purchase', takes: 'payment' },
} as const

/** What a party owed, or was owed, before a document of money was written, in tenths of a cent. */
function owedBefore({ db, company }: Viewer, { party, create_time, id, biz_type }: MoneyRow): number {
  const { orders, takes } = SIDES[biz_type as 1 | 2]
  const { sum } = db.one<{ sum: number }>(
    `select coalesce((select sum(iif(kind = :orders, total, -total)) from trade
         where company = :company and party = :party and kind in (:orders, :back) and state > 0
           and create_time <= :time), 0)
       - coalesce((select sum(iif(kind = :takes, amount + discount, -amount - discount)) from money_order
         where company = :company and party = :party and kind in ('receipt', 'payment') and state > 0
           and (create_time, id) < (:time, :id)), 0) sum`,
    { company, party, orders, back: `${orders}-refund`, takes, time: create_time, id },
  )!
  return sum
}

/** A receipt, a payment or an entry of the daily books as it is printed or drawn. */
export function viewMoney(viewer: Viewer, kind: MoneyRow['kind'], ordersId: string) {
  const { db, company } = viewer
  // Entries of the daily books are printed as what they are to the other side.
  const entry = { receipt: 51, payment: 50 }[kind as string] ?? 0
  const row = db.one<MoneyRow>(
    `select ${MONEY_COLUMNS} from money_order where company = :company and id = :ordersId and state >= 0
       and (kind = :kind or kind = 'dailyacc' and settle_type = :entry)`,
    { company, ordersId, kind, entry },
  )
  if (!row) refuse('该单据不存在或已作废')
  const { party, biz_type, amount, discount } = row
  const side = SIDES[biz_type as 1]
  const info =
    side &&
    db.one<Record<string, string>>(
      `select name, coalesce(data ->> '$.contact', '') contact, coalesce(data ->> '$.telephone', '') telephone,
         coalesce(data ->> '$.address', '') address from ${side.table} where company = :company and id = :party`,
      { company, party },
    )
  const { vouchers: _, subject_list: __, ...orders } = readMoney(row) as Record<string, any>
  const before = side && row.kind !== 'dailyacc' ? owedBefore(viewer, row) : 0
  const settled = (row.kind === side?.takes ? -1 : 1) * (amount + discount)
  return {
    ...paperOf(db, company, entry ? { print: `${kind}Print` } : {}),
    bizInfo: info ?? { name: orders.biz_name ?? '', contact: '', telephone: '', address: '' },
    orders: {
      ...orders,
      approved_name: orders.approved_uname ?? '',
      orders_total_money: toCents(amount + discount),
      ...(side &&
        row.kind !== 'dailyacc' && {
          prev_unsettle_money: toCents(before),
          total_unsettle_money: toCents(before + settled),
        }),
      orders_qrcode: '',
    },
  }
}
