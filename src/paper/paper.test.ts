/*
 * Checks the text helpers against small tables of cases first, then lays out whole documents and
 * compares what comes out with the expected paper. The document tests share one path: view gives
 * an order with its money in cents, ordersDataFormatter turns it into print data, and
 * PrinterTemplate or oldTemplate lays that out. What printed hands back is plain text, so
 * snapshots read like the paper itself. Widths are counted in columns, of which a Chinese
 * character takes two and a digit one.
 */
import { expect, test } from 'vitest'
import type { OrdersType } from '@/records/orders'
import type { OrdersViewData, PrintPanel } from '@/records/print'
import { harmless } from './bind'
import { barsOf } from './code128'
import { joinCells, layColumns, lendRoom, rowLines, rowParts } from './columns'
import { ordersDataFormatter } from './document'
import { encode } from './gb18030'
import { oldTemplate } from './old/oldTemplate'
import { PrinterTemplate } from './template'
import { pasters, tags } from './templates/labels'
import { tickets } from './templates/tickets'
import { fillAround, fillEllipsisText, getStringWidth, inline, splitText } from './text'
import { unbroken } from './words'

// A word moves to the next line whole: at 20 columns nine Chinese characters take 18, so 550ml
// goes below. A number is torn where it is longer than a line itself, as the 23 digits at 12
// columns. The comma may not begin a line, so 12345， moves as one although 12345 alone would still
// fit. At a width of 1 a character that takes two still gets its line, and the emoji's two code
// units stay together.
test.each<[string, number, string[]]>([
  ['可乐', 32, ['可乐']],
  ['农夫山泉饮用天然水550ml', 20, ['农夫山泉饮用天然水', '550ml']],
  ['散装大米（东北）', 14, ['散装大米', '（东北）']],
  ['镀锌管弯头DN40 1 1/2寸', 21, ['镀锌管弯头DN40', '1 1/2寸']],
  ['内丝三通镀锌25×1/2', 16, ['内丝三通镀锌', '25×1/2']],
  ['每箱共装24瓶', 10, ['每箱共装', '24瓶']],
  ['农夫山泉矿泉水', 12, ['农夫山泉矿', '泉水']],
  ['电话13857152206/13588012345', 16, ['电话13857152206/', '13588012345']],
  ['电话138****8000、0571-****1066', 26, ['电话138****8000、', '0571-****1066']],
  ['条码6901234567890大米', 14, ['条码', '6901234567890', '大米']],
  ['iPhone 17 Pro Max（含壳）', 13, ['iPhone 17 Pro', 'Max（含壳）']],
  ['电话05718812345678901234567', 12, ['电话05718812', '345678901234', '567']],
  ['联系人：周建国  电话：188 6715 4012', 32, ['联系人：周建国', '电话：188 6715 4012']],
  ['收款金额：0.00    预收抵扣：495.00', 32, ['收款金额：0.00', '预收抵扣：495.00']],
  ['共收货12345，已清', 12, ['共收货', '12345，已清']],
  ['联系人：周建国  ', 14, ['联系人：周建国']],
  ['奶糖😀', 1, ['奶', '糖', '😀']],
  ['', 10, []],
])('“%s” in %i columns', (text, maxCharLine, lines) => expect(splitText(text, { maxCharLine })).toEqual(lines))

// The invisible marks are made visible: ~ is the word joiner, which forbids a break, and | the
// zero-width space, which allows one. Between two telephone numbers the slash stays with the first
// and a break may follow; within 1/2 it is joined on both sides.
test('whoever breaks lines by himself keeps words whole, too', () =>
  expect(
    unbroken('电话0571-88123456/13588012345，接头25×1/2寸').replaceAll('\u2060', '~').replaceAll('\u200b', '|'),
  ).toBe('电话0571~-~88123456~/|13588012345，接头25~×~1~/~2~寸'))

test('short texts are set to the ends of a line, into its middle, or cut', () => {
  const options = { maxCharLine: 16 }
  // The texts take 7 and 10 of 24 columns, which leaves 7 blanks between them.
  expect(inline('数量：3', '金额：1.50', { maxCharLine: 24 })).toBe('数量：3       金额：1.50')
  expect(fillAround('收款单', ' ', options)).toBe('     收款单     ')
  // Four characters take 8 of the 9 columns, and a single dot fills the last.
  expect(fillEllipsisText('商品名称很长很长', { maxCharLine: 9 })).toBe('商品名称.')
})

