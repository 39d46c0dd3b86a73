/*
 * Measures and prints the boxes of a page in two steps. parse takes the value from the document,
 * settles size and place and keeps in shown what the preview needs; painter then turns the same
 * numbers into printer commands, so it must run after parse. Places count from the corner of what
 * holds the box and become absolute at painting, which lets a view move its children once they are
 * measured. View has its children parsed by the page and then lays them out.
 */
import type { LaidElement, PrintData } from '@/records/print'
import { captioned } from '../bind'
import { barsOf, mostBars } from '../code128'
import { getFont } from '../fonts'
import { convertToMonochromeV3, scaleImageSize, type PictureInfo } from '../raster'
import { qrSquares, squareSize } from '../qrSize'
import { parseNumValue } from '../spacing'
import { fillText, getStringWidth, splitText } from '../text'
import { BaseElement, CHARACTER, GAP, LINE } from './element'
import { FlexLayout } from './flex'

const widthOf = (text: string): number => CHARACTER * getStringWidth(text)

export class Text extends BaseElement {
  private lines: string[] = []
  private readonly font = getFont(this.record.fontSize)

  override async parse(data: PrintData): Promise<void> {
    this.fill(data, true)
    if (!this.visible) return
    const content = captioned({ ...this.record, label: this.record.label ?? '标题' }, this.value)
    this.shown = { content }
    const { width } = this.parent.size
    const { left, right } = this.parent.padding
    this.wrap(width - left - right)
    // Off labels a block keeps the full width, and painter insets each line in it. Labels and
    // inline boxes shrink to their longest line, which is what align and the layout of a view go
    // by.
    if (!this.page.isLabel && this.display !== 'inline') return
    this.size.width = Math.max(...this.lines.map(widthOf), 0) * this.font.x
    if (this.page.isLabel && this.display !== 'inline') this.align()
  }

  /** In as many lines as this width needs. */
  wrap(width: number): void {
    const { x, height } = this.font
    // A width of 384 dots has room for 384 / 12 = 32 characters; the enlargement is handed on
    // beside it.
    const options = { maxCharLine: width / CHARACTER, fontWidth: x }
    const pieces = String(this.shown.content ?? '').split('\n')
    this.lines = pieces.flatMap((piece) => (piece ? splitText(piece, options) : ['']))
    this.shown.contents = this.lines.length > 1 ? this.lines : undefined
    // Two lines of height 24 take 2 * 24 + 12 = 60 dots. View calls wrap again with other widths,
    // so lines, contents and height are set afresh each time.
    this.setContentHeight(this.lines.length * height + (this.lines.length - 1) * GAP)
  }
  /** Labels have no command for it. */
  private align(): void {
    const free = this.page.maxDotsLine - this.size.width
    if (this.record.align === 'center') this.position.x += free / 2
    // The place already holds the page's left padding, so it is taken off again: on 400 dots a
    // text of 100 that starts at 10 goes to 10 + 300 - 10 = 300 and ends at the edge.
    if (this.record.align === 'right') this.position.x += free - this.page.padding.left
  }

  override async painter(): Promise<void> {
    this.frame()
    const { align, bold, underline } = this.record
    const { x, y, height } = this.font
    const place = this.toAbsolutePosition()
    const command = this.page.getCommand()
    // By its own place: printers align to their head, which may be wider than the paper.
    const isPlaced = this.page.isLabel || this.display === 'inline'
    command.setSelectJustification('left')
    command.setBoldMode(!!bold)
    command.setUnderlineMode(!!underline)
    command.setMag(x, y)
    for (const [index, line] of this.lines.entries()) {
      // Spaces at the end of a line don't count, or text on the right would stop short of the
      // edge. Where the place already holds the alignment, an inset would shift it twice.
      const inset = isPlaced ? 0 : this.inset(widthOf(line.trimEnd()) * x, align)
      command.setText(line, place.x + inset, place.y + index * (height + GAP), { magX: x, magY: y })
    }
  }
}

export class Image extends BaseElement {
  private picture?: PictureInfo

