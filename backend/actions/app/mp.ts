import { action } from '../../action.ts'
import { routes, type PermissionCode } from '../../shared.ts'

const { manage, sales } = routes

/** A tile in the tint of its business area; the area has an icon of the same name. */
const tile = (area: string, icon: string, title: string, value: string, url: string, permission?: PermissionCode) => ({
  title,
  value,
  icon,
  color: `var(--ui-${area}-tint)`,
  url,
  ...(permission && { permission }),
})

/** A list of documents on the tab of those whose goods are still to be moved. */
const waiting = (list: string) => `${list}?filters=${encodeURIComponent(JSON.stringify({ state: [1] }))}`

/** The only road to the hub pages. Exactly one tile is there for everybody. */
const TILES = [
  tile('sales', 'sales', '销售管理', '开单、退货、报表', manage.salesIndex, 'sales-manage'),
  // A storekeeper sends what others sell.
  {
    ...tile('sales', 'stock-out', '销售出库', '待出库的订单', waiting(sales.ordersList), 'sales-orders-outstock'),
    unless: 'sales-manage',
  },
  {
    ...tile('sales', 'stock-in', '退货入库', '客户退回的商品', waiting(sales.refundList), 'sales-refund-intostock'),
    unless: 'sales-manage',
  },
  tile('purchase', 'purchase', '进货管理', '采购、供应商', manage.purchaseIndex, 'purchase-manage'),
  tile('party', 'customer', '客户管理', '档案、拜访、对账', manage.storeList, 'store-manage'),
  tile('goods', 'goods', '商品管理', '价格、规格、条码', manage.basicIndex, 'goods-query'),
  tile('stock', 'stock', '库存管理', '出入库、盘点', manage.stockIndex, 'stock-manage'),
  tile('finance', 'finance', '财务管理', '收付款、账户', manage.financeIndex, 'finance-manage'),
  tile('report', 'settle', '欠款统计', '应收、应付', manage.settleIndex, 'settle-stats'),
  tile('system', 'contact', '联系客服', '在线答疑、电话', 'contact'),
]

export const home = action({
  access: 'none',
  run: ({ operator: { banner, notices } }) => ({
    noticeData: { show: notices.length > 0, list: notices },
    bannerData: banner,
    navbarData: TILES,
  }),
})
