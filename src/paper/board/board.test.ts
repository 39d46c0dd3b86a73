import { expect, test } from 'vitest'
import type { PainterNode } from '@/records/board'
import type { OrdersType } from '@/records/orders'
import type { PrintData } from '@/records/print'
import { ordersDataFormatter } from '../document'
import { chosenTemplate, PAINTER_TEMPLATE_LIST, PAINTER_TEMPLATES } from './index'
import { layBoard } from './layout'
import { PainterTemplate } from './panel'

const line = { goods_name: '可乐', goods_cnt: 12, goods_unit: '瓶', goods_price: 250, total_money: 3000 }
const document = (orders: object = {}, settings: object = {}, kind: OrdersType = 'sales'): PrintData =>
  ordersDataFormatter.formatOrders(kind, {
    company: { name: '宏达商行' },
    bizInfo: { name: '惠民超市' },
    paintSet: settings,
    orders: { orders_date: 1767225600000, orders_goods: [line], orders_total_money: 3000, ...orders },
  })

/** Each row of the tables as its texts, and the share of the row that its cells take. */
function rows(template: string, data: PrintData): { texts: string[]; widths: number[] }[] {
  const { data: board } = PAINTER_TEMPLATES[template]!.build(data, { themeData: data.themeSet })
  const found: PainterNode[] = []
  const walk = (node: PainterNode) => (node.name === 'tr' ? found.push(node) : node.views?.forEach(walk))
  walk(layBoard(board))
  return found.map(({ views = [] }) => ({
    texts: views.map((cell) => String(cell.views?.[0]?.text ?? '')),
    widths: views.map(({ css }) => parseFloat(String(css.width))),
  }))
}

const SHOWN = { explainText: '-', tableItems: ['goods_name', 'goods_cnt', 'goods_price', 'total_money'] }

test('a document shows the goods, columns and sums that the company has chosen', () => {
  const orders = {
    orders_extend_fee: 500,
    orders_extend_fees: [{ name: '运费', value: 500 }],
    orders_total_money: 3500,
  }
  expect(rows('default', document(orders, SHOWN)).map(({ texts }) => texts)).toEqual([
    ['序号', '商品名称', '数量', '单价', '小计'],
    ['1', '可乐', '12', '2.50', '30.00'],
    ['费用', '运费: 5.00 ', '合计：5.00'],
    ['合计', '(大写) 叁拾伍元整', '(小写) ￥35.00'],
  ])
  const hidden = { explainText: '-', tableItems: ['goods_name', 'goods_cnt'], showSummary: false }
  expect(JSON.stringify(rows('default', document({}, hidden)))).not.toMatch(/2\.50|30\.00|叁/)
})

test('whoever may not know what goods cost gets a document without sums, not with zeros', () => {
  const { goods_price: _, total_money: __, ...bare } = line
  const data = document({ orders_goods: [bare], orders_total_money: undefined }, SHOWN, 'purchase')
  expect(rows('purchaseDefault', data).map(({ texts }) => texts)).toEqual([
    ['序号', '商品名称', '数量'],
    ['1', '可乐', '12'],
    ['-'],
  ])
})

test.each(PAINTER_TEMPLATE_LIST.map(({ template, type }) => [template, type] as const))(
  'rows of “%s” fill its table, however few columns there are and however large the figures',
  (template, kind) => {
    const orders = { orders_goods: [{ ...line, goods_price: 123456789.5 }], orders_discount_money: 100 }
    for (const tableItems of [undefined, [], ['goods_name'], ['goods_name', 'goods_cnt']]) {
      const all = { showGoodsSummary: true, showUnSettleAccumulate: true, showRemark: true, tableItems }
      for (const { widths } of rows(template, document(orders, all, kind))) {
        expect(widths.reduce((sum, width) => sum + width, 0)).toBeCloseTo(100)
        expect(Math.min(...widths)).toBeGreaterThan(2.5)
      }
    }
  },
)

test.each([[['goods_name', 'goods_unit', 'goods_cnt']], [['goods_name']], [[]]])(
  'sums below the columns %j stand below each other',
  (tableItems) => {
    const settings = { ...SHOWN, tableItems, showGoodsSummary: true, showUnSettleAccumulate: true }
    const [goods, ...others] = rows('default', document({ goods_total_count: 12 }, settings)).slice(2)
    expect(goods!.texts).toEqual(['商品', '数量：12', '合计：30.00'])
    for (const { widths } of others) expect(widths).toEqual(goods!.widths)
  },
)

