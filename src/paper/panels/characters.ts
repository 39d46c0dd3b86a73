/*
 * Walks the stored elements of a panel in order and turns them into lines of characters, leaving
 * the output itself to the print methods of a subclass. Texts, codes and rules are bound to the
 * data and given their content before the matching print method is called; views and tables gather
 * their lines from children or rows first. The laid copies come back as a tree, so one pass serves
 * both the printer and whoever reads the result. After the last element, close runs once.
 */
import type { LaidElement, PrintData, PrintElement } from '@/records/print'
import { bind, captioned, type Binding, type Writing } from '../bind'
import {
  cellText,
  inFont,
  layColumns,
  rowLines,
  rowsOf,
  type LaidCell,
  type LaidColumn,
  type LaidLine,
} from '../columns'
import { getFont } from '../fonts'
import { ends, fillAround, fillStart, fillText, splitText } from '../text'
import { Panel } from './panel'

const DOTS = 12
/**
 * A cell 4 characters wide gets a width of 48.
 */
const cellOf = ({ content, align, columns }: LaidCell) => ({ type: 'td', content, align, width: DOTS * columns })

/** Receipts are lines of characters: what the languages of receipt printers have alike. */
export abstract class CharacterPanel extends Panel {
  /**
   * A missing or zero setting falls back to 32. The value is read while the object is being built,
   * so the constructor of Panel must have set panel by then.
   */
  protected readonly maxCharLine = this.panel.maxCharLine || 32
  /** What outside text must not do here. */
  protected readonly writing: Writing = {}

  protected abstract printText(element: LaidElement, lines: string[]): void
  protected abstract printView(element: LaidElement, lines: string[]): void
  protected abstract printRule(element: LaidElement, text: string): void
  protected abstract printTable(element: LaidElement, header: string, rows: string[]): void
  protected abstract printImage(element: LaidElement, address: string): Promise<void> | void
  protected abstract printBarcode(element: LaidElement): void
  protected abstract printQrcode(element: LaidElement): void
  protected printRaw(_element: LaidElement): void {}
  protected abstract close(): void

  protected async lay(data: PrintData): Promise<LaidElement[]> {
    // The panel itself goes in as the parent, and isAlone compares against it by identity; passing
    // a copy would keep texts from printing.
    const elements = await this.walk(this.panel.elements!, data, this.panel)
    this.close()
    return elements
  }

  protected async walk(elements: readonly PrintElement[], data: PrintData, parent: unknown): Promise<LaidElement[]> {
    const laid: LaidElement[] = []
    for (const stored of elements) {
      // A shallow copy: later steps set content, children or visible on it, while the record of
      // the panel stays as it was and can be reached through stored.
      const element: LaidElement = { ...stored, stored } as LaidElement
      laid.push(element)
      // Just false skips an element, a missing checked does not. The skipped one still stands in
      // the result.
      if (stored.checked !== false) await this.draw(element, stored, data, parent)
    }
    return laid
  }

  /** Fills an element; a hidden one ends here. */
  protected fill(element: LaidElement, stored: PrintElement, data: PrintData, parent: unknown, more = {}): Binding {
    // Options in more come last and win over writing where both have the same key.
    const bound = bind(stored, data, parent, { ...this.writing, ...more })
    element.visible = bound.visible
    return bound
  }

  private async draw(element: LaidElement, stored: PrintElement, data: PrintData, parent: unknown): Promise<void> {
    const { type } = stored
    // Raw commands leave before fill, so neither binding nor the visibility check touches them.
    if (type === 'cmd') return this.printRaw(element)
    if (type === 'view') return this.view(element, stored, data, parent)
    if (type === 'table') return this.table(element, stored, data, parent)
    // Other types stay in the laid tree, but print nothing and raise no error.
    if (!['text', 'image', 'barcode', 'qrcode', 'hline'].includes(type)) return
    const { value, visible } = this.fill(element, stored, data, parent, {
      breaks: type === 'text',
      alwaysVisible: this.alwaysPrints.includes(type),
    })
    if (!visible) return
    if (type === 'image') {
      // An image without an address counts as hidden and does not reach the printer.
      element.visible = !!value
      if (value) await this.printImage(element, String(value))
      return
    }
    element.content =
      type === 'text' ? captioned(stored, value) : type === 'hline' ? this.rule(stored, value) : String(value)
    if (type === 'text') {
      // Wider characters take more room, so the width of the font goes into the split. A text
      // inside a view is split here too, but its printing is left to the view.
      const lines = this.split(element.content, getFont(stored.fontSize).x)
      if (lines.length > 1) element.contents = lines
      if (this.isAlone(element, parent)) this.printText(element, lines)
    } else if (type === 'hline') this.printRule(element, String(value))
    else if (type === 'barcode') this.printBarcode(element)
    else this.printQrcode(element)
  }
  protected readonly alwaysPrints: readonly string[] = []
  /** A text in a view is part of the view's line. */
  protected isAlone(element: LaidElement, parent: unknown): boolean {
    return parent === this.panel && element.display !== 'inline'
  }

