/*
 * Lays out an order as ESC commands for narrow paper. goodsReceipt goes from the company's name at
 * the top to its address at the bottom through one OldEscCommand, whose calls write commands and
 * preview lines side by side. The order of calls is therefore the order on paper, and a look such
 * as bold or size holds for what follows until it is set back.
 */
import type { PrintData, RenderData } from '@/records/print'
import { EscCommand } from '../commands/esc'
import { rowLines } from '../columns'
import type { Party } from '../contact'
import { fillLine, fillTextOverflow, inline, splitText } from '../text'
import { getOrdersTypeName, isAbove0, oldColumn, settledWord, timesCounted, type OldTable } from './data'

/**
 * At 12 dots a character the two narrow papers are exactly full: 32 × 12 = 384 and 48 × 12 = 576.
 */
export const OLD_ESC_PAGE_SIZES: Record<string, { pageWidth: number; maxCharLine: number; charPoint: number }> = {
  x58mm: { pageWidth: 384, maxCharLine: 32, charPoint: 12 },
  x80mm: { pageWidth: 576, maxCharLine: 48, charPoint: 12 },
  x110mm: { pageWidth: 824, maxCharLine: 68, charPoint: 12 },
}

/** Writes a receipt line by line, and keeps the lines for the preview. */
export class OldEscCommand extends EscCommand {
  readonly contents: string[] = []
  /**
   * Text written since the last line ended. Several calls of text() may make up one printed line,
   * and the preview gets it in one piece from finish().
   */
  private pending = ''

  constructor(readonly maxCharLine: number) {
    super()
  }
  private finish(): void {
    this.contents.push(this.pending)
    this.pending = ''
  }

  text(text: string): this {
    this.pending += text
    return this.add('setText', text)
  }
  /** What is longer than the paper goes on below. */
  line(text: string, fontWidth = 1): this {
    for (const part of splitText(text, { maxCharLine: this.maxCharLine, fontWidth })) {
      this.text(part).add('setPrint')
      this.finish()
    }
    return this
  }
  /**
   * Also closes the line that text() has begun, so no line() is needed between them. However many
   * rows are fed, the preview gets a single blank entry for them.
   */
  feed(rows: number): this {
    this.add('setPrintAndFeedRow', rows)
    this.contents.push(' ')
    this.finish()
    return this
  }
  /**
   * ESC E heeds only the lowest bit of n: 1 and 5 both turn bold on, 0 turns it off.
   */
  bold = (n: number): this => this.add('setCommand', [27, 69, n])
  align = (n: 0 | 1 | 2): this => this.add('setCommand', [27, 97, n])
  size = (n: number): this => this.add('setCharacterSize', n)

  /**
   * Without goods nothing is printed, not even the headings. Only the first column's textOverflow
   * counts here: with "ellipsis" a name is cut to the column's width before its row is laid out,
   * otherwise it is handed over whole.
   */
  setTable({ headers, data }: OldTable): void {
    if (!headers.length || !data.length) return
    const columns = headers.map(({ weight, textAlign: align }) => ({ columns: weight, align }))
    const [name] = headers
    const overflow = name!.textOverflow === 'ellipsis' ? 'ellipsis' : 'auto'
    const row = (cells: string[], isHeader = false) => {
      const [first, ...others] = columns
      for (const { text } of rowLines([{ ...first!, ...(!isHeader && { overflow }) }, ...others], cells))
        this.line(text)
    }
    this.add('init').bold(5)
    row(
      headers.map(({ text }) => text),
      true,
    )
    this.bold(0)
    for (const [first = '', ...cells] of data) {
      row([
        overflow === 'auto' ? first : fillTextOverflow(first, overflow, { maxCharLine: name!.weight }).text,
        ...cells,
      ])
    }
  }
}

export const oldEscCommand = {
  createNew(pageType: string): OldEscCommand {
    const page = OLD_ESC_PAGE_SIZES[pageType]
    if (!page) throw new Error('jpPrinter 参数错误')
    return new OldEscCommand(page.maxCharLine)
  },
  /** Asks a printer how it is. */
  Query: (n: number): number[] => [16, 4, n],
}

