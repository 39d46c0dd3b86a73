/*
 * Builds what stands below the goods: sums, money, remark, footer and the place to sign.
 * `bottomOf` is given a height and shares it out in a fixed order, first the sums and the signing,
 * then the remark, and last the footer. What finds no room is handed back as lines, already broken
 * to a width, for the pages behind. `sumRow` makes each row of the totals and also the sums of
 * single pages, so both line up with the same columns.
 */
import { Decimal } from 'decimal.js'
import { toBigMoney } from '@/common/money'
import { countText } from '@/common/orders/texts'
import type { Css, PainterNode } from '@/records/board'
import type { PrintData } from '@/records/print'
import { settledParts } from '../settled'
import type { LaidColumn } from './columns'
import type { Paper } from './paper'
import { figureCss, rowHeight, rowOf } from './table'
import { BOLD, box, fitLines, lineAt, lineOf, paragraphs, px, widthOf } from './text'

export interface Part {
  height: number
  node: PainterNode
}
const GAP = '    '

/**
 * Missing, empty and unreadable values count as 0, so one bad line can't turn a whole sum into
 * NaN.
 */
const number = (value: unknown): Decimal => new Decimal(Number(value) || 0)

/** "278 箱" and "6 瓶": what a driver counts. */
export function countsOf(lines: readonly Record<string, any>[]): string[] {
  // Units keep the order in which they first appear, and decimals are added exactly: 0.1 and 0.2
  // make 0.3. Goods without a unit are counted together.
  const counts = new Map<string, Decimal>()
  for (const { goods_unit = '', goods_cnt } of lines) {
    counts.set(goods_unit, (counts.get(goods_unit) ?? number(0)).plus(number(goods_cnt)))
  }
  return [...counts].map(([unit, count]) => countText(String(count), unit, ' ').trim())
}
/**
 * Has two decimals in every case: "0.00" without goods, and 3.00 twice gives "6.00".
 */
export const moneyOf = (lines: readonly Record<string, any>[]): string =>
  lines.reduce((sum, { total_money }) => sum.plus(number(total_money)), number(0)).toFixed(2)

/** Side by side as far as they find room: a figure never leaves its name. */
function inLines(parts: readonly string[], room: number, size: number): string[] {
  const lines: string[] = []
  for (const part of parts) {
    // Only the last line is tried. A part that doesn't fit starts a new line, and one wider than
    // the whole room is broken there; the next part may still join its last piece.
    const longer = lines.length ? lines.at(-1)! + GAP + part : ''
    if (longer && widthOf(longer, size) <= room) lines[lines.length - 1] = longer
    else lines.push(...fitLines(part, room, size))
  }
  return lines
}

/**
 * What a row says: the label stands under the first column, the texts in the wide cell after it,
 * the sum under the money. If `lines` is given, `texts` is not looked at.
 */
interface Said {
  label: string
  texts: string[]
  /** The text as it has been broken already. */
  lines?: string[]
  /** At the end of the last line. */
  more?: string[]
  /** Under the column of money. */
  sum?: string
  /** What counts in the end is bold. */
  isTotal?: boolean
  /**
   * For the lines of the text only; label, sum and `more` don't take it.
   */
  css?: Css
}

