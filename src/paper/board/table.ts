import { log } from '@/common/log'
import type { Css, PainterColumn, PainterElement, PainterFooterRow, PainterNode } from '@/records/board'
import type { PrintData } from '@/records/print'
import { getStringWidth } from '../text'
import { valueAt } from '../valueAt'
import { painterHelpers } from './formatters'
import { pickCss } from './nodes'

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
const centred = (text: string | number, align = 'center'): PainterNode => ({
  type: 'text',
  text,
  css: { display: 'block', textAlign: align },
})

/** How many figures stand side by side on a row. */
const ROOM = 100
const FIGURES = /^-?[\d.]+$/

/** A torn figure reads as two: its column grows with the longest one. */
function fitted(columns: PainterColumn[], rows: Record<string, any>[]): (PainterColumn & { flex: number })[] {
  const total = columns.reduce((sum, { flex = 1 }) => sum + flex, 0)
  return columns.map((column) => {
    const lengths = rows
      .map((row) => String(row[column.name] ?? ''))
      .map((text) => (FIGURES.test(text) ? text.length : 0))
    const needed = ((Math.max(0, ...lengths) + 1.4) / ROOM) * total
    return { ...column, flex: Math.max(column.flex ?? 1, needed) }
  })
}

/** How wide the cells of a row below the lines are: as the columns above that they span. */
function spans({ items }: PainterFooterRow, shares: number[]): number[] {
  let cursor = 0
  const flexes = items.map(({ colspan }) => {
    // On a table of few columns what the first ones leave may come to less than none.
    const count = Math.max(colspan || 1, 1)
    const share = shares.slice(cursor, cursor + count).reduce((sum, flex) => sum + flex, 0)
    cursor += count
    return share
  })
  if (flexes.every(Boolean)) return flexes
  // More cells than columns: they share the row by what they say.
  const widths = items.map(({ text }) => getStringWidth(text) + 2)
  const unit = shares.reduce((sum, flex) => sum + flex, 0) / widths.reduce((sum, width) => sum + width, 0)
  return widths.map((width) => width * unit)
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

export function tableNode(element: PainterElement, data: PrintData): PainterNode {
  const own = pickCss({ ...element, style: undefined })
  const { self, tr, th, td } = { ...TABLE_STYLE, ...element.style }
  const found = valueAt(data, element.field) || element.data
  const rows: Record<string, any>[] = Array.isArray(found) ? [...found] : []
  while (rows.length < (element.minRowNum ?? 0)) rows.push({})
  const wanted = element.columns ?? []
  const shown = painterHelpers.callFunction(element.columnsFormatter, wanted, { columns: wanted, data })
  const columns = fitted(shown, rows)
  const shares = columns.map(({ flex }) => flex)
  const body = rows.map((line, place) =>
    row(
      tr,
      columns.map(({ name, flex, align }) =>
        cell({ ...td, flex }, centred(name === '$index' ? place + 1 : line[name] || '', align)),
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
      ...footerRows(element, columns.length, data).map((footer) => footerRow(footer, shares, tr, td)),
    ],
  }
}
