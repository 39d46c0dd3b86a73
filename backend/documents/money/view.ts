import type { Viewer } from '../../accounts/viewer.ts'
import { toCents } from '../../exact.ts'
import { refuse } from '../../refuse.ts'
import { paperOf } from '../paper.ts'
import { MONEY_COLUMNS, openMoney, readMoney, type MoneyRow } from './money.ts'
import { owedWith, SIDES, type Side } from './statement.ts'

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
  openMoney(viewer, row)
  const { party, biz_type, amount, discount } = row
  const side = (Object.keys(SIDES) as Side[]).find((name) => SIDES[name].bizType === biz_type)
  const info =
    side &&
    db.one<Record<string, string>>(
      `select name, coalesce(data ->> '$.contact', '') contact, coalesce(data ->> '$.telephone', '') telephone,
         coalesce(data ->> '$.address', '') address from ${side} where company = :company and id = :party`,
      { company, party },
    )
  const { vouchers: _, subject_list: __, ...orders } = readMoney(row) as Record<string, any>
  const settled = (side && row.kind === SIDES[side].settles ? -1 : 1) * (amount + discount)
  const owed = side && row.kind !== 'dailyacc' ? owedWith(db, company, side, row) : 0
  const before = row.state > 0 ? owed - settled : owed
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