  override async parse(data: PrintData): Promise<void> {
    await super.parse(data)
    const { pictures, maxDotsLine } = this.page
    this.visible &&= !!this.value
    if (!this.visible) return
    if (!pictures) throw new Error('图片无法打印')
    const { width, height, align, label = '标题', hideLabel } = this.record
    const own = { ...(await pictures.info(String(this.value))) }
    this.picture = scaleImageSize(own, Number(width) || undefined, Number(height) || undefined, maxDotsLine)
    this.size.width = Number(width) || this.picture.width
    this.size.height = Number(height) || this.picture.height
    // In a parent of 576 dots a picture of 200 goes to 188 in the middle and to 376 on the right;
    // paddings are not counted.
    const free = this.parent.size.width - this.size.width
    if (this.display === 'block' && align === 'center') this.position.x = free / 2
    if (this.display === 'block' && align === 'right') this.position.x = free
    this.shown = { content: this.value, image: this.picture }
    if (!label || hideLabel) return
    const labelWidth = widthOf(label)
    const labelX = Math.max((this.size.width - labelWidth) / 2, 0)
    // Under a picture 100 high the caption starts at 112, and the box grows to 136 if the record
    // sets no height.
    Object.assign(this.shown, { labelWidth, labelX, labelY: this.picture.height + GAP })
    this.size.height += LINE + GAP
  }

  override async painter(): Promise<void> {
    const { width, height } = this.picture!
    const { x, y } = this.toAbsolutePosition()
    const dots = convertToMonochromeV3(await this.page.pictures!.pixels(this.picture!), width, height)
    const command = this.page.getCommand()
    command.setSelectJustification('left')
    command.setBitmap(dots, width, height, x, y)
    caption(this, this.shown, this.record.label ?? '标题')
  }
}

/** The words under a code or a picture. */
function caption(box: BaseElement, { labelX, labelY }: Partial<LaidElement>, text: string): void {
  if (labelX === undefined) return
  const { x, y } = box.toAbsolutePosition()
  const command = box.getContext().getCommand()
  command.setSelectJustification('left')
  // An enlarged or bold text before it must not carry over: parse measured the caption at normal
  // size.
  command.setMag(1, 1)
  command.setBoldMode(false)
  command.setText(text, x + labelX, y + labelY!)
}

/** What a name needs beside others, with its caption. */
const LEAST = 12 * CHARACTER

export class View extends BaseElement {
  children: BaseElement[] = []

  override async parse(data: PrintData): Promise<void> {
    await super.parse(data)
    const { children = [], direction = 'row', justifyContent = 'space-between', alignItems } = this.record
    if (!this.visible || !children.length) return
    // Inline, so that a text takes the width of its words and not that of the whole view. The
    // template's records are copied for it, not changed.
    const records = children.map((child) =>
      (child.display ?? 'block') === 'block' ? { ...child, display: 'inline' } : child,
    )
    const { height } = this.size
    // A child without a y starts at the top padding plus the height of its parent. With a height
    // of 100 it would land below the view, so the height is 0 while the children are made.
    this.size.height = 0
    const parsed = await this.page.parseElements(records, data, this)
    this.size.height = height
    this.children = parsed.filter((child) => child.isPrinted)
    if (!this.children.length) return
    if (this.display !== 'flex') return this.stack()
    if (direction.includes('row')) this.share()
    const flex = new FlexLayout(this, this.children, {
      direction,
      justifyContent,
      alignItems: alignItems ?? 'flex-start',
    })
    // The first pass gives texts with flex their width. Wrapping them to it changes their heights,
    // so the view is measured again and the second pass places everything anew.
    flex.layout()
    for (const child of this.children) {
      if (!child.record.flex || !(child instanceof Text)) continue
      // A line between two texts would run through the last letter.
      const gap = child === this.children.at(-1) ? 0 : CHARACTER
      child.wrap(child.size.width - gap)
    }
    this.setContentHeight(flex.getContentBoundingBox().height)
    flex.layout()
  }

