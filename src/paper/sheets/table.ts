/*
 * Builds the table out of nested boxes of fixed width and height. `rowOf` is the base of every
 * row, and the height it gets must already fit the longest cell, since nothing grows by itself.
 * `bodyRows` breaks the texts, takes the height from the result and keeps apart what is too long
 * for the page. Heights are handed out with the nodes so that pages can be filled before anything
 * is drawn.
 */
import type { Css, PainterNode } from '@/records/board'
import { decimalsOf, type LaidColumn } from './columns'
import type { Paper } from './paper'
import { BOLD, box, fitLines, lineOf, px, widthOf } from './text'

/**
 * The table draws its top and left edges, each cell its right and bottom ones, so no line between
 * cells is drawn twice.
 */
const EDGE = '1px solid black'

export interface Cell {
  width: number
  lines: PainterNode[]
  css?: Css
}

/** As high as its longest text. */
export const rowHeight = ({ row, line }: Paper, lines: number): number => row + (Math.max(1, lines) - 1) * line

/**
 * A single line stands in the middle of its row: what the row is higher than a line is halved
 * above and below. The cell's own `css` comes last and may replace the paddings.
 */
export function rowOf(paper: Paper, height: number, cells: readonly Cell[]): PainterNode {
  const above = (paper.row - paper.line) / 2
  return box(
    { display: 'flex', height: px(height) },
    cells.map(({ width, lines, css }) =>
      box(
        {
          ...{ width: px(width), height: px(height), boxSizing: 'border-box' },
          ...{ paddingTop: px(above), paddingLeft: px(paper.padding), paddingRight: px(paper.padding) },
          ...{ borderRight: EDGE, borderBottom: EDGE },
          ...css,
        },
        lines,
      ),
    ),
  )
}
export const tableOf = (paper: Paper, rows: PainterNode[]): PainterNode =>
  box({ width: px(paper.width), boxSizing: 'border-box', borderTop: EDGE, borderLeft: EDGE }, rows)

const edge = ({ align, isFigure }: LaidColumn): Css => (align || isFigure ? { textAlign: 'right' } : {})

export const headRow = (paper: Paper, columns: readonly LaidColumn[]): PainterNode =>
  rowOf(
    paper,
    paper.row,
    columns.map((column) => ({ width: column.width, lines: [lineOf(column.label, { ...BOLD, ...edge(column) })] })),
  )

/** Figures end so far before the edge that their decimal points stand below each other. */
export const figureCss = ({ decimals }: LaidColumn, text: string, { letters }: Paper): Css => ({
  textAlign: 'right',
  paddingRight: px(Math.max(0, decimals - widthOf(decimalsOf(text), letters))),
})

/** What of a page's height the texts of a row take: the totals need room below the last one. */
const HIGHEST = 0.25

interface BodyRow {
  height: number
  node: PainterNode
  /** What goes on behind the document: "第3行备注（续）…". */
  rest: string[]
}

/** The lines of the document as rows that stay whole. */
export function bodyRows(paper: Paper, columns: readonly LaidColumn[], nameLines: number): BodyRow[] {
  const { letters, padding } = paper
  // On the 241 × 140 mm sheet, 504 high with lines of 17.5, a quarter gives 7.2, so a row has at
  // most 7 lines.
  const most = Math.floor((paper.height * HIGHEST) / paper.line)
  // The first column sets the number of rows, so there must be at least one column, and all need a
  // text for each row.
  return columns[0]!.texts.map((_, place) => {
    const rest: string[] = []
    const cells = columns.map((column) => {
      const text = column.texts[place]!
      const isName = column.name === 'goods_name'
      // Figures are never broken. Names have a limit of lines; other texts get as many as they
      // need and are shortened below.
      const texts = column.isFigure
        ? [text]
        : fitLines(text, column.width - 2 * padding, letters, isName ? nameLines : undefined)
      if (texts.length > most) {
        // Each line is looked up in the text behind the one before it. Adding up lengths alone
        // would miss blanks that may be dropped where lines break, and the rest would start too
        // early.
        const end = texts.slice(0, most).reduce((at, part) => text.indexOf(part, at) + part.length, 0)
        texts.length = most
        rest.push(`第${place + 1}行${column.label}（续）${text.slice(end).trimStart()}`)
      }
      const css = column.isFigure ? figureCss(column, text, paper) : edge(column)
      return { width: column.width, lines: texts.map((part) => lineOf(part, css)) }
    })
    // Measured after shortening, so a text that goes on behind doesn't make its row higher.
    const height = rowHeight(paper, Math.max(...cells.map(({ lines }) => lines.length)))
    return { height, node: rowOf(paper, height, cells), rest }
  })
}
