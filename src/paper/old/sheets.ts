/*
 * Draws orders, receipts and payments as CPCL pages, where each text and rule has its place in
 * dots. OldCpclCommand writes the commands; Page puts texts below each other and keeps y, the
 * height reached so far, which the sheets also move by hand around tables. moneySheet and
 * goodsSheet share head and address and end the page where their content ends, while labelSheet
 * has a fixed height and spreads its rows over several sheets. The command that opens a page is
 * put in last, by setPager, and setPrint has to follow it.
 */
import { constant } from '@/common/constant'
import { toBigMoney } from '@/common/money'
import { formatDate } from '@/common/dates'
import { getTypeName } from '@/common/text'
import type { PrintData, RenderData } from '@/records/print'
import { contactLine, type Party } from '../contact'
import { settledParts } from '../settled'
import { sheetTitle } from '../sheetTitle'
import { ends, fillLine, fillStart, inline, splitText } from '../text'
import {
  counted,
  getOrdersTypeName,
  isAbove0,
  oldColumn,
  settledWord,
  tableRows,
  timesCounted,
  type OldColumn,
  type OldTable,
} from './data'

interface PageSize {
  pageWidth: number
  maxCharLine: number
  charPoint: number
  pageHeight?: number
}
/**
 * Twelve dots a character: 46 × 12 = 552 and 64 × 12 = 768. On x110mm 69 characters take 828 dots,
 * just short of the 830 where framed tables end. A pageHeight marks a label of fixed size.
 */
export const OLD_CPCL_PAGE_SIZES: Record<string, PageSize> = {
  x58mm: { pageWidth: 384, maxCharLine: 32, charPoint: 12 },
  x80mm: { pageWidth: 576, maxCharLine: 48, charPoint: 12 },
  x110mm: { pageWidth: 824, maxCharLine: 69, charPoint: 12 },
  d76x130mm: { pageWidth: 552, maxCharLine: 46, charPoint: 12, pageHeight: 1040 },
  d100x150mm: { pageWidth: 768, maxCharLine: 64, charPoint: 12, pageHeight: 1200 },
}

const ALIGNMENTS = ['LEFT', 'CENTER', 'RIGHT']

/** Dots from row to row, and from line to line within one. */
interface Spacing {
  row: number
  line: number
}
const FRAMED = { row: 52, line: 28 }
const NARROW = { row: 36, line: 26 }
const LARGE = { row: 58, line: 50 }
/**
 * The first line of a row takes the row distance and each further one the line distance: a framed
 * row of three lines is 52 + 2 × 28 = 108 dots high. Rules and texts are both placed by this, so
 * they stay together.
 */
const heightOf = (lines: readonly string[], { row, line }: Spacing): number => row + line * (lines.length - 1)

/** Writes a page at places in dots, and keeps its texts for the preview. */
class OldCpclCommand {
  readonly lines: string[] = []
  readonly contents: string[] = []
  /** Where the present page begins among the lines. */
  private start = 0

  constructor(readonly page: PageSize) {}

  private add(...parts: unknown[]): void {
    this.lines.push(parts.join(' '))
  }
  /**
   * Goes in front of all that was written since start, because the height of a page may be known
   * only after its layout. It must be called before setPrint, which moves start past this page;
   * later it would open the next one.
   */
  setPager = (height: number): void => void this.lines.splice(this.start, 0, `! 0 200 200 ${height} 1`)
  /**
   * FORM makes the printer feed to the top of the next label. Paper without a pageHeight gets
   * PRINT alone and ends at the height given to setPager.
   */
  setPrint(): void {
    if (this.page.pageHeight) this.add('FORM')
    this.add('PRINT')
    this.start = this.lines.length
  }
  /** How the next texts look: bold, their side, and how many times as large. */
  look(bold: 0 | 1, align: 0 | 1 | 2, [w, h]: [number, number]): void {
    this.add('SETBOLD', bold)
    this.add(ALIGNMENTS[align])
    this.add('SETMAG', w, h)
  }
  setText(text: string, x: number, y: number): void {
    this.add('TEXT', 24, 0, x, y, text)
    this.contents.push(text)
  }
  setLine = (...corners: number[]): void => this.add('LINE', ...corners)
  setBox = (...corners: number[]): void => this.add('BOX', ...corners)
  setQrcode(x: number, y: number, content: string): void {
    this.add('BARCODE QR', x, y, 'M 2 U 6')
    this.add('MA,', content)
    this.add('ENDQR')
    this.contents.push('此处二维码')
  }

