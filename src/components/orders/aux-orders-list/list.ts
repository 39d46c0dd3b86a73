import type { PermissionCode } from '@/common/permissions'
import type { Trade } from '@/common/orders/kinds'
import { routes } from '@/common/routes'
import type { TradeKind } from '@/records/orders'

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
