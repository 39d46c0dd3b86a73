import { trades } from './orders/kinds'
import { settleTypes } from './orders/settleTypes'
import { routes } from './routes'

const { finance } = routes

/** The app's fixed code tables: `value` is stored and sent, `name` is shown. */
export const constant = Object.freeze({
  /** Customer of all sales without a named one; each company has a record of this id. */
  WALK_IN_STORE_ID: 'walkin',
  /** Document kinds with their pages, looked up by `type`. */
  ORDERS_TYPES: [
    ...Object.values(trades).map(({ kind, printed, listUrl, detailUrl }) => ({
      type: kind,
      name: printed,
      listUrl,
      detailUrl,
    })),
    { type: 'receipt', name: '收款单', listUrl: finance.receiptList, detailUrl: finance.receiptDetail },
    { type: 'payment', name: '付款单', listUrl: finance.paymentList, detailUrl: finance.paymentDetail },
    { type: 'chargeoff', name: '核销单', listUrl: finance.chargeoffList, detailUrl: finance.chargeoffDetail },
    { type: 'dailyacc', name: '收支单', listUrl: finance.dailyaccList, detailUrl: finance.dailyaccDetail },
  ],
  /** States of documents: `name` is reached, `next` is the step that the document waits for. */
  SALES_ORDERS_STATES: [
    { value: 0, name: '已制单', next: '待审核' },
    { value: 1, name: '已审核', next: '待出库' },
    { value: 2, name: '已出库', next: '待发货' },
    { value: 3, name: '已发货', next: '待签收' },
    { value: 4, name: '已签收', next: '已签收' },
    { value: 9, name: '已完成', next: '已完成' },
    { value: -1, name: '已废弃' },
  ],
  SALES_REFUND_STATES: [
    { value: 0, name: '已制单', next: '待审核' },
    { value: 1, name: '已审核', next: '待入库' },
    { value: 2, name: '已入库', next: '待完成' },
    { value: 9, name: '已完成' },
    { value: -1, name: '已废弃' },
  ],
  PURCHASE_ORDERS_STATES: [
    { value: 0, name: '已制单', next: '待审核' },
    { value: 1, name: '已审核', next: '待入库' },
    { value: 2, name: '已入库' },
    { value: 3, name: '待完成' },
    { value: 9, name: '已完成' },
    { value: -1, name: '已废弃' },
  ],
  PURCHASE_REFUND_STATES: [
    { value: 0, name: '已制单', next: '待审核' },
    { value: 1, name: '已审核', next: '待出库' },
    { value: 2, name: '已出库' },
    { value: 9, name: '已完成' },
    { value: -1, name: '已废弃' },
  ],
  TRANSFER_ORDERS_STATES: [
    { value: 0, name: '已制单', next: '待审核' },
    { value: 1, name: '已审核', next: '待调拨' },
    { value: 2, name: '已调拨', next: '待完成' },
    { value: 9, name: '已完成' },
  ],
  SETTLE_STATES: [
    { value: 0, name: '未结算' },
    { value: 1, name: '未结清' },
    { value: 9, name: '已结清' },
  ],
  /** Money flows of finance documents. */
  SETTLE_TYPES: settleTypes,
  /** Built-in money accounts with their colour and short tag. */
  PAYMENT_TYPES: [
    { value: 10, name: '微 信', color: '#07c160', mark: 'VX' },
    { value: 11, name: '支付宝', color: '#4e94ec', mark: 'ZFB' },
    { value: 12, name: '现金余额', color: '#f33f5ac7', mark: 'XJ' },
    { value: 13, name: '银行账户', color: '#ff7043', mark: 'ZZ' },
    { value: 14, name: '银行支票', color: '#FFA726', mark: 'ZP' },
    { value: 19, name: '其他', color: '#666', mark: 'O' },
  ],
  /** Customer price grades; `discountRate` in tenths, grade 9 takes the customer's own rate. */
  SALE_GRADE_LIST: [
    { value: 0, name: '标准售价', discountRate: 10 },
    { value: 1, name: '一级售价(8.5折)', discountRate: 8.5 },
    { value: 2, name: '二级售价(9折)', discountRate: 9 },
    { value: 3, name: '三级售价(9.5折)', discountRate: 9.5 },
    { value: 9, name: '自定义折扣' },
  ],
  /** Delivery terms of a supplier. */
  DELIVERY_TYPES: [
    { value: 1, name: '商家配送' },
    { value: 2, name: '物流快递' },
    { value: 3, name: '客户自提' },
    { value: 9, name: '其他' },
  ],
  /** Stock movements: a positive code moves goods in, a negative one out, 0 adjusts. */
  STOCK_TYPES: [
    { value: 0, name: '库存调整' },
    { value: 2, name: '采购入库', refOrdersType: 'purchase' },
    { value: 3, name: '销售退货', refOrdersType: 'sales-refund' },
    { value: 4, name: '调拨入库', refOrdersType: 'transfer' },
    { value: 1, name: '库存报溢' },
    { value: 9, name: '其他入库' },
    { value: -1, name: '销售出库', refOrdersType: 'sales' },
    { value: -2, name: '采购退货', refOrdersType: 'purchase-refund' },
    { value: -3, name: '借调出库' },
    { value: -4, name: '调拨出库', refOrdersType: 'transfer' },
    { value: -5, name: '报损出库', refOrdersType: 'loss' },
    { value: -9, name: '其他出库' },
  ],
  /** How a goods is traced. */
  TRACE_TYPES: { NONE: 0, SERIAL: 1, BATCH: 2, BATCH_SERIAL: 3 },
  TRACE_TYPE_VALUES: [0, 1, 2, 3],
  SERIAL_STATES: [
    { value: 1, name: '在库中', color: '#3D7EFF' },
    { value: 2, name: '已出库', color: '#999' },
    { value: 3, name: '已报废', color: '#f33f5a' },
  ],
  BATCH_STATES: [
    { value: 1, name: '正常' },
    { value: 2, name: '已过期' },
    { value: 3, name: '已作废' },
  ],
  CALCULATE_TYPES: { BY_PIECE: 1, BY_WEIGHT: 2 },
  /** Unit names that every company starts with. */
  GOODS_UNITS: [
    { name: '箱' },
    { name: '个' },
    { name: '听' },
    { name: '包' },
    { name: '件' },
    { name: '只' },
    { name: '条' },
    { name: '桶' },
    { name: '瓶' },
    { name: '块' },
    { name: '套' },
  ],
  /** Built-in spec properties. */
  SYSTEM_PROPS: [
    { code: 'dimension', name: '尺码', values: ['S', 'M', 'L', 'XL', '2XL', '3XL', '4XL'] },
    { code: 'color', name: '颜色', values: ['红', '橙', '黄', '绿', '青', '蓝', '紫'] },
    { code: 'weight', name: '重量', values: ['500g', '1kg', '2kg', '5kg', '10kg'] },
    { code: 'size', name: '大小', values: ['大', '中', '小'] },
  ],
  PrinterType: {
    Local: 'local',
    Bluetooth: 'bluetooth',
    CloudTrans: 'cloud-trans',
    Cloud: 'cloud',
    CnPrint: 'cn-print',
    CnCloudPrint: 'cn-cloud-print',
    LkCloudPrint: 'lk-cloud-print',
    YmCloudPrint: 'ym-cloud-print',
    FeCloudPrint: 'fe-cloud-print',
    XhCloudPrint: 'xh-cloud-print',
  },
  THEME_TYPES: [
    { value: 'auto', name: '跟随系统', icon: 'theme-auto' },
    { value: 'light', name: '浅色模式', icon: 'theme-light' },
    { value: 'dark', name: '深色模式', icon: 'theme-dark' },
  ],
  /** Named date ranges with the step and the format of their dates. */
  DATE_RANGES: [
    { value: 'all', name: '全 部', dateType: 'year', format: 'YYYY' },
    { value: 'today', name: '今 日', dateType: 'day', format: 'YYYY/MM/DD' },
    { value: 'yesterday', name: '昨 日', dateType: 'day', format: 'YYYY/MM/DD' },
    { value: 'currWeek', name: '本 周', dateType: 'week', format: 'YYYY/MM/DD' },
    { value: 'prevWeek', name: '上 周', dateType: 'week', format: 'YYYY/MM/DD' },
    { value: 'currMonth', name: '本 月', dateType: 'month', format: 'YYYY/MM' },
    { value: 'prevMonth', name: '上 月', dateType: 'month', format: 'YYYY/MM' },
    { value: 'currYear', name: '本 年', dateType: 'year', format: 'YYYY' },
    { value: 'prevYear', name: '去 年', dateType: 'year', format: 'YYYY' },
  ],
  /** Trades offered when a company is registered. */
  INDUSTRY_TYPES: [
    { value: 10, name: '母婴玩具' },
    { value: 11, name: '烟酒副食' },
    { value: 12, name: '五金建材' },
    { value: 13, name: '家电数码' },
    { value: 14, name: '服装箱包' },
    { value: 15, name: '日化用品' },
    { value: 16, name: '文体图书' },
    { value: 17, name: '汽修汽配' },
    { value: 99, name: '其他行业' },
  ],
} as const)
