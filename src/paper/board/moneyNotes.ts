/*
 * Draws the vouchers for money received, paid or booked, which differ in the words of their
 * VoucherLook and in the row for debt. voucher makes a handler whose build fills a panel with
 * company and title, party with number and date, the table from createTable, the signatures, the
 * address and any footer text, then returns its JSON. Settings come from the document's own
 * themeSet, not from the page.
 */
import { toBigMoney } from '@/common/money'
import type { Css, PainterHandler, PainterNode } from '@/records/board'
import type { PrintData } from '@/records/print'
import { dayOf, GAP, line, told } from './blocks'
import { textNode, viewNode } from './nodes'
import { PanelTemplate } from './panel'
import { formatText } from './summary'
import { TABLE_STYLE } from './table'

const { self, tr, td } = TABLE_STYLE
const TD = { ...td, fontSize: '16px' }

interface VoucherLook {
  title: string
  party: string
  /** How the money went, of what kind it was, and how much. */
  labels: [string, string, string]
  hasDebt?: boolean
}

const LOOKS: Record<string, VoucherLook> = {
  receiptIndex: {
    title: '(收 款 收 据)',
    party: '付款方: ',
    labels: ['收款方式', '收款类型', '收款金额'],
    hasDebt: true,
  },
  paymentIndex: { title: '(付 款 凭 据)', party: '收款方: ', labels: ['付款方式', '付款类型', '付款金额'] },
  dailyaccIndex: { title: '(记账凭证)', party: '业务方: ', labels: ['结算账户', '收支类型', '结算金额'] },
}

const label = (text: string, css: Css = {}): PainterNode =>
  viewNode({ ...TD, flex: 1, ...css }, [line(text, { textAlign: 'center' })])
/**
 * Labels weigh 1 and values 2, so a row of two pairs comes to 6 and its cells line up with those
 * of the other rows.
 */
const value = (text: unknown, flex = 2): PainterNode =>
  viewNode({ ...TD, flex, textAlign: 'left' }, [textNode(told(text))])

/** What the voucher says of the money: labels, and their values beside them. */
function createTable({ labels, hasDebt }: VoucherLook, { ordersDetail: orders, themeSet }: PrintData): PainterNode {
  // Debt before less money is not debt after, unless one knows what was let off.
  const letOff = Number(orders.discount_money) ? `（优惠${orders.discount_money}）` : ''
  // A discount of 5 puts （优惠5） after the amount, while 0, '0.00' or nothing adds no words; the
  // amount in capitals leaves the discount out.
  const rows = [
    [label(labels[0]), value(orders.account_name), label(labels[1]), value(orders.settle_type_text)],
    [
      label(labels[2]),
      value(told(orders.actual_money) + letOff),
      label('(金额大写)'),
      value(toBigMoney(orders.actual_money)),
    ],
  ]
  // Receipts show the debt in any case, the other vouchers when the setting asks for it.
  if (hasDebt || themeSet.showUnSettleAccumulate) {
    const owed = [label('前期欠款'), value(orders.prev_unsettle_money)]
    rows.push([...owed, label('累计欠款'), value(orders.total_unsettle_money)])
  }
  // The value weighs 5 so that this row also comes to 6, and the remark runs under the last three
  // cells of the rows above.
  rows.push([label('备注说明', { minHeight: '28px' }), value(formatText(orders.remark), 5)])
  const views = rows.map((cells) => ({ ...viewNode(tr, cells), name: 'tr' }))
  return { ...viewNode({ ...self, marginTop: '6px' }, views), name: '商品表格' }
}

const voucher = (look: VoucherLook): PainterHandler => ({
  build(data) {
    const { company, bizInfo, ordersDetail, themeSet } = data
    const panel = new PanelTemplate({ width: '850px' })
    const row = { display: 'flex', fontSize: '16px' }
    panel.addSrcView(
      viewNode({ textAlign: 'center' }, [
        line(told(company.name), { fontSize: '26px', fontWeight: 'bold' }),
        line(look.title, { fontSize: '20px', textDecoration: 'underline' }),
      ]),
    )
    panel.addSrcView(
      viewNode({ ...row, marginTop: '12px' }, [
        // However long the name is, number and date stay whole.
        textNode(look.party + told(bizInfo.name), { flex: 4 }),
        viewNode({ flex: 5, textAlign: 'right' }, [
          textNode(`单号：${told(ordersDetail.orders_no)}`, { marginRight: '12px' }),
          textNode(`日期：${dayOf(data)}`),
        ]),
      ]),
    )
    panel.addSrcView(createTable(look, data))
    // The company gets 3 of 7 parts and the two people 2 each; css comes last, so it can override
    // what GAP sets.
    const signed = (flex: number, text: string, css: Css) => viewNode({ flex, ...GAP, ...css }, [textNode(text)])
    panel.addSrcView(
      viewNode({ ...row, marginTop: '6px' }, [
        signed(3, `单位：${told(company.name)}`, { textAlign: 'left' }),
        signed(2, `经办人：${told(ordersDetail.create_uname)}`, { position: 'relative' }),
        signed(2, `审核人：${told(ordersDetail.approved_name)}`, { position: 'relative' }),
      ]),
    )
    panel.addSrcView(
      viewNode({ textAlign: 'left', fontSize: '16px' }, [
        textNode(`地址：${told(company.address)}`, { marginRight: '12px' }),
        textNode(`电话：${told(company.telephone)}`, { marginRight: '12px' }),
      ]),
    )
    if (themeSet.footerText) {
      panel.addText({ text: themeSet.footerText, lineHeight: '24px', textAlign: 'left', marginTop: '6px' })
    }
    return { data: panel.getJson(data) }
  },
})

export const moneyNotes: Record<string, PainterHandler> = Object.fromEntries(
  Object.entries(LOOKS).map(([name, look]) => [name, voucher(look)]),
)