  protected split(content: string, fontWidth = 1): string[] {
    const { maxCharLine } = this
    // Line breaks split first. An empty piece becomes one empty string, so a blank line between
    // two texts survives as a line of its own.
    return content.split('\n').flatMap((piece) => (piece ? splitText(piece, { maxCharLine, fontWidth }) : ['']))
  }

  private rule({ align = 'left', fill = '-', width }: PrintElement, value: unknown): string {
    // For a rule, width is a multiple of the character width; 0, a missing or a non-numeric one
    // counts as 1.
    const size = { fillWith: fill, fontWidth: Number(width) || 1, maxCharLine: this.maxCharLine }
    return fillText(String(value), align.toLowerCase(), size)
  }

  /** Several texts on one line; what doesn't fit goes on below it. */
  protected async view(element: LaidElement, stored: PrintElement, data: PrintData, parent: unknown): Promise<void> {
    const { visible } = this.fill(element, stored, data, parent)
    if (!visible) return
    // With this element as parent, texts don't print themselves. Images, codes and rules among the
    // children do print during this walk, and so come before the line of texts.
    const children = await this.walk(stored.children ?? [], data, element)
    element.children = children
    const texts = children.filter(({ type }) => type === 'text')
    const said = (child?: LaidElement): string =>
      child && child.visible !== false && child.checked !== false ? String(child.content ?? '') : ''
    // A font twice as wide halves the room: of 33 characters 16 are left, because the half one is
    // cut off.
    const options = { maxCharLine: Math.trunc(this.maxCharLine / getFont(stored.fontSize).x) }
    const { justifyContent } = stored
    if (justifyContent === 'space-between') {
      // Just the first two texts are placed. A hidden first one still counts as an empty left end,
      // so the second does not move into its place.
      element.contents = ends(said(texts[0]), said(texts[1]), options.maxCharLine)
    } else {
      const joined = texts.map(said).filter(Boolean).join(' ')
      // The cast is for the type checker alone; a justifyContent not listed here finds no filler,
      // and its lines stay as they were split.
      const place = { center: fillAround, 'flex-end': fillStart }[justifyContent as 'center']
      element.contents = splitText(joined, options).map((line) => (place ? place(line, ' ', options) : line))
    }
    element.content = element.contents.join('\n')
    this.printView(element, element.contents)
  }

  /** How many times as wide as normal the rows of a table are printed. */
  protected tableFont = (_element: PrintElement): number => 1

  /**
   * Tables don't pass through fill, so visible is not set here. Without columns the method ends
   * before it prints or sets children.
   */
  protected table(element: LaidElement, stored: PrintElement, data: PrintData, _parent: unknown): void {
    const columns = inFont(layColumns(stored.columns, this.maxCharLine, 'width'), this.tableFont(stored))
    if (!columns.length) return
    const rows = rowsOf(stored, data)
    // The header overrides the overflow of its columns, so labels don't follow the mode chosen for
    // the cells.
    const header = rowLines(
      columns.map((column) => ({ ...column, overflow: '' })),
      columns.map(({ label = '' }) => label),
    )
    // $index counts from 0 and, coming last, replaces a field of that name in the row. One row may
    // need several lines, and each of them becomes a tr of its own.
    const lines = rows.flatMap((row, place) => this.row(columns, { ...row, $index: place }, rows, data))
    element.children = [
      ...header.map(({ text, cells }) => ({ type: 'th', content: text, bold: true, children: cells.map(cellOf) })),
      ...lines.map(({ text, cells }) => ({ type: 'tr', content: text, children: cells.map(cellOf) })),
    ]
    this.printTable(
      element,
      header.map(({ text }) => text).join('\n'),
      lines.map(({ text }) => text),
    )
  }
  private row(columns: readonly LaidColumn[], row: Record<string, any>, rows: any[], data: PrintData): LaidLine[] {
    return rowLines(
      columns,
      columns.map((column) => cellText(column, row, rows, data, this.writing)),
    )
  }
}
