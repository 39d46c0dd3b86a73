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

export interface SettleWay {
  text: string
  /** Of the money document that its form makes. */
  settleType: keyof typeof FORMS
}

const WAYS: Record<TradeKind, [SettleWay, SettleWay]> = {
  sales: [
    { text: '收款结算', settleType: 10 },
    { text: '销退冲销售', settleType: 101 },
  ],
  'sales-refund': [
    { text: '退款结算', settleType: 11 },
    { text: '销退冲销售', settleType: 101 },
  ],
  purchase: [
    { text: '付款结算', settleType: 20 },
    { text: '购退冲采购', settleType: 201 },
  ],
  'purchase-refund': [
    { text: '收款结算', settleType: 21 },
    { text: '购退冲采购', settleType: 201 },
  ],
}

/** How a document can be settled. With a single way there is nothing to choose. */
export function settleWays(
  kind: TradeKind,
  { orders_total_money, refund_orders_ids }: Pick<Orders, 'orders_total_money' | 'refund_orders_ids'>,
): SettleWay[] {
  // More came back than was sold: the customer gets money, or it is taken off what he pays next.
  if (kind === 'sales' && orders_total_money < 0) {
    return [
      { text: '收款冲销', settleType: 10 },
      { text: '退款结算', settleType: 11 },
    ]
  }
  const [money, chargeOff] = WAYS[kind]
  return trades[kind].isRefund || refund_orders_ids?.length ? [money, chargeOff] : [money]
}

/** The address of the form that settles a document in this way. */
export function settleForm(kind: TradeKind, orders: Orders, settleType: SettleWay['settleType']): string {
  const { party, bizType } = trades[kind]
  const bizId = party === 'store' ? orders.store_id : orders.supplier_id
  return FORMS[settleType] + getParams({ bizId, bizType, ordersId: orders._id, ordersType: kind, settleType })
}
