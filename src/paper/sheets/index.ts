import type { PainterBoard } from '@/records/board'
import type { PrintData } from '@/records/print'
import { breakRows } from './breaks'
import { layColumns } from './columns'
import { headingOf } from './heading'
import { paperOf } from './paper'
import type { Sheet } from './sizes'
import { bodyRows, headRow, tableOf } from './table'
import { box, px } from './text'
import { countsOf, moneyOf, signingOf, sumRow, totalRows } from './totals'

export { SHEETS } from './sizes'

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
  const first = headingOf(data, columns, paper, true)
  const next = headingOf(data, columns, paper, false)
  const rows = bodyRows(paper, columns)
  const totals = totalRows(data, columns, paper)
  const signing = signingOf(data, paper)

  // The table has an edge above its first row.
  const room = paper.height - paper.row - 1
  const counts = breakRows(
    rows.map(({ height }) => height),
    {
      first: room - first.height,
      next: room - next.height,
      totals: totals.reduce((sum, { height }) => sum + height, 0) + signing.height,
      sum: paper.row,
    },
  )

  let start = 0
  return counts.map((count, place) => {
    const isLast = place === counts.length - 1
    const shown = lines.slice(start, start + count)
    const body = rows.slice(start, start + count)
    start += count
    const hasMoney = columns.some(({ name }) => name === 'total_money')
    const said = { label: '本页', text: countsOf(shown), most: 1, ...(hasMoney && { sum: moneyOf(shown) }) }
    const parts = [...body, ...(counts.length > 1 ? [sumRow(paper, columns, said)] : []), ...(isLast ? totals : [])]
    const table = tableOf(paper, [headRow(paper, columns), ...parts.map(({ node }) => node)])
    const heading = (place ? next : first).draw(`第 ${place + 1}/${counts.length} 页`)
    const { width, height } = paper.whole
    const css = { position: 'relative', boxSizing: 'border-box', padding: `${px(paper.top)} ${px(paper.side)}` }
    return {
      name: 'sheet',
      css: {
        ...{ width: px(width), height: px(height), background: 'white', fontFamily: 'Sans' },
        ...{ fontSize: px(paper.letters), fontWeight: paper.weight, lineHeight: px(paper.line) },
      },
      views: [box({ ...css, height: px(height) }, [heading, table, ...(isLast ? [signing.node] : [])])],
    }
  })
}
