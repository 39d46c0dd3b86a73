import { entryOf } from '@/common/entryOf'
import type { LaidElement, PrintData, PrintElement, PrintPanel } from '@/records/print'
import { Barcode, Hline, Image, Line, QRcode, Rect, Text, View } from '../boxes/boxes'
import { GAP, LINE, type BaseElement, type Page, type Parent } from '../boxes/element'
import { Table } from '../boxes/table'
import { CpclCommand, TsplCommand } from '../commands/lines'
import type { PictureReader } from '../raster'
import { parseMargin, type Sides } from '../spacing'
import { sheetTitle } from '../sheetTitle'
import { Panel } from './panel'

type Maker = new (page: Page, record: PrintElement, parent: Parent) => BaseElement
/** What both languages can place. */
const ELEMENTS: Record<string, Maker> = {
  view: View,
  text: Text,
  image: Image,
  table: Table,
  qrcode: QRcode,
  barcode: Barcode,
  hline: Hline,
  line: Line,
  rect: Rect,
}

/** What printers may miss of a label's end. */
const EDGE = 2 * GAP

/** A page whose boxes are placed in dots. */
abstract class DotPanel extends Panel implements Page, Parent {
  abstract readonly maxCharLine: number
  abstract readonly maxDotsLine: number
  abstract readonly isLabel: boolean
  abstract readonly size: { width: number; height: number }
  abstract readonly padding: Sides
  readonly position = { x: 0, y: 0 }
  readonly isRoot = true

  constructor(
    panel: PrintPanel,
    readonly pictures?: PictureReader,
  ) {
    super(panel)
  }

  protected abstract override readonly command: CpclCommand | TsplCommand
  protected abstract begin(height: number): void
  protected end(): void {
    this.command.setPrint()
  }
  getCommand = (): CpclCommand | TsplCommand => this.command
  getParent = (): undefined => undefined

  async parseElements(records: readonly PrintElement[], data: PrintData, parent: Parent): Promise<BaseElement[]> {
    const elements: BaseElement[] = []
    for (const record of records) {
      // Receipts know nothing of it either.
      if (record.type === 'vline') continue
      const Element = entryOf(ELEMENTS, record.type)
      if (!Element) throw new Error(`未知元素，${record.type}`)
      const element = new Element(this, record, parent)
      elements.push(element)
      await element.parse(data)
      const isInFlow = element.display === 'block' || element.display === 'flex'
      if (!isInFlow) continue
      if (parent === this && !this.isLabel) element.margin.bottom += GAP
      if (element.visible) parent.size.height += element.size.height + element.margin.top + element.margin.bottom
    }
    return elements
  }

  protected async lay(data: PrintData): Promise<LaidElement[]> {
    const elements = await this.parseElements(this.panel.elements!, data, this)
    const pages = this.pages(elements.filter((element) => element.isPrinted))
    for (const [place, page] of pages.entries()) {
      if (place) page.unshift(await this.title(data, place + 1, pages.length))
      this.begin(this.panel.pageHeight || this.size.height + 3 * GAP)
      for (const element of page) await element.painter()
      this.end()
    }
    return this.strip(elements, pages)
  }

  /** On a sheet of fixed height, rows that would run over its totals go on further ones, and the totals go with the last. */
  private pages(elements: BaseElement[]): BaseElement[][] {
    const { pageHeight } = this.panel
    let table = elements.find((element) => element instanceof Table)
    if (!pageHeight || !table) return [elements]
    const { y } = table.position
    const isBelow = ({ display, position }: BaseElement) => display === 'absolute' && position.y > y
    const totals = elements.filter(isBelow)
    const bottom = pageHeight - EDGE
    const end = Math.min(bottom, ...totals.map(({ position }) => position.y))
    const pages = [elements.filter((element) => !isBelow(element))]
    while (table) {
      table = table.cut(bottom, end, this.padding.top + LINE + GAP)
      if (table) pages.push([table])
    }
    pages.at(-1)!.push(...totals)
    return pages
  }

  private async title(data: PrintData, page: number, pages: number): Promise<BaseElement> {
    const text = sheetTitle(data, page, pages, this.maxCharLine)
    const { left: x, top: y } = this.padding
    const title = new Text(this, { type: 'text', text, hideLabel: true, display: 'absolute', x, y }, this)
    await title.parse(data)
    return title
  }

  /** To look at, the sheets hang together. */
  private strip(elements: readonly BaseElement[], pages: readonly BaseElement[][]): LaidElement[] {
    const { pageHeight = 0 } = this.panel
    const tables = pages.map((page) => page.find((element) => element instanceof Table))
    if (pages.length === 1) return elements.map((element) => element.laid())
    const onPage = (element: BaseElement, page: number): LaidElement => {
      const { x, y } = element.position
      return { ...element.laid(), position: { x, y: y + page * pageHeight } }
    }
    const laid = elements.flatMap((element) => {
      if (element !== tables[0]) return onPage(element, pages.at(-1)!.includes(element) ? pages.length - 1 : 0)
      return tables.map((table, page) => {
        const { position, size, margin } = table!
        const next = tables[page + 1]?.position.y ?? 0
        return { ...table!.laid(), margin: { ...margin, bottom: pageHeight - position.y - size.height + next } }
      })
    })
    return [...laid, ...pages.slice(1).map(([title], place) => onPage(title!, place + 1))]
  }
}

export class CpclPanelTemplate extends DotPanel {
  protected readonly command = new CpclCommand()
  readonly maxCharLine = this.panel.maxCharLine || 68
  readonly maxDotsLine = this.panel.maxDotsLine || 824
  readonly isLabel = false
  readonly size = { width: this.maxDotsLine, height: 0 }
  readonly padding = parseMargin(0)

  protected begin(pageHeight: number): void {
    this.command.init({ pageHeight, leftOffset: this.panel.leftOffset || 0 })
  }
  protected override end(): void {
    if (this.panel.pageHeight) this.command.setForm()
    super.end()
  }
}

const millimetres = (dots: number): number => Math.trunc(dots / 8)

export class TsplPanelTemplate extends DotPanel {
  protected readonly command = new TsplCommand()
  readonly maxCharLine = this.panel.maxCharLine || 33
  readonly maxDotsLine = this.panel.maxDotsLine || 400
  readonly isLabel = true
  readonly size = { width: this.panel.pageWidth || 400, height: 0 }
  readonly padding = parseMargin(this.panel.padding)

  protected begin(): void {
    const { pageWidth, pageHeight } = this.panel
    this.command.init({ pageWidth: millimetres(pageWidth || 400), pageHeight: millimetres(pageHeight || 280) })
    this.command.setGap(2)
    this.command.setDirection(1)
    this.command.setCls()
  }
}
