import type { LaidElement, PrintData } from '@/records/print'
import {
  cellText,
  inFont,
  isFigure,
  joinCells,
  layColumns,
  makeRoom,
  needsOf,
  rowsOf,
  type LaidColumn,
} from '../columns'
import { getFont } from '../fonts'
import { parseMargin } from '../spacing'
import { getStringWidth, splitText } from '../text'
import { BaseElement, CHARACTER } from './element'

interface TableRow {
  bold: boolean
  /** The lines of each cell. */
  cells: string[][]
  /** How many characters of the table's font each of them takes. */
  widths: number[]
  height: number
}

/** A table with its rows below each other, each as high as its longest cell. */
export class Table extends BaseElement {
  private columns: LaidColumn[] = []
  private rows: TableRow[] = []
  private readonly font = getFont(this.record.fontSize)
  private readonly gap = parseMargin(this.record.tdPadding ?? { top: 14, bottom: 14 })

  override async parse(data: PrintData): Promise<void> {
    await super.parse(data)
    if (!this.visible) return
    this.columns = inFont(layColumns(this.record.columns, this.page.maxCharLine, 'charNum'), this.font.x)
    if (!this.columns.length) return
    const rows = rowsOf(this.record, data)
    const texts = [
      this.columns.map(({ label = '' }) => label),
      ...rows.map((row, $index) => this.columns.map((column) => cellText(column, { ...row, $index }, rows, data, {}))),
    ]
    const widths = this.columns.map(({ columns }) => columns)
    const needs = texts.map((row) => needsOf(row, (place) => this.isWhole(row, place)))
    // Between rules all rows have the same columns.
    const common =
      this.record.border &&
      makeRoom(
        widths,
        widths.map((_, place) => Math.max(...needs.map((row) => row[place]!))),
      )
    this.rows = texts.map((row, place) =>
      this.row(row, place === 0, common || (!this.record.border && makeRoom(widths, needs[place]!)) || widths),
    )
    this.measure()
  }
  private modeOf = (place: number): string => (this.columns[place]!.overflow ?? 'ellipsis').toLowerCase()
  private isWhole = (texts: readonly string[], place: number): boolean =>
    this.modeOf(place) === 'ellipsis' && isFigure(texts[place]!)

  private row(texts: readonly string[], bold: boolean, widths: number[]): TableRow {
    const { x, height } = this.font
    const whole = texts.map((text, place) => {
      // Between rules a cell keeps a little room on both sides.
      const room = widths[place]! * x - (this.record.border ? 1 : 0)
      return splitText(text, { maxCharLine: room, fontWidth: x })
    })
    const cells = whole.map((lines, place) =>
      bold || this.modeOf(place) !== 'ellipsis' || this.isWhole(texts, place) ? lines : lines.slice(0, 1),
    )
    const most = Math.max(1, ...(this.page.isLabel ? whole : cells).map(({ length }) => length))
    return { bold, cells, widths, height: most * height + this.gap.top + this.gap.bottom }
  }
  private measure(): void {
    this.size.height = this.rows.reduce((sum, row) => sum + row.height, 0)
  }

  /** Leaves the rows that find no room above `bottom` to a table of its own, for the next page. */
  cut(bottom: number): Table | undefined {
    const [header, ...body] = this.rows
    let y = this.position.y + (header?.height ?? 0)
    const fitting = body.findIndex((row) => (y += row.height) > bottom)
    if (fitting < 0) return undefined
    const rest = new Table(this.page, this.record, this.parent)
    rest.setPosition(this.position.x, this.parent.padding.top)
    rest.columns = this.columns
    // A row that is higher than any page would be put off for ever.
    const kept = Math.max(fitting, this.position.y > rest.position.y ? 0 : 1)
    if (kept >= body.length) return undefined
    rest.rows = [header!, ...body.slice(kept)]
    this.rows = kept ? [header!, ...body.slice(0, kept)] : []
    this.measure()
    rest.measure()
    return rest
  }

  override async painter(): Promise<void> {
    this.frame()
    if (!this.rows.length) return
    const { border, lineWidth = 1 } = this.record
    const { x: magX, y: magY, height } = this.font
    const place = this.toAbsolutePosition()
    const command = this.page.getCommand()
    // What was centred before would move the rows.
    command.setSelectJustification('left')
    command.setUnderlineMode(false)
    command.setMag(magX, magY)
    let { y } = place
    for (const row of this.rows) {
      if (border && y > place.y) command.setLine(place.x, y, place.x + this.size.width, y, lineWidth)
      command.setBoldMode(row.bold)
      const write = (text: string, x: number, index: number) =>
        command.setText(text, x, y + this.gap.top + index * height, { magX, magY })
      if (border) this.writeCells(row, place.x, write)
      else {
        // Each line is one text, so that its cells stand in their columns.
        const lines = joinCells(row.cells, row.widths, (column) => this.columns[column]!.align)
        for (const [index, line] of lines.entries()) write(line, place.x, index)
      }
      y += row.height
    }
    if (!border) return
    for (const x of this.edges(this.rows[0]!).slice(1)) {
      command.setLine(place.x + x, place.y, place.x + x, place.y + this.size.height, lineWidth)
    }
  }
  private writeCells(row: TableRow, left: number, write: (text: string, x: number, index: number) => void): void {
    const edges = this.edges(row)
    const character = CHARACTER * this.font.x
    for (const [place, lines] of row.cells.entries()) {
      const { align } = this.columns[place]!
      for (const [index, line] of lines.entries()) {
        const free = character * (row.widths[place]! - getStringWidth(line))
        const inset = align === 'right' ? free - CHARACTER / 2 : align === 'center' ? free / 2 : CHARACTER / 2
        write(line, left + edges[place]! + Math.trunc(inset), index)
      }
    }
  }
  /** Where each column begins. */
  private edges({ widths }: TableRow): number[] {
    let x = 0
    return widths.map((width) => {
      const start = x
      x += CHARACTER * this.font.x * width
      return start
    })
  }

  override laid(): LaidElement {
    let y = 0
    const children = this.rows.map((row) => {
      const { bold, cells, widths, height } = row
      const edges = this.edges(row)
      const top = y
      y += height
      return {
        type: bold ? 'th' : 'tr',
        bold,
        ...{ x: 0, y: top, width: this.size.width, height },
        children: cells.map((content, place) => {
          const maxCharNum = widths[place]! * this.font.x
          const { align = 'left' } = this.columns[place]!
          return { type: 'td', content, align, width: CHARACTER * maxCharNum, maxCharNum, x: edges[place] }
        }),
      }
    })
    return { ...super.laid(), children }
  }
}