  /** Headings in bold, then the rows below each other. */
  private write(rows: readonly string[][], x: number, y: number, spacing: Spacing): void {
    // Bold goes on at row 0 and off at row 1, and stays off for the rest. After headings alone it
    // would stay on, so callers leave out tables without rows.
    for (const [place, lines] of rows.entries()) {
      if (place < 2) this.add('SETBOLD', place ? 0 : 1)
      for (const [index, line] of lines.entries()) this.setText(line, x, y + spacing.line * index)
      y += heightOf(lines, spacing)
    }
  }
  /** With a box around it and lines between. */
  setTable(table: OldTable, { x, y }: { x: number; y: number }): { height: number; width: number } {
    if (!table.headers.length || !table.data.length) return { height: 0, width: 830 }
    const { rows, widths } = tableRows(table, 1, true)
    const heights = rows.map((lines) => heightOf(lines, FRAMED))
    const height = heights.reduce((sum, own) => sum + own, 0)
    this.setBox(x, y, 830, y + height, 2)
    let edge = x + 10
    // A rule follows each column but the last, which the box closes at 830. With x = 5 and a first
    // width of 21, the first rule stands at 5 + 10 + 21 × 12 = 267. The widths must be those that
    // tableRows returns, as it may have moved room between columns.
    for (const width of widths.slice(0, -1)) {
      edge += width * 12
      this.setLine(edge, y, edge, y + height, 2)
    }
    let line = y
    for (const own of heights.slice(0, -1)) {
      line += own
      this.setLine(x, line, 830, line, 2)
    }
    this.write(rows, 10, y + 16, FRAMED)
    return { height, width: 830 }
  }
  /**
   * Starts at the left edge and takes no heed of x; the label drawn with it has x = 0.
   */
  setTable2 = (table: OldTable, { y }: { y: number }): void => this.write(tableRows(table).rows, 0, y, NARROW)
  setTableBig = (table: OldTable, { x, y }: { x: number; y: number }): void =>
    this.write(tableRows(table, 2).rows, x, y, LARGE)
}

export const oldCpclCommand = {
  createNew(pageType: string): OldCpclCommand {
    const page = OLD_CPCL_PAGE_SIZES[pageType]
    if (!page) throw new Error('jpPrinter 参数错误')
    return new OldCpclCommand(page)
  },
}

const rendered = (pageType: string, { lines, contents }: OldCpclCommand): RenderData => ({
  commandData: { type: 'cpcl', data: lines },
  templateData: { pageType, elements: contents },
})

/** Texts below each other on one page; what is too long goes on in the next line. */
class Page {
  readonly command: OldCpclCommand
  constructor(
    readonly pageType: string,
    public y: number,
    readonly step: number,
    readonly x = 0,
    private readonly maxCharLine?: number,
  ) {
    this.command = oldCpclCommand.createNew(pageType)
  }
  /**
   * fontWidth has to match the size set by look, or lines break in the wrong place. Afterwards y
   * is where the next text goes, one step below the last line.
   */
  say(text: string, fontWidth = 1): void {
    const { maxCharLine = this.command.page.maxCharLine } = this
    for (const line of splitText(text, { maxCharLine, fontWidth })) {
      this.command.setText(line, this.x, this.y)
      this.y += this.step
    }
  }
  end(height: number): RenderData {
    this.command.setPager(height)
    this.command.setPrint()
    return rendered(this.pageType, this.command)
  }
}

const SMALL: [number, number] = [0, 0]
const WIDE: [number, number] = [2, 1]

function head(data: PrintData, gap: [number, number]): Page {
  const page = new Page('x110mm', 20, 46)
  page.command.look(1, 1, WIDE)
  page.say(String(data.company.name ?? ''), 2)
  page.command.look(0, 1, gap)
  page.say(`(${getOrdersTypeName(data.ordersType)})`)
  page.command.look(0, 0, SMALL)
  return page
}
function address(page: Page, { telephone, address }: Record<string, any>): void {
  if (telephone) page.say(`联系电话:${telephone}`)
  if (address) page.say(`联系地址:${address}`)
}

