import { constant } from '@/common/constant'
import { isTradeKind, trades } from '@/common/orders/kinds'
import { getTypeName } from '@/common/text'

/** What a document is called at its top. The other side knows whether it has bought or sold what goes back. */
export const headingName = (kind: string): string =>
  isTradeKind(kind) && trades[kind].isRefund ? '退货单' : getTypeName(constant.ORDERS_TYPES, kind, 'type')