  /** Texts that are too long to stand side by side go on below, the longest first; dates and numbers as long as they can't. */
  private share(): void {
    const all = this.children.filter((child) => child instanceof Text && !child.record.flex)
    // Names are values with a character outside plain ASCII; '12.50' has none.
    const names = all.filter(({ value }) => !/^[ -~]*$/.test(String(value)))
    const roomFor = (texts: readonly BaseElement[]): number => {
      // In 576 dots with three children, one of them another box of 120, the rest has 576 - 2 * 12
      // - 120 = 432. Children with flex are left out, as their width comes from the layout.
      const others = this.children.filter((child) => !texts.includes(child) && !child.record.flex)
      const gaps = CHARACTER * (this.children.length - 1)
      return this.getContentBox().width - gaps - others.reduce((sum, { size }) => sum + size.width, 0)
    }
    // Two names are shortened alone if at least 288 dots are left for them, 144 for each; with
    // less, all these texts give way.
    const texts = names.length && roomFor(names) >= LEAST * names.length ? names : all
    const room = roomFor(texts)
    const taken = (most: number) => texts.reduce((sum, { size }) => sum + Math.min(size.width, most), 0)
    let most = Math.max(...texts.map(({ size }) => size.width), 0)
    // Lowers the limit a character at a time. With widths of 300 and 100 in 340 dots it stops at
    // 240, where 240 + 100 fits: the first text wraps and the second keeps its width.
    while (most > room / texts.length && taken(most) > room) most -= CHARACTER
    for (const text of texts) {
      if (text.size.width <= most) continue
      text.setWidth(most)
      ;(text as Text).wrap(most)
    }
  }

  /** One below the other, where they don't say their place themselves. */
  private stack(): void {
    let { top: y } = this.padding
    for (const child of this.children) {
      if (child.display === 'absolute') continue
      // A child with its own y stays there, yet its height still moves the next ones down.
      if (child.record.y === undefined) child.position.y = y
      y += child.size.height + (child.record.marginBottom ?? 0)
    }
    // With paddings of 10, heights of 24 and 36 and a marginBottom of 6 on the first, the children
    // stand at 10 and 40 and the view is 86 high.
    this.size.height = y + this.padding.bottom
  }

  override async painter(): Promise<void> {
    this.frame()
    for (const child of this.children) await child.painter()
  }
  override laid(): LaidElement {
    return { ...super.laid(), children: this.children.map((child) => child.laid()) }
  }
}

export class QRcode extends BaseElement {
  override async parse(data: PrintData): Promise<void> {
    await super.parse(data)
    if (!this.visible) return
    const { height, align, label = '标题', hideLabel } = this.record
    this.size.height = Number(height) || 260
    const free = this.parent.size.width - this.size.width
    if (this.display === 'block' && align === 'center') this.position.x = free / 2
    if (this.display === 'block' && align === 'right') this.position.x = free
    this.shown = { content: String(this.value) }
    if (!label || hideLabel) return
    const labelWidth = widthOf(label)
    const labelX = Math.max((this.size.width - labelWidth) / 2, 0)
    // The caption lies within the height, unlike that of a picture: at 260 it starts at 224.
    Object.assign(this.shown, { labelWidth, labelX, labelY: this.size.height - LINE - GAP })
  }
  override async painter(): Promise<void> {
    this.frame()
    const { align, level = 'M', lineWidth = 6 } = this.record
    const { content, labelY = this.size.height } = this.shown
    const { x, y } = this.toAbsolutePosition()
    const squares = qrSquares(content, level)
    // The limit downwards is the caption's top, or the whole height without a caption, as the
    // words share the box with the code.
    const qrsize = squareSize(lineWidth, squares, Math.min(this.size.width, labelY))
    // In its own box, like the words under it: a command would set it to the middle of the printer's head.
    const inset = this.inset(squares * qrsize, align)
    const command = this.page.getCommand()
    command.setSelectJustification('left')
    command.setQrcode(content, x + inset, y, { level, qrsize })
    caption(this, this.shown, this.record.label ?? '标题')
  }
}

export class Barcode extends BaseElement {
  private readonly barHeight = Number(this.record.height) || 90
  private narrow = 1

