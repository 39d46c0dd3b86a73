/*
 * Tests whole documents through the same entry that callers use: an order is made, laid on a named
 * sheet, and its boards are read back as lists of texts. Positions are not looked at. What is
 * tested is which texts stand on which page, how they are broken and what is left out. Expected
 * numbers of rows depend on the measures of the sheets and on the widths given to letters, so a
 * change to either can move them.
 */
import { expect, test } from 'vitest'
import type { PainterNode } from '@/records/board'
import type { PrintData } from '@/records/print'
import { sheetPages, SHEETS } from './index'

/**
 * Has no `total_money`: used as it is, it makes a document without money, and `order` adds the
 * prices.
 */
const line = { goods_no: '10021', goods_name: '冰红茶', goods_spec: '500ml×15', goods_unit: '箱', goods_cnt: 2 }
/**
 * The totals are fixed texts and don't follow the number of names. `changes` comes last, so it can
 * replace the goods as well as single values.
 */
const order = (names: string[], changes: object = {}, printSet: object = {}): PrintData => ({
  ordersType: 'sales',
  company: { name: '宏达饮品', address: '青石镇农贸市场', telephone: '0571-88236011' },
  bizInfo: { name: '惠民超市', contact: '周建国', telephone: '13857152206', address: '解放路118号' },
  themeSet: {},
  printSet: { showUnSettleAccumulate: true, ...printSet },
  ordersDetail: {
    ...{ orders_no: 'XSD20250318005', orders_date: '2025-03-18 10:00:00', remark: '周五送到' },
    ...{ goods_total_money: '90.00', orders_total_money: '85.10', total_unsettle_money: '2685.10' },
    ...{ orders_discount_money: '4.90', prev_unsettle_money: '2600.00', settle_money: '0.00', unsettle_money: '85.10' },
    orders_goods: names.map((goods_name) => ({ ...line, goods_name, goods_price: '1.50', total_money: '3.00' })),
    ...changes,
  } as object,
})
/**
 * Goes through the views in the order they were added, parents before children. An empty text is
 * kept; only nodes without any text are left out.
 */
const textsOf = ({ text, views = [] }: Partial<PainterNode>): string[] => [
  ...(text === undefined ? [] : [String(text)]),
  ...views.flatMap(textsOf),
]
const pagesOf = (sheet: string, data: PrintData) => sheetPages(data, SHEETS[sheet]!).map((board) => textsOf(board))
/**
 * Counts rows by their specification, which works as long as it stands in one piece on one line.
 */
const rowsOn = (texts: string[]) => texts.filter((text) => text === line.goods_spec).length

// Each pair of neighbouring counts tests the place where a page runs over: 23 rows and the totals
// fill one a4 page, while the 24th row sends three rows to a second page with the totals. Without
// goods there is still one page.
test.each([
  ['a4', 23, [23]],
  ['a4', 24, [21, 3]],
  ['a4', 60, [28, 29, 3]],
  ['a4xl', 24, [24]],
  ['d241x140mm', 10, [10]],
  ['d241x140mm', 11, [8, 3]],
  ['d241x93mm', 8, [8]],
  ['d190x130mm', 9, [9]],
  ['d190x130mm', 0, [0]],
])('on %s %d rows stand as %j', (sheet, count, rows) => {
  const pages = pagesOf(sheet, order(Array(count).fill(line.goods_name)))
  expect(pages.map(rowsOn)).toEqual(rows)
})

test('each page says whose it is, which one, and what it comes to; the last one what all come to', () => {
  const pages = pagesOf('d241x93mm', order(Array(30).fill(line.goods_name)))
  expect(pages).toHaveLength(3)
  for (const [place, texts] of pages.entries()) {
    expect(texts).toEqual(expect.arrayContaining(['宏达饮品', '惠民超市', 'XSD20250318005', `第 ${place + 1}/3 页`]))
    // Each row counts 2, so a page with 10 rows must say "20 箱" whatever the other pages hold.
    expect(texts).toContain(`${rowsOn(texts) * 2} 箱`)
    // The grand total and the place to sign belong to the last page only; `place` counts from 0,
    // so 2 is the third page.
    expect(texts.join().includes('¥85.10')).toBe(place === 2)
    expect(texts.includes('送货人')).toBe(place === 2)
  }
  // Here the sums are those of the whole document: 30 rows of 2 make 60, and a discount of 4.90 is
  // written with a minus sign.
  expect(pages[2]).toEqual(expect.arrayContaining(['60 箱', '90.00', '大写 捌拾伍元壹角', '整单优惠 −4.90', '2685.10']))
})

const LONG = '青柠味无糖苏打气泡水轻享装含咖啡因儿童不宜请在阴凉处存放开盖后尽快饮用'.repeat(2)
test('a long name takes three lines where that costs no page, and numbers go where names would get too little room', () => {
  // Finds the lines of a name as pieces of `LONG`, with the mark of a cut taken off. Pieces of
  // five letters or fewer don't count, so other short texts can't be taken for a name.
  const nameLines = (sheet: string, names: string[]) =>
    pagesOf(sheet, order(names))[0]!.filter((text) => LONG.includes(text.replace('…', '')) && text.length > 5)
  expect(nameLines('a4', [LONG])).toHaveLength(3)
  // Two lines for each of the three names: on this low sheet a third line would cost a page.
  expect(nameLines('d241x93mm', [LONG, LONG, LONG])).toHaveLength(6)

  const hasNumbers = (sheet: string, price: string) => {
    const long = { goods_name: '儿童雨靴防滑水鞋加绒可拆卸', goods_spec: '红色加厚款三件套装' }
    const orders_goods = [{ ...line, ...long, goods_price: price, total_money: price }]
    return pagesOf(sheet, order([], { orders_goods }))[0]!.includes('编号')
  }
  // The same goods lose the column of numbers when a very wide price takes the room, and on the
  // last sheet because its own setting leaves numbers out.
  expect([hasNumbers('a4', '3.00'), hasNumbers('a4', '123456789012.345'), hasNumbers('d190x130mm', '3.00')]).toEqual([
    true,
    false,
    false,
  ])
})