/**
 * Goes with a fontWidth of 2 in line(). Without that, splitText would break the text as if its
 * letters were small, and the lines would be too long for the paper.
 */
const DOUBLE = 16

/**
 * The widths fill the line: 8 + 7 + 8 + 9 = 32 on x58mm, and 20 + 8 + 10 + 10 = 48 otherwise. If
 * one column grows, another has to shrink.
 */
const columns = (pageType: string, textOverflow: 'wrap' | 'ellipsis') =>
  pageType === 'x58mm'
    ? [
        oldColumn('品名', 8, 'left', textOverflow),
        oldColumn('数量', 7, 'right'),
        oldColumn('单价', 8, 'right'),
        oldColumn('小计', 9, 'right'),
      ]
    : [
        oldColumn('商品名称', 20, 'left', textOverflow),
        oldColumn('数量', 8, 'right'),
        oldColumn('单价', 10, 'right'),
        oldColumn('小计', 10, 'right'),
      ]

/** The receipt of a sale or a return on 58 or 80 mm paper. */
export function goodsReceipt(pageType: string, data: PrintData): RenderData {
  const { ordersType, ordersDetail: orders, company, printSet } = data
  const party: Party = data.bizInfo
  const command = oldEscCommand.createNew(pageType)
  const options = { maxCharLine: command.maxCharLine }
  const dashes = () => command.line(fillLine('-', options))

  command
    .add('init')
    .bold(1)
    .size(DOUBLE)
    .align(1)
    .line(String(company.name ?? ''), 2)
  command.bold(0).size(0).align(1).add('setAbsolutePrintPosition', 0)
  command.text(`(${getOrdersTypeName(ordersType)})`).feed(1)
  command.add('init').align(0).line(`时间：${orders.orders_date}`)
  command.align(0).line(`单号：${orders.orders_no}`)
  command
    .bold(5)
    .size(DOUBLE)
    .align(0)
    .line(`客户：${party.name ?? ''}`, 2)
    .bold(0)
    .size(0)
  if (party.contact) command.line(`联系人：${party.contact}  `)
  if (party.telephone) command.line(`电话：${party.telephone}`)
  if (party.address) command.align(0).line(`地址：${party.address}`)
  dashes()
  command.setTable({
    headers: columns(pageType, printSet.textOverflow ?? 'wrap'),
    data: (orders.orders_goods ?? []).map((line) => [
      line.goods_name + (line.goods_spec ? `(${line.goods_spec})` : ''),
      timesCounted(line),
      String(line.goods_price ?? ''),
      String(line.total_money ?? ''),
    ]),
  })
  command.align(0)
  dashes()
  command.line(inline(`数量：${orders.goods_total_count}件`, `商品合计：${orders.goods_total_money}`, options))
  const { orders_discount_money: discount, orders_extend_fee: fee } = orders
  // A missing amount is not above 0. One of the two is enough to print both on a shared line, and
  // kinds other than sales never show them.
  if (ordersType === 'sales' && (isAbove0(discount) || isAbove0(fee))) {
    command.line(inline(`费用：${fee}`, `整单优惠：${discount}`, options))
  }
  dashes()
  command.bold(5).align(2).size(DOUBLE).line(`合计：${orders.orders_total_money}`, 2).add('init')
  command
    .add('setAbsolutePrintPosition', 0)
    .bold(5)
    .line(`${settledWord(data)}：${orders.settle_money}`)
  command.bold(0).line('备注：')
  if (orders.remark) command.bold(1).size(DOUBLE).line(String(orders.remark), 2)
  command.bold(0).size(0)
  dashes()
  command.text('客户签名：').feed(2)
  dashes()
  command
    .bold(0)
    .align(1)
    .line(String(company.name ?? ''))
    .bold(0)
  if (company.telephone) command.line(`电话:${company.telephone}`)
  if (company.address) command.line(`地址:${company.address}`)
  command.text(' ').feed(2).add('setPrint')
  return { commandData: command.getData(), templateData: { pageType, elements: command.contents } }
}
