/*
 * Composes the tickets for orders, money received and money paid from the shared parts. `money`
 * and `money110` write the layouts without goods and take the wording that differs between
 * receiving and paying. `inMarkup` derives the fe58mm and xh58mm families from the finished 58 mm
 * panels by changing the command type and dropping pictures, so a change to those panels reaches
 * them too. `tickets` gathers the results under the ids the catalogue lists. Elements are built
 * once at load and shared between panels, so nobody may write to them.
 */
import type { PrintElement, PrintPanel } from '@/records/print'
import * as part from './elements'

const { bare, centred, column, row, rule, shownBy, text, worded } = part

/**
 * x110mmV2 does without it: there the name has no formatter, and goods_spec has a column of its
 * own.
 */
const goods = { overflow: 'newline', ...worded('ordersGoods.goodsTitle') }
const number = worded('ordersGoods.goodsNumber')
const right = { align: 'right' }

/**
 * 384 dots for 32 columns are 12 dots a column, and x80mmV2 keeps this ratio with 576 for 48.
 * Change both limits together.
 */
const receipt58: PrintPanel = {
  cmdType: 'esc',
  type: 'ticket',
  pageType: 'x58mm',
  maxCharLine: 32,
  maxDotsLine: 384,
  autoCutter: true,
}

/**
 * The order's picture has to stay at the top level: `inMarkup` looks at no children, so within a
 * row it would survive in the fe58mm and xh58mm copies. The shop's own code is of type qrcode and
 * stays in them.
 */
const x58mmV2: PrintPanel = {
  ...receipt58,
  elements: [
    ...part.title(),
    text('单据编号', 'ordersDetail.orders_no', { ...centred, ...bare }),
    part.date(),
    part.maker(),
    rule(),
    part.party(),
    text('联系人', 'bizInfo.contact', shownBy('ordersBizInfo')),
    text('电话', 'bizInfo.telephone', { ...worded('bizInfo.telephone'), ...shownBy('ordersBizInfo') }),
    text('地址', 'bizInfo.address', shownBy('ordersBizInfo')),
    rule('='),
    part.table([
      column('品名', 'goods_name', { width: 4, align: 'left', ...goods }),
      column('数量', 'goods_cnt', { flex: 1, ...right, ...number }),
      column('单价', 'goods_price', { flex: 1, ...right }),
      column('金额', 'total_money', { flex: 1, ...right }),
    ]),
    rule('='),
    row('数量金额', [text('数量', 'ordersDetail.goods_total_count'), text('金额', 'ordersDetail.goods_total_money')]),
    ...part.fees,
    part.total(),
    ...part.settlement,
    ...part.debts(),
    part.remark(),
    rule(),
    ...part.seller(),
    part.orderCode(),
    part.ownCode('扫一下扫二维码', { position: 'above', height: 200 }),
    part.footer(),
  ],
}

/** Receipts and payments have no goods. */
const money = (party: string, amount: string, account: string, debts: PrintElement[]): PrintElement[] => [
  ...part.title(),
  text('单号', 'ordersDetail.orders_no', { align: 'left' }),
  part.date(),
  part.maker(),
  rule(),
  text(party, 'bizInfo.name', { fontSize: 'sd-h-md', ...shownBy('ordersBizInfo') }),
  text('业务类型', 'ordersDetail.settle_type_text', shownBy('ordersSettleType')),
  text('账目类型', 'ordersDetail.subject_name', { ...shownBy('visibleRef'), visibleRef: 'ordersDetail.subject_id' }),
  text(amount, 'ordersDetail.actual_money'),
  part.letOff,
  text(account, 'ordersDetail.account_name'),
  ...debts,
  part.remark(),
  rule(),
  ...part.seller({ align: 'left' }),
  part.footer({ align: 'left' }),
]

/**
 * Command type and cutter are kept from receipt58, paper and limits replaced. The debts are made
 * without a condition, because the row around them carries it for both.
 */
const x80mmV2: PrintPanel = {
  ...receipt58,
  pageType: 'x80mm',
  maxCharLine: 48,
  maxDotsLine: 576,
  elements: [
    ...part.title('(销售单)'),
    text('单据编号', 'ordersDetail.orders_no', { ...centred, ...bare }),
    row('日期经办人', [part.date(), part.maker()]),
    rule(),
    part.party(),
    part.contact(),
    text('地址', 'bizInfo.address', shownBy('ordersBizInfo')),
    rule('='),
    part.table([
      column('商品名称', 'goods_name', { width: 14, align: 'left', ...goods }),
      column('数量', 'goods_cnt', { width: 8, ...right, ...number }),
      column('单价', 'goods_price', { flex: 1, ...right }),
      column('金额', 'total_money', { flex: 1, ...right }),
    ]),
    rule('='),
    row('数量金额', [
      text('商品数量', 'ordersDetail.goods_total_count'),
      text('商品金额', 'ordersDetail.goods_total_money'),
    ]),
    ...part.fees,
    part.total(),
    ...part.settlement,
    row('客户欠款', part.debts({}), shownBy('ordersUnSettle')),
    part.remark('备注信息'),
    rule(),
    ...part.seller(),
    part.orderCode(),
    part.ownCode('扫一下扫二维码', { position: 'above', height: 200 }),
    part.footer(centred, '底部信息'),
  ],
}

/**
 * Sets no line limits, unlike receipt58.
 */
const page110: PrintPanel = { cmdType: 'cpcl', type: 'ticket', pageType: 'x110mm' }
const orderNumber = text('单号', 'ordersDetail.orders_no')

/**
 * The counted columns take 5 + 10 + 12 + 12 + 12 = 51 characters, and the name gets what is left,
 * so widening one of them narrows the name.
 */
