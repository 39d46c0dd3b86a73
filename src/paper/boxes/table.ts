import type { LaidElement, PrintData } from '@/records/print'
import { cellText, inFont, layColumns, rowsOf, type LaidColumn } from '../columns'
import { getFont } from '../fonts'
import { parseMargin } from '../spacing'
import { fillText, getStringWidth, splitText } from '../text'
import { BaseElement, CHARACTER } from './element'

interface TableRow {
  bold: boolean
  /** The lines of each cell. */
  cells: string[][]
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
    this.columns = layColumns(this.record.columns, this.page.maxCharLine, 'charNum')
    if (!this.columns.length) return
    const rows = rowsOf(this.record, data)
    this.rows = [
      this.row(
        this.columns.map(({ label = '' }) => label),
        true,
      ),
      ...rows.map((row, $index) =>
        this.row(
          this.columns.map((column) => cellText(column, { ...row, $index }, rows, data, {})),
          false,
        ),
      ),
    ]
    this.measure()
  }

  private row(texts: readonly string[], bold: boolean): TableRow {
    const { x, height } = this.font
    const cells = texts.map((text, place) => {
      const { columns, overflow = 'ellipsis', align } = this.columns[place]!
      // Between rules a cell keeps a little room on both sides.
      const lines = splitText(text, { maxCharLine: columns - (this.record.border ? 1 : 0), fontWidth: x })
      // Half a figure would be another one.
      const isCut = overflow.toLowerCase() === 'ellipsis' && align !== 'right'
      return isCut && !bold ? lines.slice(0, 1) : lines
    })
    const most = Math.max(1, ...cells.map(({ length }) => length))
    return { bold, cells, height: most * height + this.gap.top + this.gap.bottom }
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
    this.rows = [header!, ...body.slice(0, kept)]
    this.measure()
    rest.measure()
    return rest
  }

  /** Each line of a row is one text, so that its cells stand in their columns. */
  private linesOf({ cells }: TableRow): string[] {
    const columns = inFont(this.columns, this.font.x)
    return Array.from({ length: Math.max(1, ...cells.map(({ length }) => length)) }, (_, line) =>
      cells
        .map((cell, place) =>
          fillText(cell[line] ?? '', columns[place]!.align, { maxCharLine: columns[place]!.columns }),
        )
        .join(''),
    )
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
      else for (const [index, line] of this.linesOf(row).entries()) write(line, place.x, index)
      y += row.height
    }
    if (!border) return
    for (const x of this.edges().slice(1)) {
      command.setLine(place.x + x, place.y, place.x + x, place.y + this.size.height, lineWidth)
    }
  }
  private writeCells({ cells }: TableRow, left: number, write: (text: string, x: number, index: number) => void): void {
    const edges = this.edges()
    for (const [place, lines] of cells.entries()) {
      const { align, columns } = this.columns[place]!
      for (const [index, line] of lines.entries()) {
        const free = CHARACTER * (columns - getStringWidth(line) * this.font.x)
        const inset = align === 'right' ? free - CHARACTER / 2 : align === 'center' ? free / 2 : CHARACTER / 2
        write(line, left + edges[place]! + Math.trunc(inset), index)
      }
    }
  }
  /** Where each column begins. */
  private edges(): number[] {
    let x = 0
    return this.columns.map(({ columns }) => {
      const start = x
      x += CHARACTER * columns
      return start
    })
  }

  override laid(): LaidElement {
    let y = 0
    const edges = this.edges()
    const children = this.rows.map(({ bold, cells, height }) => {
      const top = y
      y += height
      return {
        type: bold ? 'th' : 'tr',
        bold,
        ...{ x: 0, y: top, width: this.size.width, height },
        children: cells.map((content, place) => {
          const { align = 'left', columns } = this.columns[place]!
          return { type: 'td', content, align, width: CHARACTER * columns, maxCharNum: columns, x: edges[place] }
        }),
      }
    })
    return { ...super.laid(), children }
  }
}
