/*
 * Builds a table as nested flex boxes: a row of heads, a row for each line and the rows of the
 * footerFormatter. One list of shares, worked out from the columns and lines, becomes the flex of
 * the cells in all three parts, which keeps their edges in line. Footer cells add up the shares of
 * the columns they span; with one or two columns the last share is split first.
 */
import { log } from '@/common/log'
import type { Css, PainterElement, PainterFooterRow, PainterNode } from '@/records/board'
import type { PrintData } from '@/records/print'
import { valueAt } from '../valueAt'
import { alignAmounts, columnShares, type Room } from './columns'
import { painterHelpers } from './formatters'
import { pickCss } from './nodes'

/** More empty lines than a page has to be filled in by hand. */
const MOST_EMPTY = 100

export const TABLE_STYLE: Record<'self' | 'tr' | 'th' | 'td', Css> = {
  self: {
    borderTop: '1px solid black',
    borderLeft: '1px solid black',
    padding: '0px',
    marginTop: '0px',
    boxSizing: 'border-box',
  },
  tr: { display: 'flex', justifyContent: 'flex-start', boxSizing: 'border-box', alignItems: 'stretch' },
  th: {},
  td: {
    lineHeight: '26px',
    minHeight: '26px',
    boxSizing: 'border-box',
    alignItems: 'stretch',
    borderBottom: '1px solid black',
    borderRight: '1px solid black',
    padding: '5px',
    flex: 1,
  },
}

const cell = (css: Css, text?: PainterNode): PainterNode => ({
  type: 'view',
  name: 'td',
  css,
  views: text ? [text] : [],
})
const row = (css: Css, views: PainterNode[]): PainterNode => ({ type: 'view', name: 'tr', css, views })
const centred = (text: string | number, align = 'center', css: Css = {}): PainterNode => ({
  type: 'text',
  text,
  css: { display: 'block', textAlign: align, ...css },
})

/** The rows below one or two columns have a label, a text and a sum all the same. */
function splitShares(shares: number[]): number[] {
  // With one column [1] becomes [0.2, 0.5, 0.3]; with two, [0.4, 0.8] becomes [0.4, 0.5, 0.3]. The
  // total stays the same, so these rows are as wide as those above.
  if (!shares.length || shares.length > 2) return shares
  const parts = shares.length === 1 ? [2, 5, 3] : [5, 3]
  const total = parts.reduce((sum, part) => sum + part, 0)
  return [...shares.slice(0, -1), ...parts.map((part) => (part / total) * shares.at(-1)!)]
}

/** How wide the cells of a row below the lines are: as the columns above that they span. */
function spans({ items }: PainterFooterRow, shares: number[]): number[] {
  let cursor = 0
  return items.map(({ colspan }) => {
    // On a table of few columns what the first ones leave may come to less than none.
    const count = Math.max(colspan || 1, 1)
    // Shares [1, 2, 1, 1, 1] under colspans 1, 2 and 2 give 1, 3 and 2. A slice past the end just
    // stops, so a colspan of 20 means the rest of the row.
    const share = shares.slice(cursor, cursor + count).reduce((sum, flex) => sum + flex, 0)
    cursor += count
    return share
  })
}

function footerRow(footer: PainterFooterRow, shares: number[], tr: Css, td: Css): PainterNode {
  const total = shares.reduce((sum, share) => sum + share, 0)
  const flexes = spans(footer, shares)
  const cells = footer.items.map(({ text, align, colspan: _, ...style }, place) => {
    const css = pickCss(style)
    return cell(
      { ...td, ...css, flex: flexes[place] },
      { type: 'text', text, css: { ...css, ...centred('', align).css } },
    )
  })
  const rest = total - flexes.reduce((sum, flex) => sum + flex, 0)
  // An empty cell closes a row whose items span too few columns, else they would grow to fill it.
  // The margin keeps rounding errors from adding one.
  if (rest > 0.001) cells.push(cell({ ...td, flex: rest }))
  return row(tr, cells)
}

/** The rows below the lines; a template whose own rows fail still shows its table. */
function footerRows({ footerFormatter }: PainterElement, colLen: number, data: PrintData): PainterFooterRow[] {
  if (!footerFormatter) return []
  const rows = painterHelpers.callFunction<unknown>(footerFormatter, [], { colLen, data })
  if (Array.isArray(rows)) return rows
  log('error', 'footerFormatter error', rows)
  return []
}

export function tableNode(
  element: PainterElement,
  data: PrintData,
  room: Room = { width: 950, fontSize: 14 },
): PainterNode {
  const own = pickCss({ ...element, style: undefined })
  // A part given in the element's style replaces the default part as a whole: a td of its own has
  // to bring borders and padding again.
  const { self, tr, th, td } = { ...TABLE_STYLE, ...element.style }
  const found = valueAt(data, element.field) || element.data
  // A copy, so that the empty lines added next don't end up in the document.
  const rows: Record<string, any>[] = Array.isArray(found) ? [...found] : []
  // With 3 lines and a minRowNum of 5 two are added. The limit holds for the filling only: 150
  // lines of the document all stay.
  while (rows.length < Math.min(element.minRowNum ?? 0, MOST_EMPTY)) rows.push({})
  const wanted = element.columns ?? []
  const shown = painterHelpers.callFunction(element.columnsFormatter, wanted, { columns: wanted, data })
  const fontSize = parseFloat(String(element.fontSize ?? room.fontSize))
  // A padding of 5px gives 5 * 2 + 2 = 12 for both sides and the border.
  const edges = parseFloat(String(td.padding ?? 0)) * 2 + 2
  const shares = columnShares(shown, rows, { ...room, fontSize }, edges)
  const columns = shown.map((column, place) => ({ ...column, flex: shares[place]!, css: alignAmounts(column, rows) }))
  // css has an entry for each line, picked by the line's place. '$index' counts from 1, through
  // the empty lines too.
  const body = rows.map((line, place) =>
    row(
      tr,
      columns.map(({ name, flex, align, css }) =>
        cell({ ...td, flex }, centred(name === '$index' ? place + 1 : line[name] || '', align, css[place])),
      ),
    ),
  )
  const heads = columns.map(({ label, flex, align }) => ({
    ...cell({ ...td, ...th, flex }, centred(label, align)),
    name: undefined,
  }))
  return {
    name: '表格',
    type: 'view',
    css: { ...self, ...own },
    views: [
      row(tr, heads),
      ...body,
      ...footerRows(element, columns.length, data).map((footer) => footerRow(footer, splitShares(shares), tr, td)),
    ],
  }
}