// The widths add up to 39 before and after, and the quantity keeps its 12 because the callback
// leaves place 2 out. A name of 18 columns grows to 20; the one of 26 would need more, but the
// empty column stops at 6, where its heading of 4 still fits.
test('names take what an empty column leaves free, and no more than they need', () => {
  const lent = (name: string) =>
    lendRoom(
      [17, 10, 12],
      [
        ['商品名称', '规格', '数量'],
        [name, '', '1袋'],
      ],
      (place) => place < 2,
    )
  expect([lent('大米'), lent('东北长粒香大米 5kg'), lent('五常稻花香大米（真空包装）')]).toEqual([
    [17, 10, 12],
    [20, 7, 12],
    [21, 6, 12],
  ])
})

// Half an amount would be another one.
test.each<[string[], string[]]>([
  [['大米', '4袋', '10.50', '42.00'], ['大米           4袋  10.50  42.00']],
  [['大米', '1234.56公斤', '58.8', '72592.128'], ['大米 1234.56公斤  58.8 72592.128']],
  [
    ['散装花生米', '12.345公斤', '13.8', '170.361'],
    ['散装花生米', '       12.345公斤   13.8 170.361'],
  ],
  [
    ['大米', '1250.5公斤', '118.85', '148621.925'],
    ['大米', '    1250.5公斤 118.85 148621.925'],
  ],
  [
    ['大米', '1234567.891公斤', '1118.85', '1381296084.86'],
    ['大米', '  1234567.891公斤 1118.85', '                   1381296084.86'],
  ],
])('on a label figures stay whole: %j', (row, lines) => {
  // The widths are wishes that add up to 32. 1234.56公斤 needs 11 columns instead of 6 and takes
  // them from the name; where the name can't spare them, the figures go on a line below, and a sum
  // that still finds no room gets a third.
  const parts = rowParts(row, [12, 6, 7, 7], (place) => place > 0)
  const alignOf = (place: number) => (place ? 'right' : 'left')
  // joinCells takes a list of lines for each cell, and here a cell has one line.
  const cells = ({ texts }: { texts: readonly string[] }) => texts.map((text) => [text])
  expect(parts.flatMap((part) => joinCells(cells(part), part.widths, alignOf).map((line) => line.trimEnd()))).toEqual(
    lines,
  )
})

/**
 * Shared by the two tests below: one fixed column, and two that divide the remaining width
 * equally.
 */
const columns = [
  { name: 'goods_name', label: '品名', width: 10, overflow: 'auto' },
  { name: 'goods_cnt', label: '数量', align: 'right', flex: 1 },
  { name: 'total_money', label: '金额', align: 'right', flex: 1 },
]
test('columns share what fixed ones leave, and the last one takes the rest', () => {
  // 32 less 10 leaves 22, so 11 for both; of 31 the odd column goes to the last, 10 and 11.
  const widths = (total: number) => layColumns(columns, total, 'width').map((column) => column.columns)
  expect([widths(32), widths(31)]).toEqual([
    [10, 11, 11],
    [10, 10, 11],
  ])
})
// A name of 18 columns does not fit its 10, so the figures go below it. A sum of 12 columns takes
// room from its neighbours while the whole row fits into 32; 18 and 16 together no longer do, so
// they stand on separate lines.
test.each<[string[], string[]]>([
  [['可乐', '3', '10.50'], ['可乐                3      10.50']],
  [
    ['农夫山泉饮用天然水', '24', '1200.00'],
    ['农夫山泉饮用天然水', '                   24    1200.00'],
  ],
  // Figures never touch each other, however large.
  [['可乐', '12345.678', '123456789.00'], ['可乐      12345.678 123456789.00']],
  [
    ['散装大米', '12345.678公斤', '123456789.00'],
    ['散装大米', '      12345.678公斤 123456789.00'],
  ],
  [
    ['可乐', '1234567890.123公斤', '1234567890123.00'],
    ['可乐', '   1234567890.123公斤', '                1234567890123.00'],
  ],
])('a row of %j', (texts, lines) =>
  expect(rowLines(layColumns(columns, 32, 'width'), texts).map(({ text }) => text)).toEqual(lines),
)

