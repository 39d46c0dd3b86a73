import type { OrdersLine } from '@/records/orders'

type Use =
  /** An empty row of the form has it. */
  | 'form'
  /** Has a place of its own among the details of a line; others stand behind them, as the company's columns do. */
  | 'detail'
  /** Goods that are taken back keep it. */
  | 'return'
  /** Storekeepers see it: it tells what is moved, and nothing of what that cost. */
  | 'stock'
  /** The customer sees it. */
  | 'shared'
  /** What the document has gone through: a copy starts without. */
  | 'progress'
  /** Tells which line it is: the form sends it back, and a copy starts without. */
  | 'id'

type OwnField = keyof {
  [Field in keyof OrdersLine as string extends Field ? never : number extends Field ? never : Field]: true
}
const ARTICLE: Use[] = ['form', 'detail', 'return', 'stock', 'shared']

/** Where each field of a document's line goes. What stands nowhere is stored, and seen by those who see all of it. */
const FIELDS: Record<OwnField | 'goods_cnt_items' | 'bh_size_cnt' | 'snlist' | 'bnlist', Use[]> = {
  line_id: ['stock', 'id'],
  source_line: [],
  goods_id: ['form', 'detail', 'return', 'stock'],
  goods_sku_id: ['form', 'detail', 'return', 'stock'],
  goods_name: ARTICLE,
  goods_no: ARTICLE,
  goods_img: ARTICLE,
  goods_spec: ARTICLE,
  goods_unit: ARTICLE,
  goods_cnt: ['form', 'detail', 'stock', 'shared'],
  goods_price: ['form', 'detail', 'shared'],
  total_money: ['form', 'detail', 'shared'],
  remark: ['form', 'detail', 'stock', 'shared'],
  goods_cnt_items: ['stock', 'shared'],
  bh_size_cnt: ['detail', 'shared'],
  gift: ['detail', 'shared'],
  biz_type: ['shared'],
  reverse: [],
  trace_type: ['return', 'stock'],
  unit_scale: ['return', 'stock'],
  today_scale: ['stock', 'progress'],
  today_unit: ['progress'],
  goods_ori_price: [],
  goods_rate: [],
  total_ori_money: [],
  cost_price: [],
  refund_cnt: ['detail', 'stock', 'shared', 'progress'],
  left_money: ['progress'],
  stock_cnt: ['stock', 'progress'],
  snlist: ['progress'],
  bnlist: ['progress'],
  sn_list: ['progress'],
  bn_list: ['progress'],
}

export const lineFields = (use: Use): string[] =>
  Object.entries(FIELDS).flatMap(([name, uses]) => (uses.includes(use) ? name : []))
