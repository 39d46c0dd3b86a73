import type { Orders, TradeKind } from '@/records/orders'
import { routes } from '../routes'
import { getParams } from '../text'
import { trades } from './kinds'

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

/** How a document can be settled. With a single way there is nothing to choose. */
export function settleWays(
  kind: TradeKind,
  { orders_total_money, refund_orders_ids }: Pick<Orders, 'orders_total_money' | 'refund_orders_ids'>,
): SettleWay[] {
  // More came back than was sold: the customer gets money, or it is taken off what he pays next.
  if (kind === 'sales' && orders_total_money < 0) return [way(10, '收款冲销'), way(11)]
  const { settledBy, chargeOff, isRefund } = trades[kind]
  return isRefund || refund_orders_ids?.length ? [way(settledBy), way(chargeOff)] : [way(settledBy)]
}

/** The address of the form that settles a document in this way. */
export function settleForm(kind: TradeKind, orders: Orders, settleType: SettleWay['settleType']): string {
  const { party, bizType } = trades[kind]
  const bizId = party === 'store' ? orders.store_id : orders.supplier_id
  return FORMS[settleType] + getParams({ bizId, bizType, ordersId: orders._id, ordersType: kind, settleType })
}