test('texts beside a long name give way to it', () => {
  const orders_goods = ['', '', '330ml×24罐（玻璃瓶装）'].map((goods_spec) => ({
    ...{ ...line, goods_spec, goods_price: '1.50', total_money: '3.00' },
    goods_name: '五常稻花香大米（真空包装）2025年新米东北黑龙江产地直供10kg装',
  }))
  const texts = pagesOf('d190x130mm', order([], { orders_goods }))[0]!
  // The end of each name must still be in one piece and uncut, though one row has a long
  // specification beside it and the others have none.
  expect(texts.filter((text) => text.endsWith('10kg装'))).toHaveLength(3)
})

// Everything is made too long at once: names, remark, telephone, fees, customer and company. This
// runs on each sheet, so a new one is tested as soon as it is added.
test.each(Object.keys(SHEETS))('on %s only names of goods are ever cut', (sheet) => {
  const [remark, telephone] = ['送到3号楼地下室，到了先打电话，不要按门铃', '13857152206/13588012345']
  const fees = ['运费', '上楼搬运费', '叉车装卸'].map((name) => ({ name, value: '12345.00' }))
  const orders_goods = [{ ...line, goods_name: LONG, remark, goods_price: '1.50', total_money: '3.00' }, line]
  const data = order([], { orders_goods, orders_extend_fees: fees })
  Object.assign(data.bizInfo, { telephone, name: '惠民装饰工程有限公司城西项目部第三工程队（地下室）' })
  data.company.name = '宏达五金建材'.repeat(8)
  const texts = pagesOf(sheet, data).flat()
  // A text that ends in the mark of a cut must be the beginning of a piece of `LONG`; any other
  // text that was cut fails here.
  expect(texts.filter((text) => text.endsWith('…')).every((text) => LONG.includes(text.slice(0, -1)))).toBe(true)
  // Joined with nothing between, so a text that was broken into lines is found whole again.
  const all = texts.join('')
  for (const text of [
    remark,
    telephone,
    data.company.name,
    String(data.bizInfo.name),
    '叉车装卸 12345.00',
    '整单优惠 −4.90',
  ]) {
    expect(all).toContain(text)
  }
})

test('gifts and returned goods say so beside what was written of them', () => {
  const marks = [
    { gift: true },
    { gift: true, remark: '送何' },
    { gift: true, remark: '赠品' },
    { biz_type: 'return', remark: '受潮' },
  ]
  const orders_goods = marks.map((mark) => ({
    ...line,
    goods_name: '可乐',
    goods_price: '0.00',
    total_money: '0.00',
    ...mark,
  }))
  const texts = pagesOf('a4', order([], { orders_goods }))[0]!.join()
  for (const text of ['赠品 送何', '退货 受潮']) expect(texts).toContain(text)
  // Four pieces mean that the word stands three times, once for each gift: a remark that already
  // says it doesn't get it twice.
  expect(texts.split('赠品')).toHaveLength(4)
})

test.each(Object.keys(SHEETS))('remark and footer are read to their end on %s, in their own lines', (sheet) => {
  // Each piece has its number and its own end mark, so a lost, doubled or misplaced line shows in
  // the comparison.
  const written = (count: number, word: string) => Array.from({ length: count }, (_, place) => `${word}${place + 1}；`)
  const [remark, footer] = [written(20, '请走后门'), written(14, '货物当面点清')]
  // The two texts use different line ends on purpose; both must break in the same way.
  const data = order(Array(9).fill('冰红茶'), { remark: remark.join('\n') }, { footerText: footer.join('\r\n') })
  const pages = pagesOf(sheet, data)
  expect(pages.flat().filter((text) => text.endsWith('；'))).toEqual([...remark, ...footer])
  for (const [place, texts] of pages.entries()) expect(texts).toContain(`第 ${place + 1}/${pages.length} 页`)
})

test('a document shows what the company has set and what its reader may know', () => {
  const set = {
    showUnSettleAccumulate: false,
    showBizInfo: false,
    showRemark: false,
    title: '宏达送货',
    footerText: '谢谢',
  }
  const [texts] = pagesOf('a4', order(['冰红茶'], {}, set))
  expect(texts).toEqual(expect.arrayContaining(['宏达送货', '谢谢', '惠民超市']))
  // One pattern covers all that was switched off: the balance, contact, telephone, address and
  // remark. The customer's name stays, as tested above.
  expect(texts!.join()).not.toMatch(/2685|欠款|周建国|1385715|解放路|周五/)

  // No line has `total_money`, so columns, totals and balance must all go, even though the order
  // itself still has a sum.
  const [unpriced] = pagesOf('a4', order([], { orders_goods: [line], orders_total_money: '0.00' }))
  expect(unpriced).toContain('2 箱')
  expect(unpriced!.join()).not.toMatch(/单价|金额|合计|欠款|0\.00/)
})