// A control character is dropped and a line end becomes a blank. Replacements must not change a
// figure: 5⑫ gets a blank, since 512 would be another number, and 1½ becomes 1 1/2, not 11/2. With
// markup on, a "<" before a letter or slash turns full-width so that it can't begin a tag, while
// one before a blank stays.
test.each([
  ['三点前\u001b@送到\n后门', '三点前@送到 后门'],
  ['10×20 é 37°C ½', '10x20 e 37℃ 1/2'],
  ['奶糖😀𠮷', '奶糖\u3000\u3000'],
  ['⼤⽶\u200b 5㎥ 2㎖ 10✕20 ∅6 52° e\u0301', '大米 5m3 2ml 10x20 φ6 52度 e'],
  ['5⑫', '5 12'],
  ['a < b <CUT> </QR>', 'a < b ＜CUT> ＜/QR>'],
  ['弯头1½寸 ¾寸 −18℃ Ø8', '弯头1 1/2寸 3/4寸 -18℃ φ8'],
])('%j can be printed', (text, printed) => expect(harmless(text, { markup: true })).toBe(printed))

test('every character that is printed has the bytes that printers know', () => {
  const text = '商行￥€㎏ A1'
  expect(new TextDecoder('gb18030').decode(Uint8Array.from(encode(text)))).toBe(text)
  // Half of a surrogate pair is no character and has no bytes, so encode throws instead of
  // printing something else.
  expect(() => encode('\ud83d')).toThrow('解析字符异常')
})

// Whole documents ------------------------------------------------------------------------------------------------------

const goods = (name: string, count: number, price: number, more = {}) => ({
  ...{ goods_name: name, goods_cnt: count, goods_price: price, total_money: count * price, goods_unit: '袋' },
  ...{ goods_no: '6930001', goods_spec: '', remark: '' },
  ...more,
})
/**
 * Money is in cents, and the sums agree: 7000 + 2850 + 0 are 9850, and with 500 added and 50 taken
 * off 10300. What more brings replaces fields of the order without working out the totals again,
 * so a test with other goods still has these sums.
 */
const view = (more: object = {}, printSet: object = {}): OrdersViewData => ({
  company: { name: '宏达粮油商行', telephone: '0571-88123456', address: '解放路118号', logoUrl: '' },
  bizInfo: { name: '惠民超市', contact: '周建国', telephone: '13857152206', address: '菜市场东门' },
  orders: {
    orders_no: 'XSD20270102001',
    orders_date: new Date(2027, 0, 2, 9, 30).getTime(),
    create_uname: '陈晓梅',
    remark: '月底结',
    orders_goods: [
      goods('大米5kg', 2, 3500),
      goods('农夫山泉饮用天然水550ml×24瓶整箱装', 1, 2850, { goods_unit: '箱' }),
      goods('纸巾', 1, 0, { gift: true, remark: '赠品' }),
    ],
    goods_total_count: 4,
    goods_total_money: 9850,
    orders_extend_fee: 500,
    orders_discount_money: 50,
    orders_total_money: 10300,
    settle_money: 5000,
    total_unsettle_money: 25300,
    ...more,
  },
  printSet,
  paintSet: {},
})

/**
 * The text of an element stands in one of three places: content, contents, or for a table the
 * content of its children.
 */
interface Laid {
  content?: string
  contents?: string[]
  children?: Laid[]
  visible?: boolean
  type: string
}
/** What stands on the paper, line by line. */
const readable = (elements: readonly Laid[]): string =>
  elements
    .filter(({ visible, type }) => visible !== false && type !== 'cmd')
    .flatMap(({ content, contents, children, type }) =>
      type === 'table' ? children!.map((row) => row.content) : (contents ?? [content]),
    )
    .filter((line) => line !== undefined)
    .join('\n')

async function printed(template: PrintPanel, kind: OrdersType, data = view()): Promise<string> {
  const [page] = await new PrinterTemplate({ template }).getData(ordersDataFormatter.formatOrders(kind, data))
  const { commandData, templateData } = page!
  // ESC commands are not compared as text, so the laid elements are read instead. The line ends
  // around the result match the way inline snapshots are written.
  if (commandData.type === 'esc') return `\n${readable(templateData.elements as Laid[])}\n`
  return `\n${(commandData.data as string[]).join('\n')}\n`
}

