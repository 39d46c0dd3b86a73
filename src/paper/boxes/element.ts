import type { LaidElement, PrintData, PrintElement } from '@/records/print'
import { bind } from '../bind'
import type { Drawing } from '../commands/lines'
import type { PictureReader } from '../raster'
import { parseMargin, type Sides } from '../spacing'

/** Dots of one character, of a line of text and between two of them. */
export const CHARACTER = 12
export const LINE = 24
export const GAP = 12

/** The page that a box is drawn on. */
export interface Page {
  readonly maxCharLine: number
  readonly maxDotsLine: number
  readonly padding: Sides
  readonly pictures?: PictureReader
  /** What the language of label printers does otherwise: it centres nothing, and every text is placed by its width. */
  readonly isLabel: boolean
  getCommand(): Drawing
  parseElements(records: readonly PrintElement[], data: PrintData, parent: Parent): Promise<BaseElement[]>
}

export interface Place {
  x: number
  y: number
}
/** What holds boxes: the page, or a view on it. */
export interface Parent {
  readonly position: Place
  readonly size: { width: number; height: number }
  readonly padding: Sides
  readonly isRoot?: boolean
  getParent(): Parent | undefined
}

/** A box on the page, in dots from the corner of what holds it. */
export class BaseElement {
  readonly position: Place
  readonly size: { width: number; height: number }
  readonly padding: Sides
  readonly margin: Sides
  display: string
  visible = true
  value: any = ''
  /** What the preview shows beside the place. */
  protected shown: Partial<LaidElement> = {}

  constructor(
    protected readonly page: Page,
    readonly record: PrintElement,
    protected readonly parent: Parent,
  ) {
    const { x, y, width, height, padding, margin, display = 'block' } = record
    const inside = parent.padding
    this.display = display
    this.padding = parseMargin(padding)
    this.margin = parseMargin(margin)
    this.position = { x: x ?? inside.left, y: y ?? inside.top + parent.size.height }
    this.size = {
      width: typeof width === 'number' ? width : parent.size.width - inside.left - inside.right,
      height: typeof height === 'number' ? height : typeof padding === 'object' ? this.padding.top : 0,
    }
  }

  async parse(data: PrintData): Promise<void> {
    this.fill(data)
  }
  protected fill(data: PrintData, breaks = false): void {
    const { value, visible } = bind(this.record, data, this.parent, { breaks })
    this.value = value || this.record.data || this.record.text || ''
    this.visible = visible
  }

  /** Whether it prints: a box that was switched off keeps its place. */
  get isPrinted(): boolean {
    return this.visible && this.record.checked !== false
  }
  getContext = (): Page => this.page
  getParent = (): Parent => this.parent
  getData = (): unknown => this.value
  getPadding = (): Sides => this.padding
  getMargin = (): Sides => this.margin
  getBoundingBox() {
    const { x, y } = this.position
    return { left: x, top: y, right: x + this.size.width, bottom: y + this.size.height }
  }
  getContentBox() {
    const { top, right, bottom, left } = this.padding
    return { x: left, y: top, width: this.size.width - left - right, height: this.size.height - top - bottom }
  }
  setPosition = (x: number, y: number): void => void Object.assign(this.position, { x, y })
  setSize = (width: number, height: number): void => void Object.assign(this.size, { width, height })
  setWidth = (width: number): void => void (this.size.width = width)
  setHeight = (height: number): void => void (this.size.height = height)
  setPadding = (padding: Sides): void => void Object.assign(this.padding, padding)
  setMargin = (margin: Sides): void => void Object.assign(this.margin, margin)
  setContentHeight(height: number): void {
    if (typeof this.record.height !== 'number') this.size.height = this.padding.top + height + this.padding.bottom
  }
  getAbsolutePosition({ x, y }: Place = this.position, parent: Parent = this.parent): Place {
    for (let holder: Parent | undefined = parent; holder; holder = holder.getParent()) {
      x += holder.position.x
      y += holder.position.y
    }
    return { x, y }
  }
  toAbsolutePosition = (): Place => this.getAbsolutePosition()

  /** How far in a line of this width stands, between the edges that tables have too. */
  protected inset(width: number, align?: string): number {
    const free = Math.max(0, Math.min(this.size.width, CHARACTER * this.page.maxCharLine - this.position.x) - width)
    return align === 'right' ? free : align === 'center' ? Math.trunc(free / 2) : 0
  }

  async painter(): Promise<void> {
    this.frame()
  }
  protected frame(): void {
    const { border, borderTop, lineWidth = 1 } = this.record
    if (!border && !borderTop) return
    const { x, y } = this.toAbsolutePosition()
    const command = this.page.getCommand()
    if (border) command.setBox(x, y, x + this.size.width, y + this.size.height, lineWidth)
    else command.setLine(x, y, x + this.size.width, y, lineWidth)
  }

  /** As the preview and the editor see it. */
  laid(): LaidElement {
    const { record, position, size, padding, margin, visible, display } = this
    return {
      ...record,
      display,
      visible,
      position,
      size,
      padding,
      margin,
      ...this.shown,
      stored: record,
    } as LaidElement
  }
}
