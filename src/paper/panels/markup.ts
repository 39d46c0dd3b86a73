import type { LaidElement } from '@/records/print'
import { FeTkCommand, XhTkCommand } from '../commands/markup'
import { getFont } from '../fonts'
import { fillAround } from '../text'
import { CharacterPanel } from './characters'

/** The receipt of a maker's cloud printer, which would break long lines anywhere. */
abstract class MarkupPanel extends CharacterPanel {
  protected abstract override readonly command: XhTkCommand | FeTkCommand
  /** A remark with "<CUT>" in it would cut the paper. */
  protected override readonly writing = { markup: true }

  protected printText({ align, bold, fontSize = 'sd' }: LaidElement, lines: string[]): void {
    for (const line of lines) this.command.text(line, { align, bold, fontSize })
  }
  protected printView({ align, bold, fontSize }: LaidElement, lines: string[]): void {
    for (const line of lines) this.command.text(line, { align, bold, fontSize })
  }
  protected printRule({ content }: LaidElement): void {
    this.command.text(content)
  }
  protected printTable(_: LaidElement, header: string, rows: string[]): void {
    for (const line of header.split('\n')) this.command.text(line, { bold: true, align: 'left' })
    for (const row of rows) this.command.text(row, { align: 'left' })
  }
  protected printImage(): void {
    this.command.image()
  }
  protected printBarcode({ content, barType: type, lineWidth, height = 60, position = 'none' }: LaidElement): void {
    this.command.barcode(content, { type, lineWidth, height: Number(height), position: String(position) })
  }
  protected printQrcode({ content, size, level = 'Q', align = 'left', label, hideLabel }: LaidElement): void {
    this.command.qrcode(content, { size: Number(size ?? 8), level, align })
    // Under its code.
    if (label && !hideLabel) this.printText({ type: 'text', content: label, align, fontSize: '' }, [label])
  }
  protected close(): void {
    const { autoFeedRow, autoCutter } = this.panel
    this.command.br(autoFeedRow || 1)
    if (autoCutter !== false) this.command.cut()
  }
}

export class XhTkPanelTemplate extends MarkupPanel {
  protected readonly command = new XhTkCommand()
}
export class FeTkPanelTemplate extends MarkupPanel {
  protected readonly command = new FeTkCommand()

  /** The printer centres large text only: blanks do it for the other. */
  protected override printText(element: LaidElement, lines: string[]): void {
    const { align, fontSize } = element
    if (align !== 'center') return super.printText(element, lines)
    if (fontSize === 'md') return super.printText({ ...element, fontSize: 'md-ct' }, lines)
    const size = { maxCharLine: this.maxCharLine, fontWidth: getFont(fontSize).x }
    super.printText(
      element,
      lines.map((line) => fillAround(line, ' ', size).trimEnd()),
    )
  }
}
