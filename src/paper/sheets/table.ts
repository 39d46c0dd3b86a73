import type { Css, PainterNode } from '@/records/board'
import { decimalsOf, type LaidColumn } from './columns'
import type { Paper } from './paper'
import { BOLD, box, fitLines, lineOf, px, widthOf } from './text'

const EDGE = '1px solid black'

export interface Cell {
  width: number
  lines: PainterNode[]
  css?: Css
}

/** As high as its longest text. */
export const rowHeight = ({ row, line }: Paper, lines: number): number => row + (Math.max(1, lines) - 1) * line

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

/** The lines of the document as rows that stay whole. */
export function bodyRows(
  paper: Paper,
  columns: readonly LaidColumn[],
  nameLines: number,
): { height: number; node: PainterNode }[] {
  const { letters, padding } = paper
  return columns[0]!.texts.map((_, place) => {
    const cells = columns.map((column) => {
      const text = column.texts[place]!
      const texts = column.isFigure
        ? [text]
        : fitLines(text, column.width - 2 * padding, letters, column.name === 'goods_name' ? nameLines : 3)
      const css = column.isFigure ? figureCss(column, text, paper) : edge(column)
      return { width: column.width, lines: texts.map((part) => lineOf(part, css)) }
    })
    const height = rowHeight(paper, Math.max(...cells.map(({ lines }) => lines.length)))
    return { height, node: rowOf(paper, height, cells) }
  })
}