const x110mmV2: PrintPanel = {
  ...page110,
  elements: [
    ...part.title(),
    row('日期单号', [part.date(), part.maker(), orderNumber]),
    part.party(),
    part.contact(),
    text('联系地址', 'bizInfo.address', shownBy('ordersBizInfo')),
    part.table(
      [
        column('序号', '$index', { charNum: 5, align: 'center' }),
        column('商品名称', 'goods_name', { flex: 1, align: 'left', overflow: 'newline' }),
        column('规格', 'goods_spec', { charNum: 10, align: 'center', overflow: 'newline' }),
        column('数量', 'goods_cnt', { charNum: 12, align: 'center', ...number }),
        column('单价', 'goods_price', { charNum: 12, ...right }),
        column('小计', 'total_money', { charNum: 12, ...right }),
      ],
      { lineWidth: 1, fontSize: 'sd', border: true },
    ),
    row('数量金额', [
      text('商品数量', 'ordersDetail.goods_total_count'),
      text('商品金额', 'ordersDetail.goods_total_money'),
    ]),
    ...part.fees,
    part.total({ bold: true }),
    rule(),
    ...part.settlement,
    row('累计欠款', part.debts({}), shownBy('ordersUnSettle')),
    part.remark('备注信息'),
    rule('-', centred),
    ...part.seller(),
    row(
      '二维码',
      [
        part.orderCode({ width: 220 }),
        part.ownCode('扫一扫二维码', { width: 220, qrsize: 5, labelDirection: 'above' } as Partial<PrintElement>),
      ],
      { justifyContent: 'space-evenly', alignItems: 'flex-start' },
    ),
    part.footer(),
  ],
}

/**
 * `cells` splits each element into its caption and its value, so a row has four cells. A condition
 * on the element itself would go with the value and leave the caption standing; `more` applies to
 * the whole row.
 */
type MoneyRow = [left: PrintElement, right: PrintElement, more?: Partial<PrintElement>]
/** A caption and its value on the two sides of a rule. */
const cells = ({ label = '', ...value }: PrintElement): PrintElement[] => [
  { type: 'text', text: `${label} `, ...bare },
  { ...value, ...bare, flex: 1 },
]
/**
 * The frame already draws the top edge, so the row at `place` 0 gets no borderTop. The lines at
 * 114, 405 and 518 separate the four cells. They span the full height, so further rows need no new
 * lines.
 */
const block = (rows: MoneyRow[]): PrintElement => ({
  type: 'view',
  label: '结算表格',
  border: true,
  children: [
    ...rows.map(([left, right, more], place) =>
      row('', [...cells(left), ...cells(right)], { padding: 12, ...(place && { borderTop: 1 }), ...more }),
    ),
    ...[114, 405, 518].map((x) => ({
      type: 'line',
      display: 'absolute',
      lineWidth: 1,
      ...{ x, y: 0, x2: x, height: '100%' },
    })),
  ],
})
/**
 * The captions come in the order account, kind, amount. The amount is printed twice, once as it is
 * and once worded by toBigMoney. Rows in `more` follow these two inside the same frame.
 */
const money110 = (
  party: string,
  [account, kind, amount]: [string, string, string],
  more: MoneyRow[] = [],
): PrintElement[] => [
  ...part.title(),
  row('日期单号', [part.date(), orderNumber, part.maker()]),
  text(party, 'bizInfo.name', { fontSize: 'sd' }),
  block([
    [text(account, 'ordersDetail.account_name'), text(kind, 'ordersDetail.settle_type_text')],
    [text(amount, 'ordersDetail.actual_money'), text('金额大写', 'ordersDetail.actual_money', worded('toBigMoney'))],
    ...more,
  ]),
  part.letOff,
  text('备注', 'ordersDetail.remark'),
  ...part.seller({ align: 'left' }),
  part.footer({ align: 'left' }),
]

/**
 * Made without a condition, which x110mmReceipt puts on the row instead. The cast promises two
 * elements in this order, so it must be kept in step with `debts`.
 */
const [previousDebt, allDebt] = part.debts({}) as [PrintElement, PrintElement]

const x58mmReceipt = { ...receipt58, elements: money('付款方', '收款金额', '收款账户', part.debts()) }
/**
 * The empty list leaves the debts out of payments.
 */
const x58mmPayment = { ...receipt58, elements: money('收款方', '付款金额', '付款账户', []) }

/** For printers that speak their maker's markup: the only picture they know is the logo stored in them. */
const inMarkup = (cmdType: string, { elements = [], ...panel }: PrintPanel): PrintPanel => ({
  ...panel,
  cmdType,
  elements: elements.filter(({ type }) => type !== 'image'),
})

/** By their ids. */
export const tickets: Record<string, PrintPanel> = {
  x58mmV2,
  x58mmReceipt,
  x58mmPayment,
  fe58mm: inMarkup('fe-tk', x58mmV2),
  fe58mmReceipt: inMarkup('fe-tk', x58mmReceipt),
  fe58mmPayment: inMarkup('fe-tk', x58mmPayment),
  xh58mm: inMarkup('xh-tk', x58mmV2),
  xh58mmReceipt: inMarkup('xh-tk', x58mmReceipt),
  xh58mmPayment: inMarkup('xh-tk', x58mmPayment),
  x80mmV2,
  x110mmV2,
  x110mmReceipt: {
    ...page110,
    elements: money110(
      '付款方',
      ['收款账户', '收款类型', '收款金额'],
      [[previousDebt, allDebt, shownBy('ordersUnSettle')]],
    ),
  },
  x110mmPayment: { ...page110, elements: money110('收款方', ['付款账户', '付款类型', '付款金额']) },
}
