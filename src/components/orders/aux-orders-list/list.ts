import type { PermissionCode } from '@/common/permissions'
import { constant } from '@/common/constant'
import { cent2yuan } from '@/common/money'
import type { Trade } from '@/common/orders/kinds'
import { routes } from '@/common/routes'
import { getKeyValue } from '@/common/text'
import type { Orders, TradeKind } from '@/records/orders'

/** What sets the lists of the four trade documents apart. */
export interface OrdersListTable {
  kind: TradeKind
  /** The page settings under which a company tailors it. */
  settings: 'salesOrdersList' | 'purchaseOrdersList'
  /** Returns follow the settings of their orders: the whole card, or the top of the page alone. */
  follows?: 'all' | 'top'
  /** No state asks for all documents. */
  tabs: readonly { name: string; states: number[] }[]
  empty: string
  form: string
  detail: string
  /** Said after the steps. */
  approved: string
  completed: string
  /** The money document that settles it, as a button and as a word. */
  settle: { text: string; word: string; tips?: string }
  /** The form of the other side that takes its lines over. */
  turn?: { text: string; title: string; content: string; form: string }
  askBeforeCopy?: boolean
  askDelete: string
}

/** What lists of customers' and of suppliers' documents name apart. */
export const parties = {
  store: {
    search: '输入单号/客户/备注查询',
    home: `${routes.store.home}?storeId=`,
    right: 'store-query' as PermissionCode,
    own: '查看该客户订单',
    toHome: '进入客户主页',
    filter: { name: 'bizId', label: '下单客户', choose: '选择客户' },
  },
  supplier: {
    search: '输入单号/供应商/备注查询',
    home: `${routes.finance.settleSupplier}?supplierId=`,
    right: 'settle-supplier-stats' as PermissionCode,
    own: '查看该供应商订单',
    toHome: '',
    filter: { name: 'supplierId', label: '供应商', choose: '选择供应商' },
  },
} satisfies Record<Trade['party'], object>

const STATES = {
  sales: constant.SALES_ORDERS_STATES,
  'sales-refund': constant.SALES_REFUND_STATES,
  purchase: constant.PURCHASE_ORDERS_STATES,
  'purchase-refund': constant.PURCHASE_REFUND_STATES,
}
/** The step that a document waits for, else the one that it has reached: "待出库", "已废弃". */
export const formatStateText = (kind: TradeKind, state = 0): string =>
  getKeyValue(STATES[kind], state, 'value', 'next') || getKeyValue(STATES[kind], state)

/** What has been settled of a document, in yuan: [["已收款", "4700.00"], ["优惠", "20.00"]]. */
export function settledFigures(
  kind: TradeKind,
  { settle_state, settle_money = 0, settle_discount_money = 0, settle_chargeoff_money = 0 }: Orders,
): [label: string, yuan: string][] {
  if (!settle_state) return []
  const isSale = kind === 'sales' && settle_money > 0
  const figures: [string, number][] =
    kind === 'purchase'
      ? [['优惠', settle_discount_money]]
      : [
          [isSale ? '已收款' : '已退款', settle_money],
          ['优惠', settle_discount_money],
          ['已核销', settle_chargeoff_money],
        ]
  const some = figures.filter(([, cents]) => cents)
  // What was paid to a supplier is said even when it is nothing yet.
  if (kind === 'purchase') some.unshift(['已付款', settle_money])
  return some.map(([label, cents]) => [label, cent2yuan(cents)])
}
