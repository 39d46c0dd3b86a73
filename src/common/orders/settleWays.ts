import type { Orders, TradeKind } from '@/records/orders'
import { routes } from '../routes'
import { getParams } from '../text'
import { trades } from './kinds'
import type { RuleUser } from './rules'
import { rightToSettle } from './settleTypes'

const { receiptCreate, paymentCreate, chargeoffCreate } = routes.finance
const FORMS = {
  10: receiptCreate,
  21: receiptCreate,
  11: paymentCreate,
  20: paymentCreate,
  101: chargeoffCreate,
  201: chargeoffCreate,
}

/** What settles a document, by the type of the money document that its form makes. */
const TEXTS: Record<keyof typeof FORMS, string> = {
  10: '收款结算',
  21: '收款结算',
  11: '退款结算',
  20: '付款结算',
  101: '销退冲销售',
  201: '购退冲采购',
}

export interface SettleWay {
  text: string
  settleType: keyof typeof FORMS
}
const way = (settleType: SettleWay['settleType'], text = TEXTS[settleType]): SettleWay => ({ text, settleType })

/** How somebody can settle a document. With a single way there is nothing to choose. */
export function settleWays(
  kind: TradeKind,
  { orders_total_money, refund_orders_ids }: Pick<Orders, 'orders_total_money' | 'refund_orders_ids'>,
  user: Pick<RuleUser, 'holds'>,
): SettleWay[] {
  const { settledBy, chargeOff, isRefund } = trades[kind]
  // More came back than was sold: the customer gets money, or it is taken off what he pays next.
  const isOverpaid = kind === 'sales' && orders_total_money < 0
  const ways = isOverpaid
    ? [way(10, '收款冲销'), way(11)]
    : [way(settledBy), ...(isRefund || refund_orders_ids?.length ? [way(chargeOff)] : [])]
  return ways.filter(({ settleType }) => user.holds([rightToSettle(settleType)]))
}

/** The address of the form that settles a document in this way. */
export function settleForm(kind: TradeKind, orders: Orders, settleType: SettleWay['settleType']): string {
  const { party, bizType } = trades[kind]
  const bizId = party === 'store' ? orders.store_id : orders.supplier_id
  return FORMS[settleType] + getParams({ bizId, bizType, ordersId: orders._id, ordersType: kind, settleType })
}
