/*
 * Builds a page from whole texts, images, codes and table cells and leaves the breaking of lines
 * to the printer. The walk of the base class still splits texts and lays table lines, but these go
 * no further than the returned elements. The state shared between the methods is members: while a
 * flex view is being walked, texts, images and QR codes are pushed onto it, and otherwise they go
 * straight to the command. The view then adds the collected row as one piece.
 */
import type { LaidElement, PrintData, PrintElement } from '@/records/print'
import { YmHtmlCommand, type HtmlCell, type Inline, type Style } from '../commands/html'
import { cellText, layColumns, overflowOf, rowsOf } from '../columns'
import { getFont } from '../fonts'
import { fillEllipsisText, getStringWidth } from '../text'
import { CharacterPanel } from './characters'

const DOTS = 12
/** To two decimals, a half upwards. */
const percent = (part: number, whole: number): number => Math.round((part / whole) * 10_000 + 1e-7) / 100

/**
 * Unset properties become undefined; a font size without a ymPx gives no size either.
 */
const styleOf = ({ align, bold, underline, fontSize }: LaidElement): Style => ({
  'text-align': align,
  'font-weight': bold ? 'bold' : undefined,
  'text-decoration': underline ? 'underline' : undefined,
  'font-size': fontSize && getFont(fontSize).ymPx ? `${getFont(fontSize).ymPx}px` : undefined,
})

/** The page of a maker whose printers set the text themselves: lines of characters serve the preview alone. */
export class YmHtmlPanelTemplate extends CharacterPanel {
  protected readonly command = new YmHtmlCommand()
  /** What stands side by side in the row under way. */
  private members: Inline[] | undefined

  /**
   * Texts in views must reach printText as well, since that is where they are put into the row or
   * on the page.
   */
  protected override isAlone(): boolean {
    return true
  }

  /**
   * The split lines handed over by the base class are left out; content goes on unsplit.
   */
  protected printText(element: LaidElement): void {
    const { content } = element
    if (this.members) this.members.push({ type: 'text', tag: 'label', content, style: styleOf(element) })
    else this.command.addText(content, styleOf(element), 'p')
  }

  protected override async view(element: LaidElement, stored: PrintElement, data: PrintData, parent: unknown) {
    if (!this.fill(element, stored, data, parent).visible) return
    // Kept so that a view inside a view gives the row back to the outer one when it is done.
    const outer = this.members
    const members: Inline[] = []
    // A view that isn't flex clears the row, so its children go straight to the page even when it
    // stands inside a flex view.
    this.members = stored.display === 'flex' ? members : undefined
    element.children = await this.walk(stored.children ?? [], data, element)
    this.members = outer
    // Empty when the view isn't flex or when no child joined the row. Barcodes and rules don't
    // join; they were added to the page during the walk.
    if (!members.length) return
    const { justifyContent = '' } = stored
    const width = `${(100 / members.length).toFixed(2)}%`
    for (const [place, { style }] of members.entries()) {
      const isEnd = place === members.length - 1 && place > 0
      // Three members get left, center and right, each 33.33% wide; a single one stays left.
      const between = place === 0 ? 'left' : isEnd ? 'right' : 'center'
      const ways: Record<string, Style> = {
        'space-between': { width, 'text-align': between },
        'space-evenly': { width, 'text-align': 'center' },
      }
      // Changes the very style objects held by members, so addView sees the result. The left here
      // replaces a text's own alignment unless one of the two ways sets another.
      Object.assign(style, { 'text-align': 'left', ...ways[justifyContent] })
    }
    const align = { center: 'center', 'flex-end': 'right' }[justifyContent]
    this.command.addView(members, { display: 'flex', 'text-align': align }, 'p')
  }
  /**
   * The base class demands it, but the view method above adds its row itself and doesn't call it.
   */
  protected printView(): void {}

  /**
   * The text is the bare value, not the filled line, and just the first character of fill is used.
   */
  protected printRule({ fill = '-' }: LaidElement, text: string): void {
    this.command.addHR({ text, char: fill[0] ?? '-' })
  }
  protected printImage(element: LaidElement, address: string): void {
    const { width, height } = element
    const style = styleOf(element)
    // In a row the image goes without its width and height; these are passed on just for an image
    // that stands alone.
    if (this.members) return void this.members.push({ type: 'image', tag: 'img', src: address, style })
    this.command.addImage(address, { ...(width && { width }), ...(height && { height }), style })
  }
  protected printBarcode(element: LaidElement): void {
    this.command.addBarcode(element.content, element.barType, styleOf(element))
  }
  protected printQrcode(element: LaidElement): void {
    const { content, label, hideLabel } = element
    const style = styleOf(element)
    if (this.members) return void this.members.push({ type: 'qrcode', tag: 'label', content, style })
    // A label is printed just here, outside a row; in a row the code goes without one.
    this.command.addQRCode(content, style)
    if (label && !hideLabel) this.command.addText(label)
  }

  protected override table(element: LaidElement, stored: PrintElement, data: PrintData, parent: unknown): void {
    // Run for the children it sets on the element; its call of printTable ends in the empty method
    // below.
    super.table(element, stored, data, parent)
    const columns = layColumns(stored.columns, this.maxCharLine, 'width')
    if (!columns.length) return
    // For example, 10 of 32 characters give a width of 120 and a rate of 31.25.
    const place = ({ align, columns: own }: (typeof columns)[number]): HtmlCell => ({
      align,
      width: DOTS * own,
      widthRate: percent(own, this.maxCharLine),
    })
    const rows = rowsOf(stored, data)
    const body = rows.flatMap((row, $index) => {
      const lines: HtmlCell[][] = [[]]
      for (const column of columns) {
        const text = cellText(column, { ...row, $index }, rows, data, this.writing)
        const size = { maxCharLine: column.columns }
        // The mode depends on whether this text is wider than its column, so the same column may
        // break in one row and not in the next.
        const mode = overflowOf(column, getStringWidth(text) > column.columns)
        const content = mode === 'ellipsis' ? fillEllipsisText(text, size) : text
        if (mode !== 'newline') {
          lines.at(-1)!.push({ ...place(column), content })
          continue
        }
        // What stood before it keeps its row; the name has one of its own.
        const before = [...lines.at(-1)!]
        // A long name in the first of three columns finds nothing before it and takes the current
        // line across all three; the next line starts with an empty cell and receives the other
        // two. Had a filled cell stood before the name, that cell would keep its line and the row
        // would come to three.
        if (before.some((cell) => cell.content)) lines.push([])
        lines.at(-1)!.splice(0, Infinity, { align: column.align, content, colspan: columns.length })
        // Blank copies of the earlier cells, and one for this column, keep the following cells
        // under their own headers.
        lines.push([...before.map((cell) => ({ ...cell, content: '' })), place(column)])
      }
      return lines
    })
    const header = columns.map((column) => ({ ...place(column), content: column.label ?? '' }))
    this.command.addTable([header, ...body], stored.style, !!stored.border)
  }
  protected printTable(): void {}

  protected close(): void {
    this.command.addBreak()
  }
}
