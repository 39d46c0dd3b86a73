import { toBigMoney } from '@/common/money'
import { REFUND_REASONS } from '@/common/orders/reasons'
import { getTypeName } from '@/common/text'
import type { Css, PainterFooterItem, PainterFooterRow } from '@/records/board'
import type { PrintData } from '@/records/print'
import { settledParts } from '../settled'

/** Text in one line. */
export const formatText = (value: unknown): string => String(value || '').replace(/\r\n|\r|\n/g, '; ')

const NOTICE = '注意: 订单中所列货物之数量、质量及单价请及时核验, 确认无误后签收, 感谢您的支持与配合。'

/** How the rows below the goods differ between templates. */
export interface SummaryLook {
  capitals?: string
  figures?: string
  totalCss?: Css
  /** What was paid with this document, and the discount on it. */
  paid?: string
  paidDiscount?: string
  /** Purchases don't tell the supplier what was owed before. */
  hasDebtBefore?: boolean
  hasReason?: boolean
  notice?: string
  /** Such a notice shows even when it is only a dash. */
  noticeStays?: boolean
  /** The last cells of a row span so many columns. */
  tail?: number
  /** Counts rolls, metres and yards of cloth. */
  isCloth?: boolean
}

/** Fees, discounts, totals, debts and remarks below the goods, as far as the company shows them. */
export function summaryRows(
  columns: number,
  data: PrintData,
  settings: Record<string, any>,
  {
    capitals = '(大写) ',
    figures = '(小写) ￥',
    totalCss = {},
    paid = '本单收款',
    paidDiscount = '收款优惠',
    hasDebtBefore = true,
    hasReason = false,
    notice = NOTICE,
    noticeStays = false,
    tail = 2,
    isCloth = false,
  }: SummaryLook = {},
): PainterFooterRow[] {
  const orders = data.ordersDetail
  const rows: PainterFooterRow[] = []
  const add = (label: string, ...items: PainterFooterItem[]) =>
    rows.push({ items: [{ text: label }, ...items.map((item) => ({ align: 'left', ...item }))] })
  const pair = (label: string, text: string, sum: string, css: Css = {}) =>
    add(label, { text, colspan: columns - 1 - tail, ...css }, { text: sum, colspan: tail, ...css })

  if (settings.showGoodsSummary) {
    const isCheaper = settings.showGoodsDiscount && Number(orders.goods_discount_money) > 0
    const discount = isCheaper
      ? `商品原价：${orders.goods_original_money} 、折扣优惠：${orders.goods_discount_money}`
      : ''
    if (isCloth) {
      const { goodsSubItemsTotalCount: rolls, goodsBhSizeCount: yards } = data as unknown as Record<string, number>
      const sums = [`米数：${orders.goods_total_count}`, `码数：${yards}`, `金额：${orders.goods_total_money}`]
      add(
        '商品',
        { text: discount, colspan: columns - 10 },
        { text: `共${rolls}匹`, colspan: 4, align: 'center' },
        { text: sums.join('   '), colspan: 5 },
      )
    } else {
      const count = Number(orders.goods_total_count) ? `数量：${orders.goods_total_count}` : ''
      const sum = `合计：${orders.goods_total_money}`
      // Few columns have no room for a fourth cell.
      if (columns < 6) pair('商品', [discount, count].filter(Boolean).join('、'), sum)
      else add('商品', { text: discount, colspan: columns - 5 }, { text: count, colspan: 2 }, { text: sum, colspan: 2 })
    }
  }
  if (Number(orders.orders_extend_fee)) {
    const fees = (orders.orders_extend_fees ?? []).map(({ name, value }: any) => `${name}: ${value} `)
    pair('费用', fees.join('、'), `合计：${orders.orders_extend_fee}`)
  }
  if (Number(orders.orders_discount_money)) {
    pair('优惠', `整单优惠: ${orders.orders_discount_money}`, `合计：${orders.orders_discount_money}`)
  }
  if (settings.showSummary ?? true) {
    const total = orders.orders_total_money
    pair('合计', capitals + toBigMoney(total), figures + total, totalCss)
  }
  if (settings.showUnSettleAccumulate) {
    const before = hasDebtBefore ? `前期欠款：${orders.prev_unsettle_money}、` : ''
    const parts = settledParts(data, [paid, paidDiscount]).map((part) => part.join('：'))
    pair('欠款', before + parts.join('、'), `累计欠款：${orders.total_unsettle_money}`)
  }
  if (hasReason) {
    const reason = getTypeName(REFUND_REASONS, orders.reason_type) + (orders.reason_content ?? '')
    add('原因', { text: formatText(reason), colspan: 20 })
  }
  if (settings.showRemark) add('备注', { text: formatText(orders.remark), colspan: 20 })
  const text = settings.explainText || notice
  if (noticeStays || text.trim() !== '-') rows.push({ items: [{ text, colspan: 20, align: 'left' }] })
  return rows
}