test('a sale on paper of 58 mm', async () => {
  // Blanks at the end of a line, as after 惠民超市, belong to the snapshot; an editor that trims them
  // makes the test fail.
  expect(await printed(tickets.x58mmV2!, 'sales')).toMatchInlineSnapshot(`
    "
    宏达粮油商行
    (销售单)
    XSD20270102001
    日期：2027-01-02 09:30:00
    --------------------------------
    客户：惠民超市  
    联系人：周建国
    电话：13857152206
    地址：菜市场东门
    ================================
    品名     数量     单价      金额
    大米5kg
                2    35.00     70.00
    农夫山泉饮用天然水550mlx24瓶整
    箱装
                1    28.50     28.50
    [赠]纸巾
                1     0.00      0.00
    ================================
    数量：4              金额：98.50
    订单费用：5.00
    整单优惠：0.50
    合计：103.00
    收款金额：50.00  
    备注：月底结
    --------------------------------
    电话：0571-88123456
    地址：解放路118号

    "
  `)
})

test('one “10斤装” is nowhere 110', async () => {
  const orders_goods = [goods('大米', 1, 5800, { goods_unit: '10斤装' })]
  const data = view({ orders_goods }, { fieldItems: ['goods_unit'] })
  const ordersData = ordersDataFormatter.formatOrders('sales', data)
  const olds = ['x58mm', 'x110mm', 'd100x150mm'].map((templateId) =>
    oldTemplate
      .buildRenderData({ templateId, ordersType: 'sales', ordersData })!
      .renderDatas[0]!.templateData.elements!.join(),
  )
  const news = await Promise.all(
    [tickets.x58mmV2!, tickets.fe58mm!, pasters.d76x130mmV2!].map((template) => printed(template, 'sales', data)),
  )
  // Count and unit side by side would read 110斤装. The character before the 1 may be neither a
  // digit nor an x, so x1x10斤装 fails as well.
  for (const text of [...olds, ...news]) expect(text).toMatch(/[^x\d]1x10斤装/)
})

test.each(['fe58mm', 'xh58mm'])('on %s lines end where the preview has them end', async (id) => {
  const text = await printed(tickets[id]!, 'sales', view({ remark: '送到工地后门老李收弯头1½寸' }))
  // Tags are taken out and line ends kept, which shows where the layout itself broke the remark:
  // 1½寸 has become 1 1/2寸 and moves down whole.
  expect(text.replace(/<[^>]*>/g, '')).toContain('老李收弯头\n1 1/2寸\n')
})

test('a receipt on paper of 58 mm, and its amount in words where there is room', async () => {
  const data = view({ settle_type: 10, actual_money: 10300, account_name: '微信', discount_money: 500 })
  expect(await printed(tickets.x110mmReceipt!, 'receipt', data)).toContain('壹佰零叁元')
  expect(await printed(tickets.x58mmReceipt!, 'receipt', data)).toMatchInlineSnapshot(`
    "
    宏达粮油商行
    (收款单)
    单号：XSD20270102001
    日期：2027-01-02 09:30:00
    --------------------------------
    付款方：惠民超市
    收款金额：103.00
    优惠金额：5.00
    收款账户：微信
    备注：月底结
    --------------------------------
    电话：0571-88123456
    地址：解放路118号

    "
  `)
})

test('a delivery note on a label', async () => {
  // The label is 1040 dots high, 130 mm at 8 dots each. Rows are 36 dots apart, the second line of
  // a name 24. The closing rule stands at 880 however few rows there are. The date has 25 columns
  // of 12 dots, so from 252 it ends at 552, where the 46 dashes end.
  expect(await printed(pasters.d76x130mmV2!, 'sales')).toMatchInlineSnapshot(`
    "
    ! 0 200 200 1040 1
    LEFT
    SETBOLD 0
    UNDERLINE OFF
    SETMAG 1 2
    TEXT 24 0 0 0 客户：惠民超市
    SETMAG 1 1
    TEXT 24 0 0 60 联系人：周建国  联系电话：13857152206
    TEXT 24 0 0 96 联系地址：菜市场东门
    SETMAG 0 0
    TEXT 24 0 0 132 ----------------------------------------------
    SETMAG 1 1
    SETBOLD 1
    TEXT 24 0 0 174 商品名称               数量     单价      小计
    SETBOLD 0
    TEXT 24 0 0 210 大米5kg                   2    35.00     70.00
    TEXT 24 0 0 246 农夫山泉饮用天然水        1    28.50     28.50
    TEXT 24 0 0 270 550mlx24瓶整箱装
    TEXT 24 0 0 306 [赠]纸巾                  1     0.00      0.00
    SETMAG 0 0
    TEXT 24 0 0 880 ----------------------------------------------
    SETMAG 2 1
    TEXT 24 0 264 916 合计：103.00
    SETMAG 1 1
    TEXT 24 0 252 952 日期：2027-01-02 09:30:00
    FORM
    PRINT
    "
  `)
})

