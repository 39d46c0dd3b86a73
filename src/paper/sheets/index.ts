/*
 * Turns a document into boards, one for each page. Columns are laid first, since headings, rows
 * and totals all take their places from them. Heights then decide how many rows stand on each
 * page, and texts too long for their place go on behind on pages without a table. Only when both
 * kinds of pages are counted can the headings be drawn, because each names the number of all
 * pages.
 */
import type { PainterBoard, PainterNode } from '@/records/board'
import type { PrintData } from '@/records/print'
import { breakRows } from './breaks'
import { layColumns } from './columns'
import { headingOf } from './heading'
import { paperOf, type Paper } from './paper'
import type { Sheet } from './sizes'
import { bodyRows, headRow, tableOf } from './table'
import { box, lineOf, paragraphs, px } from './text'
import { bottomOf, countsOf, moneyOf, sumRow } from './totals'

export { SHEETS } from './sizes'

/**
 * The padding is inside the full height, so the views get just the sheet without its margins, as
 * the paper counts it.
 */
function boardOf(paper: Paper, views: PainterNode[]): PainterBoard {
  const { width, height } = paper.whole
  const css = { position: 'relative', boxSizing: 'border-box', padding: `${px(paper.top)} ${px(paper.side)}` }
  return {
    name: 'sheet',
    css: {
      ...{ width: px(width), height: px(height), background: 'white', fontFamily: 'Sans' },
      ...{ fontSize: px(paper.letters), fontWeight: paper.weight, lineHeight: px(paper.line) },
    },
    views: [box({ ...css, height: px(height) }, views)],
  }
}

/** A goods document on full sheets of paper: one board a page. */
export function sheetPages(data: PrintData, sheet: Sheet): PainterBoard[] {
  const paper = paperOf(sheet)
  const orders = data.ordersDetail
  const lines = orders.orders_goods ?? []
  const columns = layColumns(lines, {
    ...{ width: paper.columns, size: paper.letters, padding: paper.padding, hasNumbers: paper.hasNumbers },
    // Who may not know what goods cost gets a document without money.
    hasMoney: !lines.length || lines.some((line) => 'total_money' in line),
    sums: [`¥${orders.orders_total_money}`, String(orders.total_unsettle_money ?? '')],
  })
  // Both headings are needed before rows are shared out: the later one has fewer lines and leaves
  // more room.
  const first = headingOf(data, columns, paper, true)
  const next = headingOf(data, columns, paper, false)
  // The table has an edge above its first row.
  const room = paper.height - paper.row - 1

  // All rows are built twice, with names of up to two and up to three lines, as only their heights
  // can tell what the third line costs.
  const [tight, roomy] = [2, 3].map((nameLines) => bodyRows(paper, columns, nameLines)) as [Body, Body]
  // The totals never stand without a row.
  const last = tight.length > 1 ? next : first
  // The totals are fitted to a page that also holds the head row, a row for the page's sum and the
  // last row of goods. Without goods that last height is 0.
  const bottom = bottomOf(data, columns, paper, room - last.height - paper.row - (tight.at(-1)?.height ?? 0))
  const hasMoney = columns.some(({ name }) => name === 'total_money')
  const pageSum = (shown: typeof lines) =>
    sumRow(paper, columns, { label: '本页', texts: countsOf(shown), ...(hasMoney && { sum: moneyOf(shown) }) })
  // The sum's height is taken over all goods, which have every unit that a page can show.
  const breaksOf = (body: Body) =>
    breakRows(
      body.map(({ height }) => height),
      { first: room - first.height, next: room - next.height, totals: bottom.height, sum: pageSum(lines).height },
    )
  // Names take a third line where that costs no page.
  const isRoomy = breaksOf(roomy).length === breaksOf(tight).length
  // Rows and counts must come from the same choice, or the slices below would not match the
  // heights.
  const rows = isRoomy ? roomy : tight
  const counts = breaksOf(rows)

  const further: string[][] = []
  // Text pages have no table, so all the height below the later heading goes to lines.
  const most = Math.floor((paper.height - next.height) / paper.line)
  const rests = rows.flatMap(({ rest }) => paragraphs(rest.join('\n'), paper.width, paper.letters))
  const rest = [...rests, ...bottom.rest]
  for (let at = 0; at < rest.length; at += most) further.push(rest.slice(at, at + most))
  const pages = counts.length + further.length
  const heading = (place: number) => (place ? next : first).draw(`第 ${place + 1}/${pages} 页`)

  // `start` runs on from page to page and cuts goods and rows at the same places, so a page's sum
  // is that of the rows above it.
  let start = 0
  const boards = counts.map((count, place) => {
    const isLast = place === counts.length - 1
    const shown = lines.slice(start, start + count)
    const body = rows.slice(start, start + count)
    start += count
    // On a single page this sum would only say again what the totals say.
    const sums = counts.length > 1 ? [pageSum(shown)] : []
    const parts = [...body, ...sums, ...(isLast ? bottom.totals : [])]
    const table = tableOf(paper, [headRow(paper, columns), ...parts.map(({ node }) => node)])
    return boardOf(paper, [heading(place), table, ...(isLast ? [bottom.signing.node] : [])])
  })
  const texts = further.map((part, place) =>
    boardOf(paper, [heading(counts.length + place), ...part.map((text) => lineOf(text))]),
  )
  return [...boards, ...texts]
}
type Body = ReturnType<typeof bodyRows>