/** A receipt or a payment on wide paper. */
export function moneySheet(data: PrintData): RenderData {
  const { ordersType, ordersDetail: orders, bizInfo, company } = data
  const isReceipt = ordersType === 'receipt'
  const word = isReceipt ? '收款' : '付款'
  const page = head(data, [1, 1])
  const day = `日期：${formatDate(orders.orders_date, 'YYYY-MM-DD')}`
  const payer = `${isReceipt ? '名称' : '收款方'}：${bizInfo.name ?? ''}`
  for (const line of ends(payer, day, page.command.page.maxCharLine)) page.say(line)
  if (orders.remark) page.say(`备注：${orders.remark}`)
  const amounts = [`${word}金额`, ` ${orders.actual_money}`, ' （大写）', ` ${toBigMoney(orders.actual_money)}`]
  const debts = ['前期欠款', ` ${orders.prev_unsettle_money}`, ' 累计欠款', ` ${orders.total_unsettle_money}`]
  // The widths 12 + 20 + 12 + 25 fill the 69 characters of x110mm. What stands here as headers is
  // content too, and comes out bold. The leading spaces of a cell are repeated by tableRows on
  // each line it is broken into.
  const table = page.command.setTable(
    {
      headers: [
        oldColumn(`${word}方式`, 12, 'center'),
        oldColumn(` ${orders.account_name ?? ''}`, 20, 'left', 'ellipsis'),
        oldColumn(`${word}类型`, 12, 'center'),
        // The box ends here.
        oldColumn(` ${getTypeName(constant.SETTLE_TYPES, orders.settle_type)}`, 25),
      ],
      data: isReceipt ? [amounts, debts] : [amounts],
    },
    { x: 5, y: page.y },
  )
  page.y += table.height + 26
  if (isAbove0(orders.discount_money)) page.say(`优惠金额：${orders.discount_money}`)
  address(page, company)
  return page.end(page.y + page.step)
}

/**
 * Gives the cells in the order of the columns beside it, since tableRows matches them by place.
 * The number counts from 1.
 */
type Cells = (line: Record<string, any>, number: number) => string[]
const remark = oldColumn('备注', 9, 'center', 'ellipsis')
/** A company's print settings may name one of these. */
const COLUMN_SETS: Record<string, [OldColumn[], Cells]> = {
  A: [
    [
      oldColumn('商品名称', 21, 'left', 'ellipsis'),
      oldColumn('规格', 11, 'center', 'ellipsis'),
      oldColumn('数量', 10, 'center'),
      oldColumn('单价', 9, 'right'),
      oldColumn('小计', 9, 'right'),
      remark,
    ],
    (line) => [line.goods_name, line.goods_spec, counted(line), line.goods_price, line.total_money, line.remark],
  ],
  B: [
    [
      oldColumn('序号', 4, 'center'),
      oldColumn(' 商品名称', 23, 'left', 'ellipsis'),
      oldColumn('单位', 7, 'center'),
      oldColumn('数量', 7, 'center'),
      oldColumn('单价', 9, 'right'),
      oldColumn('小计', 10, 'right'),
      remark,
    ],
    (line, number) => [
      ...[` ${number}`, ` ${line.goods_name}`, line.goods_unit, `x${line.goods_cnt}`],
      ...[line.goods_price, line.total_money, line.remark],
    ],
  ],
  C: [
    [
      oldColumn('商品名称', 26, 'left', 'ellipsis'),
      oldColumn('编号', 16, 'center', 'ellipsis'),
      oldColumn('数量', 8, 'center'),
      oldColumn('单价', 9, 'right'),
      oldColumn('小计', 9, 'right'),
    ],
    (line) => [line.goods_name, line.goods_no, counted(line), line.goods_price, line.total_money],
  ],
  D: [
    [
      oldColumn('序号', 4, 'center'),
      oldColumn(' 商品名称', 22, 'left', 'ellipsis'),
      oldColumn('规格', 13, 'center', 'ellipsis'),
      oldColumn('数量', 9, 'center'),
      oldColumn('单价', 10, 'right'),
      oldColumn('小计', 10, 'right'),
    ],
    (line, number) => [
      ...[` ${number}`, ` ${line.goods_name}`, line.goods_spec, counted(line)],
      ...[line.goods_price, line.total_money],
    ],
  ],
}
const tableOf = ([headers, cells]: [OldColumn[], Cells], lines: readonly object[] = []): OldTable => ({
  headers,
  data: lines.map((line, place) => cells(line, place + 1).map((cell) => String(cell ?? ''))),
})