/** A row below the goods. */
export function sumRow(paper: Paper, columns: readonly LaidColumn[], said: Said): Part {
  const { label, texts, more = [], sum, isTotal, css = {} } = said
  const { letters: size, padding, columns: width } = paper
  const [first] = columns
  // Without a column of money the sum is left out and the middle cell runs to the end of the
  // table.
  const money = sum === undefined ? undefined : columns.find(({ name }) => name === 'total_money')
  const end = money?.left ?? width
  const room = end - first!.width - 2 * padding
  const lines = said.lines ?? inLines(texts, room, size)
  // `more` joins the last line if both fit with a gap between them; otherwise it gets lines of its
  // own below, which count towards the height.
  const isBeside = widthOf([...lines.slice(-1), ...more].join(GAP), size) < room
  const below = isBeside ? [] : inLines(more, room, size)
  const height = rowHeight(paper, lines.length + below.length)
  const above = (paper.row - paper.line) / 2
  // Counted from the top of the cell, so the padding above the first line must be added to reach
  // the last one.
  const top = px(above + paper.line * (lines.length - 1))
  // The last cell spans the money column and all behind it. Its right padding pushes the sum back
  // under the money: with 200 from there to the end and a column of 80, that is 120 and the usual
  // padding. Its upper padding brings the sum down to the row's last line.
  const node = rowOf(paper, height, [
    { width: first!.width, lines: [lineOf(label, BOLD)], css: { paddingRight: '0px' } },
    {
      width: end - first!.width,
      css: { position: 'relative' },
      lines: [
        ...lines.map((line) => lineOf(line, css)),
        ...below.map((line) => lineOf(line, { textAlign: 'right' })),
        ...(isBeside && more.length
          ? [box({ position: 'absolute', top, right: px(padding) }, [lineOf(more.join(GAP))])]
          : []),
      ],
    },
    ...(money
      ? [
          {
            width: width - end,
            lines: [lineOf(sum!, { ...(isTotal && BOLD), ...figureCss(money, sum!, paper) })],
            // Beside the last words.
            css: {
              paddingTop: px(height - paper.line - above),
              paddingLeft: '0px',
              paddingRight: px(width - end - money.width + padding),
            },
          },
        ]
      : []),
  ])
  return { height, node }
}

/**
 * Any type that isn't named here is treated as a return, both in its words and in having no debt
 * of its own.
 */
const PAID: Record<string, [string, string]> = { sales: ['本单收款', '收款优惠'], purchase: ['本单付款', '付款优惠'] }

/** What the whole document comes to, what is owed after it, and as much of the remark as has room. */
function totalRows(data: PrintData, columns: readonly LaidColumn[], paper: Paper, room: number) {
  const { ordersDetail: orders, ordersType, printSet } = data
  const lines = orders.orders_goods ?? []
  const hasMoney = columns.some(({ name }) => name === 'total_money')
  const add = (said: Said) => sumRow(paper, columns, said)
  const rows = [
    add({ label: '商品', texts: countsOf(lines), ...(hasMoney && { sum: String(orders.goods_total_money) }) }),
  ]
  if (hasMoney) {
    const fees = (orders.orders_extend_fees ?? []).map(({ name, value }: any) => `${name || '费用'} ${value}`)
    // The single fee is used only when there is no list, so a document that has both doesn't show
    // fees twice.
    if (!fees.length && Number(orders.orders_extend_fee)) fees.push(`费用 ${orders.orders_extend_fee}`)
    const discount = number(orders.orders_discount_money)
    // A discount lowers the total and is written with a minus: 4.90 becomes "−4.90". A negative
    // one raises it and gets a plus; `abs` keeps a second sign away.
    if (!discount.isZero()) fees.push(`整单优惠 ${discount.isNegative() ? '+' : '−'}${discount.abs().toFixed(2)}`)
    const total = String(orders.orders_total_money)
    rows.push(
      add({
        label: '合计',
        texts: [`大写 ${toBigMoney(total)}`],
        more: fees,
        sum: `¥${total}`,
        isTotal: true,
        css: BOLD,
      }),
    )
  }
  if (hasMoney && printSet.showUnSettleAccumulate) {
    const parts = settledParts(data, PAID[ordersType] ?? ['本单退款', '退款优惠'])
    const paid = [['前期欠款', orders.prev_unsettle_money], ...parts].map((part) => part.join(' '))
    // A return owes nothing: it lowers what is owed.
    if (PAID[ordersType]) paid.push(`本单欠款 ${orders.unsettle_money}`)
    const sum = String(orders.total_unsettle_money)
    rows.push(add({ label: '欠款', texts: paid, more: ['累计欠款'], sum, isTotal: true }))
  }
  const { letters: size, padding, row, line } = paper
  // Broken to the width of the middle cell in a row without a sum, which is the row that takes
  // these lines below.
  const remark = paragraphs(orders.remark, paper.columns - columns[0]!.width - 2 * padding, size)
  if (!(printSet.showRemark ?? true) || !remark.length) return { rows, rest: [] }
  const left = room - rows.reduce((sum, { height }) => sum + height, 0)
  // The first line costs a whole row, each further one only a line: with 60 left, a row of 22.5
  // and lines of 17.5 it is 1 + 2 = 3. One line is shown even when nothing is left, so that the
  // label tells of the remark.
  const most = Math.max(1, 1 + Math.floor((left - row) / line))
  rows.push(add({ label: '备注', texts: [], lines: remark.slice(0, most) }))
  // Cut at the same number as the row above, so no line is lost or said twice.
  return { rows, rest: remark.slice(most) }
}

