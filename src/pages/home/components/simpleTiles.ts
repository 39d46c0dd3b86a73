/*
 * Holds the content of the simple home as constant data: groups of tiles, each group under one or
 * more headings. The array is built once, when the module is loaded, with small helpers that turn
 * positional arguments into tiles. Nothing is filtered here: headings and tiles merely carry the
 * permission codes, and whoever draws the sections has to apply them. The order of the array, and
 * of the tiles in it, is the order in which they are handed out.
 */
import type { PermissionCode } from '@/common/permissions'
import { readsStockOrders } from '@/common/rights'
import { routes } from '@/common/routes'
import type { Tile } from '@/components/kit/aux-tiles/aux-tiles.vue'

/** A heading that only some members see. */
interface Title {
  text: string
  /**
   * A heading without codes is open to everybody. A list names the codes of the tiles below: '销售'
   * carries the create and query codes of its two sales tiles, so a new tile with another code may
   * need it here too.
   */
  permission?: PermissionCode[]
}
/**
 * Headings and tiles are not linked one to one: the first section has two headings over four
 * tiles, the others one heading over all of theirs.
 */
interface Section {
  titles: Title[]
  tiles: Tile[]
}

const { manage, sales, purchase, supplier, store, stock, finance } = routes
/**
 * The first four arguments are all strings, so two that are swapped still compile; keep the order
 * area, text, icon, page. The area is set per tile and does not follow from the section: the tiles
 * under '档案' belong to 'party', 'goods' and 'purchase'. The permission may be one code, as for
 * most tiles, or a list, as for '收付统计'; left out, as for '客户日志', it stays undefined.
 */
const tile = (area: string, text: string, icon: string, page: string, permission?: Tile['permission']): Tile => ({
  area,
  text,
  icon,
  page,
  permission,
})
/**
 * Returns a copy with the mark added and leaves the given tile unchanged, so it can wrap any call
 * of tile: '序列号' keeps its page and permission and gains isNew.
 */
const fresh = (one: Tile): Tile => ({ ...one, isNew: true })

/** Everything that the simple home leads to. */
export const sections: Section[] = [
  {
    titles: [
      { text: '销售', permission: ['sales-orders-create', 'sales-orders-query'] },
      { text: '进货', permission: ['purchase-orders-create', 'purchase-orders-query'] },
    ],
    tiles: [
      tile('sales', '销售单', 'sales-order', sales.ordersCreate, 'sales-orders-create'),
      tile('sales', '销售记录', 'sales-order-list', sales.ordersList, 'sales-orders-query'),
      tile('purchase', '进货单', 'purchase-order', purchase.ordersCreate, 'purchase-orders-create'),
      tile('purchase', '进货记录', 'purchase-order-list', purchase.ordersList, 'purchase-orders-query'),
    ],
  },
  {
    titles: [{ text: '访销' }],
    tiles: [
      tile('party', '维护客户', 'visit-keep', routes.visits.storeHold, 'store-hold'),
      tile('party', '成交数量', 'visit-count', routes.visits.salesStats, 'sales-stats'),
      tile('party', '客户日志', 'visit-log', store.logs),
    ],
  },
  {
    titles: [{ text: '档案', permission: ['store-query', 'goods-query', 'supplier-query'] }],
    tiles: [
      tile('party', '客户管理', 'customer', manage.storeList, 'store-query'),
      tile('goods', '商品管理', 'goods', manage.basicIndex, 'goods-query'),
      tile('purchase', '供 应 商', 'supplier', supplier.list, 'supplier-query'),
    ],
  },
  {
    titles: [{ text: '库存' }],
    tiles: [
      tile('stock', '商品库存', 'stock', stock.goodsList, 'stock-query'),
      tile('stock', '单品库存', 'stock-sku', stock.goodsSkuList, 'stock-query'),
      tile('stock', '库存预警', 'stock-warning', stock.warningList, 'stock-warning'),
      tile('stock', '出入库单', 'stock-orders', stock.ordersList, readsStockOrders),
      tile('stock', '其他入库', 'stock-in', stock.stockInto, 'stock-into'),
      tile('stock', '其他出库', 'stock-out', stock.stockOut, 'stock-out'),
      tile('stock', '库存调拨', 'stock-transfer', stock.transferList, 'stock-transfer'),
      tile('stock', '库存盘点', 'stock-taking', stock.invetakList, 'stock-invetak'),
      fresh(tile('stock', '序列号', 'stock-serial', stock.serialList, 'stock-query')),
      fresh(tile('stock', '批次查询', 'stock-batch', stock.batchList, 'stock-query')),
      tile('stock', '仓库设置', 'warehouse', stock.warehouseList, 'stock-warehouse'),
    ],
  },
  {
    titles: [{ text: '财务' }],
    tiles: [
      tile('finance', '收款单', 'receipt', finance.receiptCreate, 'receipt-orders-create'),
      tile('finance', '收款记录', 'receipt-list', finance.receiptList, 'receipt-orders-query'),
      tile('finance', '付款单', 'payment', finance.paymentCreate, 'payment-orders-create'),
      tile('finance', '付款记录', 'payment-list', finance.paymentList, 'payment-orders-query'),
      tile('finance', '日常记账', 'daily-account', finance.dailyaccCreate, 'incpay-orders-create'),
      fresh(tile('finance', '账务记录', 'daily-account-list', finance.dailyaccList, 'incpay-orders-query')),
      tile('finance', '核销记录', 'charge-off', finance.chargeoffList, 'chargeoff-orders-query'),
      tile('finance', '账户管理', 'account', finance.accountList, 'account-query'),
    ],
  },
  {
    titles: [{ text: '报表' }],
    tiles: [
      tile('report', '销售报表', 'report-sales', sales.salesReport, 'sales-report'),
      tile('report', '欠款统计', 'settle', manage.settleIndex, 'settle-stats'),
      tile('report', '收付统计', 'report-receipt-payment', finance.recpayReport, [
        'receipt-orders-stats',
        'payment-orders-stats',
      ]),
      tile('report', '收支统计', 'report-income-expense', finance.incexpReport, 'incpay-orders-stats'),
      tile('report', '销售利润', 'report-profit', sales.profitReport, 'sales-profit-report'),
      tile('report', '销进报表', 'report-sales-purchase', sales.purchaseReport, 'sales-purchase-report'),
    ],
  },
]