  override async parse(data: PrintData): Promise<void> {
    await super.parse(data)
    if (!this.visible) return
    const content = String(this.value)
    this.shown = { content }
    const { align, lineWidth, barType = '128' } = this.record
    // Bars of one dot are hard to read: two, where the label has room for them.
    this.narrow = lineWidth ?? (this.page.isLabel && mostBars(content) * 2 <= this.parent.size.width ? 2 : 1)
    if (this.page.isLabel && align === 'center') {
      // Labels have no command for it.
      this.size.width = barsOf(content, barType) * this.narrow
      this.position.x = Math.max(Math.trunc((this.parent.size.width - this.size.width) / 2), 0)
    }
    this.size.height = this.barHeight
    if (this.record.hideLabel) return
    const labelWidth = widthOf(content)
    const labelX = Math.max((this.size.width - labelWidth) / 2, 0)
    // Bars of 90 have their number at 96 and make a box of 90 + 30 = 120.
    Object.assign(this.shown, { labelWidth, labelX, labelY: this.barHeight + 6, labelHeight: LINE + 6 })
    this.size.height += LINE + 6
  }
  override async painter(): Promise<void> {
    this.frame()
    const { align, barType = '128' } = this.record
    const { x, y } = this.toAbsolutePosition()
    const command = this.page.getCommand()
    // The number is written below: the printer would write it once more.
    const bars = this.page.isLabel ? { human: 0, narrow: this.narrow, width: this.narrow * 2 } : { width: this.narrow }
    command.setSelectJustification(align)
    command.setBarcode(this.shown.content, x, y, { barType, height: this.barHeight, ...bars })
    caption(this, this.shown, this.shown.content)
  }
}

export class Hline extends BaseElement {
  override async parse(data: PrintData): Promise<void> {
    await super.parse(data)
    if (!this.visible) return
    const { align = 'left', lineWidth = 1, fill = '-' } = this.record
    const options = { fillWith: fill, fontWidth: lineWidth, maxCharLine: this.page.maxCharLine }
    this.shown = { content: fillText(String(this.value), align.toLowerCase(), options) }
    this.size.height = LINE
  }
  override async painter(): Promise<void> {
    this.frame()
    const { x, y } = this.toAbsolutePosition()
    const command = this.page.getCommand()
    command.setMag(0, 0)
    command.setBoldMode(false)
    command.setSelectJustification('left')
    command.setText(this.shown.content, x, this.page.isLabel ? y - 5 : y)
  }
}

/** Goes to its other end, or as far as its size says; of what holds it, whose height is known at last. */
export class Line extends BaseElement {
  protected end() {
    const { x2, y2, width, height } = this.record
    // Without a width the end keeps the x of the start, without a height its y: one of them alone
    // gives a level or an upright line.
    const to = (end: number | undefined, start: number, size: unknown, whole: number) =>
      end || (size === undefined ? start : start + parseNumValue(size, whole))
    const { size } = this.parent
    return {
      x: to(x2, this.position.x, width, size.width),
      y: to(y2, this.position.y, height, size.height),
    }
  }
  protected corners(): [number, number, number, number, number] {
    const from = this.toAbsolutePosition()
    // The end counts from the parent's corner like the start, so both get the same offsets.
    const to = this.getAbsolutePosition(this.end())
    return [from.x, from.y, to.x, to.y, this.record.lineWidth ?? 1]
  }
  override async painter(): Promise<void> {
    this.page.getCommand().setLine(...this.corners())
  }
  override laid(): LaidElement {
    const { x: x2, y: y2 } = this.end()
    return { ...super.laid(), position: { ...this.position, x2, y2 } }
  }
}

export class Rect extends Line {
  override async parse(data: PrintData): Promise<void> {
    await super.parse(data)
    // This height is for the layout around the box; the drawn corners come from end, which reads
    // the record.
    this.size.height = typeof this.record.height === 'number' ? this.record.height : 40
  }
  override async painter(): Promise<void> {
    this.page.getCommand().setBox(...this.corners())
  }
}