/** Where people sign, with the lines of the footer that find room there. */
function signingOf({ ordersDetail, printSet }: PrintData, paper: Paper, footer: readonly string[]): Part {
  const { letters: size, width, line, signing } = paper
  const maker = printSet.showCreator ? `制单 ${ordersDetail.create_uname ?? ''}` : ''
  const labels = ['送货人', '收货人（签章）', '签收日期']
  const gap = size * 1.6
  const start = maker ? widthOf(maker, size) + gap : 0
  const taken = labels.reduce((sum, label) => sum + widthOf(label, size) + size * 0.4, 0)
  // The lines to write on share equally what labels and gaps leave. With a maker in front they
  // become shorter, and all still end at the right edge.
  const rule = (width - start - taken - gap * (labels.length - 1)) / labels.length
  // Labels end where the rules are drawn, so people write beside them on the same ground.
  const top = signing - line
  const nodes = maker ? [lineAt(0, top, maker)] : []
  let left = start
  for (const label of labels) {
    const end = left + widthOf(label, size) + size * 0.4
    const css = { position: 'absolute', left: px(end), top: px(signing), width: px(rule), height: '1px' }
    nodes.push(lineAt(left, top, label), box({ ...css, borderTop: '1px solid black' }))
    left = end + rule + gap
  }
  for (const [place, text] of footer.entries()) nodes.push(lineAt(0, signing + line * (place + 0.3), text))
  // Follows the place of the footer lines, which start 0.3 of a line below the rule. Without a
  // footer, 2 is enough for the rule itself.
  const height = signing + (footer.length ? line * (footer.length + 0.3) : 2)
  return { height, node: box({ position: 'relative', height: px(height) }, nodes) }
}

/** What stands below the goods in the room that there is; the rest of long texts goes on behind it. */
export function bottomOf(data: PrintData, columns: readonly LaidColumn[], paper: Paper, room: number) {
  const footer = paragraphs(data.printSet.footerText, paper.width, paper.letters)
  // Only the signing without a footer is taken off here, so the remark gets its room before the
  // footer does.
  const { rows: totals, rest } = totalRows(data, columns, paper, room - signingOf(data, paper, []).height)
  const taken = totals.reduce((sum, { height }) => sum + height, 0)
  let count = footer.length
  let signing = signingOf(data, paper, footer)
  // Gives up footer lines from the end until the rest fits: of five, four are tried, then three.
  // `count` goes down before the cut, so it is always the number of lines that were kept. At 0 it
  // stops, even if the height is still more than the room.
  while (count && taken + signing.height > room) signing = signingOf(data, paper, footer.slice(0, --count))
  return {
    totals,
    signing,
    height: taken + signing.height,
    rest: [...(rest.length ? ['备注（续）', ...rest, ' '] : []), ...footer.slice(count)],
  }
}
