import type { LaidElement, PrintData } from '@/records/print'
import {
  cellText,
  inFont,
  isFigure,
  joinCells,
  layColumns,
  lendRoom,
  makeRoom,
  needsOf,
  rowParts,
  rowsOf,
  type RowPart,
  type LaidColumn,
} from '../columns'
import { getFont } from '../fonts'
import { parseMargin } from '../spacing'
import { getStringWidth, splitText } from '../text'
import { BaseElement, CHARACTER } from './element'

interface Band {
  /** The lines of each cell. */
  cells: string[][]
  /** How many characters of the table's font each of them takes. */
  widths: number[]
  lines: number
}
interface TableRow {
  bold: boolean
  /** Below each other, where the cells don't all find room on one line. */
  bands: Band[]
}

/** A table with its rows below each other, each as high as its longest cell. */
export class Table extends BaseElement {
  private columns: LaidColumn[] = []
  private rows: TableRow[] = []
  private readonly font = getFont(this.record.fontSize)
  private gap = parseMargin(this.record.tdPadding ?? { top: 14, bottom: 14 })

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
    const common = this.record.border && this.commonWidths(texts, widths)
    this.rows = texts.map((row, place) => {
      const parts = common
        ? [{ texts: row, widths: common }]
        : rowParts(row, widths, (column) => this.isWhole(row, column))
      return this.row(parts, place === 0)
    })
    this.measure()
  }
  private modeOf = (place: number): string => (this.columns[place]!.overflow ?? 'ellipsis').toLowerCase()
  private isWhole = (texts: readonly string[], place: number): boolean =>
    this.modeOf(place) === 'ellipsis' && isFigure(texts[place]!)

  /** Between rules all rows have the same columns. */
  private commonWidths(texts: readonly string[][], widths: readonly number[]): readonly number[] {
    const needs = texts.map((row) => needsOf(row, (place) => this.isWhole(row, place)))
    const most = widths.map((_, place) => Math.max(...needs.map((row) => row[place]!)))
    return lendRoom(makeRoom(widths, most) ?? widths, texts, (place) => this.modeOf(place) === 'newline')
  }

  private row(parts: readonly RowPart[], bold: boolean): TableRow {
    return { bold, bands: parts.map((part) => this.band(part, bold)) }
  }
  private band({ texts, widths }: RowPart, bold: boolean): Band {
    const { x } = this.font
    const whole = texts.map((text, place) => {
      // Between rules a cell keeps a little room on both sides.
      const room = widths[place]! * x - (this.record.border ? 1 : 0)
      return splitText(text, { maxCharLine: room, fontWidth: x })
    })
    const cells = whole.map((lines, place) =>
      bold || this.modeOf(place) !== 'ellipsis' || this.isWhole(texts, place) ? lines : lines.slice(0, 1),
    )
    const lines = Math.max(1, ...(this.page.isLabel ? whole : cells).map(({ length }) => length))
    return { cells, widths: [...widths], lines }
  }
  private heightOf({ bands }: TableRow): number {
    const lines = bands.reduce((sum, band) => sum + band.lines, 0)
    return lines * this.font.height + this.gap.top + this.gap.bottom
  }
  private measure(): void {
    this.size.height = this.rows.reduce((sum, row) => sum + this.heightOf(row), 0)
  }

  /** How many rows find room above `bottom`. */
  private rowsAbove(bottom: number): number {
    const [header, ...body] = this.rows
    let y = this.position.y + (header ? this.heightOf(header) : 0)
    const count = body.findIndex((row) => (y += this.heightOf(row)) > bottom)
    return count < 0 ? body.length : count
  }
  /** Rows move together where that saves a page. */
  private fits(end: number): boolean {
    const { gap } = this
    if (this.rowsAbove(end) === this.rows.length - 1) return true
    this.gap = { ...gap, top: Math.trunc(gap.top / 2), bottom: Math.trunc(gap.bottom / 2) }
    const isSaved = this.rowsAbove(end) === this.rows.length - 1
    if (!isSaved) this.gap = gap
    this.measure()
    return isSaved
  }
  /**
   * Leaves to a table of its own what finds no room on a page that ends at `bottom`, or where the last rows would run over
   * the totals at `end`. That one begins at `top` of the next page.
   */
  cut(bottom: number, end: number, top: number): Table | undefined {
    const [header, ...body] = this.rows
    if (!header || this.fits(end)) return undefined
    // The totals never stand without a row; one that is higher than any page would be put off for ever.
    const least = this.position.y > top ? 0 : 1
    const kept = Math.max(Math.min(this.rowsAbove(bottom), body.length - 1), least)
    if (kept >= body.length) return undefined
    const rest = new Table(this.page, this.record, this.parent)
    rest.setPosition(this.position.x, top)
    rest.columns = this.columns
    rest.rows = [header, ...body.slice(kept)]
    this.rows = kept ? [header, ...body.slice(0, kept)] : []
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
      let top = y + this.gap.top
      for (const band of row.bands) {
        const write = (text: string, x: number, index: number) =>
          command.setText(text, x, top + index * height, { magX, magY })
        if (border) this.writeCells(band, place.x, write)
        else {
          // Each line is one text, so that its cells stand in their columns.
          const lines = joinCells(band.cells, band.widths, (column) => this.columns[column]!.align)
          for (const [index, line] of lines.entries()) write(line, place.x, index)
        }
        top += band.lines * height
      }
      y += this.heightOf(row)
    }
    if (!border) return
    for (const x of this.edges(this.rows[0]!.bands[0]!).slice(1)) {
      command.setLine(place.x + x, place.y, place.x + x, place.y + this.size.height, lineWidth)
    }
  }
  private writeCells(band: Band, left: number, write: (text: string, x: number, index: number) => void): void {
    const edges = this.edges(band)
    const character = CHARACTER * this.font.x
    // The last rule stands at the page's edge, the figures before it where right-aligned texts end too.
    const beyond = Math.min(CHARACTER / 2, this.size.width - CHARACTER * this.page.maxCharLine)
    for (const [place, lines] of band.cells.entries()) {
      const { align } = this.columns[place]!
      const gap = CHARACTER / 2 - (place === band.cells.length - 1 ? Math.max(0, beyond) : 0)
      for (const [index, line] of lines.entries()) {
        const free = character * (band.widths[place]! - getStringWidth(line))
        const inset = align === 'right' ? free - gap : align === 'center' ? free / 2 : CHARACTER / 2
        write(line, left + edges[place]! + Math.trunc(inset), index)
      }
    }
  }
  /** Where each column begins. */
  private edges({ widths }: Band): number[] {
    let x = 0
    return widths.map((width) => {
      const start = x
      x += CHARACTER * this.font.x * width
      return start
    })
  }

  override laid(): LaidElement {
    let y = 0
    const children = this.rows.flatMap(({ bold, bands }) =>
      bands.map((band, place) => {
        const { cells, widths, lines } = band
        const edges = this.edges(band)
        const top = y
        // The gaps stand around the whole row.
        const own = lines * this.font.height + (place === bands.length - 1 ? this.gap.top + this.gap.bottom : 0)
        y += own
        return {
          type: bold ? 'th' : 'tr',
          bold,
          ...{ x: 0, y: top, width: this.size.width, height: own },
          children: cells.map((content, column) => {
            const maxCharNum = widths[column]! * this.font.x
            const { align = 'left' } = this.columns[column]!
            return { type: 'td', content, align, width: CHARACTER * maxCharNum, maxCharNum, x: edges[column] }
          }),
        }
      }),
    )
    return { ...super.laid(), tdPadding: this.gap, children }
  }
}