/** Goods on wide paper. */
export function goodsSheet(data: PrintData): RenderData {
  const { ordersDetail: orders, company, themeSet, printSet } = data
  const party: Party = data.bizInfo
  const page = head(data, SMALL)
  const { command } = page
  const options = { maxCharLine: command.page.maxCharLine }
  const dashes = () => page.say(fillLine('-', options))
  page.say(`单据日期：${orders.orders_date}`)
  page.say(`单据编号：${orders.orders_no}`)
  command.look(0, 0, WIDE)
  page.say(`客户：${party.name ?? ''}`, 2)
  command.look(0, 0, SMALL)
  page.say(contactLine(party, ['联 系 人', '联系电话']))
  if (party.address) page.say(`客户地址：${party.address}`)
  if (orders.remark) page.say(`备注：${orders.remark}`)
  // A setting that is missing or names no set falls back to A.
  const set = COLUMN_SETS[printSet.columnSet] ?? COLUMN_SETS.A!
  page.y += command.setTable(tableOf(set, orders.orders_goods), { x: 5, y: page.y }).height + 10
  page.say(inline(`总数量：${orders.goods_total_count}件`, `商品合计：${orders.goods_total_money}`, options))
  const { orders_discount_money: discount, orders_extend_fee: fee } = orders
  if (isAbove0(discount) || isAbove0(fee)) page.say(inline(`其他费用：${fee}`, `整单优惠：${discount}`, options))
  command.look(0, 2, WIDE)
  page.say(`合计：${orders.orders_total_money}`, 2)
  command.look(0, 0, SMALL)
  // Draws the dashes closer: the step of 46 dots after the total becomes 30.
  page.y -= 16
  dashes()
  const showsDebt = !!themeSet.showUnSettleAccumulate
  if (showsDebt) page.say(`前期欠款：${orders.prev_unsettle_money}`)
  // This sum is put at the right with setText, which leaves y alone, so that the next text shares
  // its height: with y = 546, both stand at 546.
  if (showsDebt) {
    command.look(0, 2, WIDE)
    command.setText(`累计欠款：${orders.total_unsettle_money}`, 0, page.y)
    command.look(0, 0, SMALL)
  }
  for (const part of settledParts(data, [`本单${settledWord(data)}`, '优惠金额'])) page.say(part.join('：'))
  page.y -= 16
  dashes()
  address(page, company)
  const { footer } = printSet as { footer?: { texts?: string[]; link?: string } }
  for (const text of footer?.texts ?? []) page.say(text)
  if (footer?.link) {
    dashes()
    command.setQrcode(300, page.y - 16, footer.link)
    page.y += 224
    command.look(0, 1, SMALL)
    page.say('微 信 支 付')
  }
  return page.end(page.y + page.step)
}

interface LabelLook {
  size: [number, number]
  y: number
  step: number
  x: number
  columns: OldColumn[]
  /** Where the totals stand. */
  bottom: [line: number, total: number, date: number]
}
/**
 * The widths add up to 46 characters on d76x130mm, the whole sheet, and to 60 of 64 on d100x150mm,
 * where x = 32 leaves 16 dots free at the right.
 */
const LABELS: Record<string, LabelLook> = {
  d76x130mm: {
    size: SMALL,
    ...{ y: 16, step: 36, x: 0, bottom: [880, 916, 952] },
    columns: [
      oldColumn('商品名称', 22, 'left', 'ellipsis'),
      oldColumn('数量', 7, 'center'),
      oldColumn('单价', 8, 'right'),
      oldColumn('小计', 9, 'right'),
    ],
  },
  d100x150mm: {
    size: [2, 2],
    ...{ y: 32, step: 48, x: 32, bottom: [1030, 1060, 1116] },
    columns: [
      oldColumn('商品名称', 22, 'left', 'ellipsis'),
      oldColumn('数量', 12),
      oldColumn('单价', 12, 'right'),
      oldColumn('小计', 14, 'right'),
    ],
  },
}