test('a label with the number of an order', async () => {
  const data = view({ orders_no: 'A"1"' })
  // Quotes are written as \["] because a bare one would end the string. The label is 400 dots
  // wide; the code of 79 bars at 2 dots takes 158, and half of what remains is 121. The number
  // below takes 48 dots and starts at 176.
  expect(await printed(tags.t50x30mm!, 'sales', data)).toMatchInlineSnapshot(`
    "
    SIZE 50 mm, 30 mm
    GAP 2 mm
    DIRECTION 1
    CLS
    BARCODE 121,0,"128",60,0,0,2,4,"A\\["]1\\["]"
    TEXT 176,66,"TST24.BF2",0,1,1,"A\\["]1\\["]"
    TEXT 0,90,"TST24.BF2",0,1,1,"日期：2027-01-02 09:30:00"
    PRINT 1,1
    "
  `)
})

test('the older layout goes on as it was', () => {
  const ordersData = ordersDataFormatter.formatOrders('sales', view())
  const [page] = oldTemplate.buildRenderData({ templateId: 'x58mm', ordersType: 'sales', ordersData })!.renderDatas
  // The older layout gives its elements as ready lines of text, hence the cast.
  expect(`\n${(page!.templateData.elements as unknown as string[]).join('\n')}\n`).toMatchInlineSnapshot(`
    "
    宏达粮油商行
     
    (销售单)
    时间：2027-01-02 09:30:00
    单号：XSD20270102001
    客户：惠民超市
    联系人：周建国  
    电话：13857152206
    地址：菜市场东门
    --------------------------------
    品名       数量    单价     小计
    大米5kg    x2袋   35.00    70.00
    农夫山泉饮用天然水550mlx24瓶整
    箱装
               x1箱   28.50    28.50
    [赠]纸巾   x1袋    0.00     0.00
    --------------------------------
    数量：4件        商品合计：98.50
    费用：5.00        整单优惠：0.50
    --------------------------------
    合计：103.00
    收款：50.00
    备注：
    月底结
    --------------------------------
     
    客户签名：
    --------------------------------
    宏达粮油商行
    电话:0571-88123456
    地址:解放路118号
     
     
    "
  `)
})

test.each(['d76x130mmV2', 'd100x150mmV2', 'd76x130mm', 'd100x150mm'])(
  'on labels %s rows that find no room go on a further one, and the total follows the last',
  async (id) => {
    const orders_goods = Array.from({ length: 60 }, (_, place) => goods(`商品${place}`, 1, 100))
    const ordersData = ordersDataFormatter.formatOrders('sales', view({ orders_goods }))
    const old = oldTemplate.buildRenderData({ templateId: id, ordersType: 'sales', ordersData })
    // Ids that oldTemplate knows are tested with it; for the others it yields nothing and the
    // newer template takes over.
    const [page] = old?.renderDatas ?? (await new PrinterTemplate({ template: pasters[id]! }).getData(ordersData))
    const text = (page!.commandData.data as string[]).join('\n')
    // Further labels stand among the commands of the same page, and a line beginning with "! "
    // opens one.
    const labels = text.match(/^! /gm)!.length
    expect(labels).toBeGreaterThan(1)
    expect(text.match(/^FORM\nPRINT$/gm)).toHaveLength(labels)
    // Equal lists mean that no row is lost, doubled or out of order where one label ends and the
    // next begins.
    expect(text.match(/商品\d+/g)).toEqual(orders_goods.map(({ goods_name }) => goods_name))
    expect(text.indexOf('合计')).toBeGreaterThan(text.indexOf('商品59'))
    expect(text).toMatch(/惠民超市 +XSD20270102001 +2\/\d\n/)
  },
)