test('neither a heading nor a figure is torn, and the points of amounts stand below each other', () => {
  const lines = [
    { ...line, goods_price: 1234567890, goods_cnt: 1.5 },
    { ...line, goods_price: 250, goods_cnt: 10 },
  ]
  const data = document({ orders_goods: lines }, { explainText: '-' })
  const [{ widths } = { widths: [] }] = rows('default2', data)
  // In characters of 16 pixels on a table of 947, with 12 beside them.
  const room = widths.map((width) => ((width / 100) * 947 - 12) / 16)
  expect(room[0]).toBeGreaterThan(1.99)
  expect(room[6]).toBeGreaterThan(5.6)

  const texts: PainterNode[] = []
  const walk = (node: PainterNode) => (node.type === 'text' ? texts.push(node) : node.views?.forEach(walk))
  PAINTER_TEMPLATES.default2!.build(data, { themeData: data.themeSet }).data.views.forEach(walk)
  const beside = (text: unknown) => texts.find((node) => node.text === text)!.css
  expect(beside('2.50')).toMatchObject({ paddingLeft: '3.745em', paddingRight: undefined })
  expect(beside(1.5)).toMatchObject({ paddingLeft: '0.535em', paddingRight: undefined })
  expect(beside(10)).toMatchObject({ paddingLeft: undefined, paddingRight: '0.810em' })
})

test('figures with a minus stay whole, also where words have to give way to them', () => {
  const wide = { goods_cnt: -1234567.25, bh_size_cnt: -1350122.74, goods_price: 9999999, total_money: -12345671265433 }
  const data = document({ orders_goods: [{ ...line, ...wide, goods_cnt_items: [-2] }] })
  const [, { texts, widths } = { texts: [], widths: [] }] = rows('bhTempl', data)
  const widthOf = (text: string) =>
    [...text].reduce((sum, letter) => sum + ({ '-': 0.4, '.': 0.27 }[letter] ?? 0.53) * 14, 0)
  // In pixels on a table of 997, with 12 beside them.
  for (const [place, text] of texts.entries()) {
    if (/^-?[\d.]+$/.test(text)) expect((widths[place]! / 100) * 997 - 12).toBeGreaterThan(widthOf(text))
  }
  expect(texts).toContain('-123456712654.33')
})

test('whom a customer buys for is told when the company wants it', () => {
  const data = document({}, { showStoreIdentity: true })
  data.bizInfo.identity = { business_name: '惠民商贸有限公司' }
  const board = PAINTER_TEMPLATES.default2!.build(data, { themeData: data.themeSet }).data
  expect(JSON.stringify(layBoard(board))).toContain('购货单位: 惠民商贸有限公司')
})

test('cloth is listed piece by piece', () => {
  const cloth = { ...line, goods_cnt_items: [30, 28.5, 0], bh_size_cnt: 64.018 }
  const data = document({ orders_goods: [cloth] }, { ...SHOWN, showGoodsSummary: true })
  const [, first, , , , last, sums] = rows('bhTempl', data)
  expect(first!.texts.slice(0, 6)).toEqual(['1', '可乐', '30', '28.5', '', ''])
  expect(last!.texts[0]).toBe('5')
  expect(sums!.texts.join()).toContain('共2匹')
  expect(sums!.texts.join()).toContain('码数：64.02')
})

test('a template as data is filled from the document; what it names and nobody knows changes nothing', () => {
  const elements = [
    { type: 'TEXT', label: '客户：', field: 'bizInfo.name', formatter: 'alert(1)' },
    { type: 'text', field: 'bizInfo.fax', text: '无' },
    { type: 'view', views: [{ type: 'text', field: 'ordersDetail.remark', wrap: false }] },
    { type: 'script', text: '1' },
  ]
  const [board] = new PainterTemplate({ template: { elements } }).getJson(document({ remark: '先送\n后收' }))
  expect(board!.views[0]!.views!.map(({ text, views }) => text ?? views![0]!.text)).toEqual([
    '客户：惠民超市',
    '无',
    '先送; 后收',
  ])
})

test('settings know the template of returns by an older name', () => {
  expect(chosenTemplate('sales-refund', 'refundDefault')).toBe('salesRefund')
  expect(chosenTemplate('receipt')).toBe('receiptIndex')
})