/** A label of fixed height; rows that find no room above its totals go on further ones. */
export function labelSheet(pageType: string, data: PrintData): RenderData {
  const look = LABELS[pageType]!
  const { ordersDetail: orders } = data
  const party: Party = data.bizInfo
  const isBig = look.size[0] > 0
  const width = isBig ? 2 : 1
  // Everything ends where the table does.
  const maxCharLine = look.columns.reduce((sum, { weight }) => sum + weight, 0)
  const page = new Page(pageType, look.y, look.step, look.x, maxCharLine)
  const { command } = page
  const { pageHeight = 0 } = command.page
  const cells: Cells = (line) => [
    ...[line.goods_name, isBig ? timesCounted(line) : `x${line.goods_cnt}`],
    ...[line.goods_price, line.total_money],
  ]
  const { headers, data: rows } = tableOf([look.columns, cells], orders.orders_goods)
  // Measured once for all rows, then used for the part on each sheet. That holds because unframed
  // rows are laid out one by one, whatever their neighbours are, and because width is the same as
  // when the table is drawn. The first height belongs to the headings, so the others go with rows
  // by place.
  const [top = 0, ...heights] = tableRows({ headers, data: rows }, width).rows.map((lines) =>
    heightOf(lines, isBig ? LARGE : NARROW),
  )
  /** How far the rows get on this sheet; one at least, where they have it for themselves. */
  const upTo = (end: number): number => {
    let [y, next] = [page.y + top, drawn]
    while (next < rows.length && (y += heights[next]!) <= end) next++
    return Math.max(next, drawn ? drawn + 1 : 0)
  }
  let drawn = 0

  command.look(0, 0, look.size)
  page.say(`客户：${party.name ?? ''}`, width)
  page.say(contactLine(party, ['联系人', '电话'], isBig ? ' ' : '  '), width)
  command.look(0, 0, SMALL)
  page.say(fillLine('-', { maxCharLine }))
  const [line, total, date] = look.bottom
  const sheets: [rows: string[][], y: number][] = []
  // If the rest does not fit above the totals, rows may fill the sheet to its end, but one is kept
  // back. On d76x130mm with texts of one line, rows start at 16 + 3 × 36 + 36 = 160, and (880 -
  // 160) / 36 = 20 fit above the totals. Of 25 rows, 24 go on the first sheet, down to 1024 of
  // 1040, and one on the second.
  for (;;) {
    // The totals never stand without a row.
    const next = upTo(line) < rows.length ? Math.max(Math.min(upTo(pageHeight), rows.length - 1), upTo(0)) : rows.length
    sheets.push([rows.slice(drawn, next), page.y])
    drawn = next
    if (drawn >= rows.length) break
    // Further sheets have a title in their first line, so the table begins one step below it.
    page.y = look.y + look.step
  }
  // Drawing waits until all sheets are divided, because each title needs their number. page.end
  // closes the sheet before; the first one already holds the customer and the contact.
  for (const [place, [part, y]] of sheets.entries()) {
    if (place) {
      page.end(pageHeight)
      command.look(0, 0, SMALL)
      command.setText(sheetTitle(data, place + 1, sheets.length, maxCharLine), look.x, look.y)
    }
    command.look(0, 0, look.size)
    // A sheet without rows gets no headings either, as with an order without goods.
    if (part.length) command[isBig ? 'setTableBig' : 'setTable2']({ headers, data: part }, { x: look.x, y })
  }
  command.look(0, 0, SMALL)
  // Reached once, on the last sheet. The totals stand at fixed heights, however few rows are above
  // them.
  command.setText(fillLine('-', { maxCharLine }), look.x, line)
  command.look(0, 0, isBig ? look.size : WIDE)
  command.setText(fillStart(`合计：${orders.orders_total_money}`, ' ', { maxCharLine, fontWidth: 2 }), look.x, total)
  command.look(0, 0, look.size)
  command.setText(fillStart(`日期：${orders.orders_date}`, ' ', { maxCharLine, fontWidth: width }), look.x, date)
  return page.end(pageHeight)
}