test.each(['d100x150mmV2', 'd100x150mm'])(
  'on labels %s nothing ends beside the page, and no code is torn',
  async (id) => {
    const more = { goods_no: '6901234567890', goods_unit: '24罐/箱' }
    // The second article has a number for its name, so a long number is tried in the name column
    // too.
    const orders_goods = [goods('可口可乐330ml罐装', 120, 123456, more), goods('6901234567890', 1, 4200)]
    const data = view({ orders_goods }, { fieldItems: ['goods_no', 'goods_unit'] })
    Object.assign(data.bizInfo!, { telephone: '13857152206/13588012345', name: '惠民装饰工程有限公司（城西店）' })
    const ordersData = ordersDataFormatter.formatOrders('sales', data)
    const old = oldTemplate.buildRenderData({ templateId: id, ordersType: 'sales', ordersData })
    const [page] = old?.renderDatas ?? (await new PrinterTemplate({ template: pasters[id]! }).getData(ordersData))
    const lines = page!.commandData.data as string[]
    let scale = 1
    const ends = lines.map((line) => {
      const [word, x, , left, , ...text] = line.split(' ')
      // The size holds until the next SETMAG, so it is carried from line to line; SETMAG 0 counts
      // as single size.
      if (word === 'SETMAG') scale = Number(x) || 1
      // At double size 合计：103.00 from 264 ends at 264 + 12 × 2 × 12 = 552.
      return word === 'TEXT' ? Number(left) + 12 * scale * getStringWidth(text.join(' ').trimEnd()) : 0
    })
    expect(Math.max(...ends)).toBeLessThanOrEqual(768)
    // The lines are joined by line ends, so a number broken over two of them would not be found.
    for (const number of ['6901234567890', '13857152206', '13588012345']) expect(lines.join('\n')).toContain(number)
  },
)

// A symbol is 11 bars wide and the stop 13. In 128 digits go in pairs: start, X, S, D, 2, a
// switch, five pairs, check and stop are 13 symbols, 13 × 11 + 2 = 145. 128M has no pairs here: 17
// symbols, 189. Five digits between letters save nothing, as the switches cost as much.
test.each([
  ['XSD20270102001', '128', 145],
  ['XSD20270102001', '128M', 189],
  ['6901234567890', '128', 123],
  ['AB12345CD', '128', 134],
])('%s as a code of the kind %s is %i bars wide', (text, kind, bars) => expect(barsOf(text, kind)).toBe(bars))

test('weighed goods keep their name on the older layouts, and a remark is read to its end', () => {
  // The total is set by hand, far above count times price, to leave the row no room for the name.
  const orders_goods = [
    goods('散装大米', 12.345, 680, { goods_unit: '公斤', total_money: 100_000_000, remark: '送到后门仓库，轻放' }),
  ]
  const ordersData = ordersDataFormatter.formatOrders('sales', view({ orders_goods }))
  const texts = (templateId: string) =>
    oldTemplate.buildRenderData({ templateId, ordersType: 'sales', ordersData })!.renderDatas[0]!.templateData
      .elements as unknown as string[]
  expect(texts('x58mm')).toEqual(expect.arrayContaining(['散装大米', '  x12.345公斤    6.80 1000000.00']))
  // The last word of each line, joined, puts a remark together again that was broken over several
  // lines.
  const lastColumn = texts('x110mm').map((line) => line.trim().split(/\s+/).at(-1))
  expect(lastColumn.join('')).toContain('送到后门仓库，轻放')
})

test.each(['x58mm', 'x80mm', 'x110mm', 'd76x130mm', 'd100x150mm'])('%s hides telephone numbers, too', (templateId) => {
  // Company and order are nearly empty, so this also shows that the older layouts get by without
  // those fields.
  const ordersData = ordersDataFormatter.formatOrders('sales', {
    ...{ company: {}, bizInfo: { name: '惠民超市', telephone: '13857152206' }, orders: { orders_goods: [] } },
    printSet: { showRecrecy: true },
  } as unknown as OrdersViewData)
  const [page] = oldTemplate.buildRenderData({ templateId, ordersType: 'sales', ordersData })!.renderDatas
  expect(page!.templateData.elements!.join()).toContain('138****2206')
})
