/*
 * Queues the commands of a receipt on one shared command object, in the order in which they are to
 * reach the printer. The constructor starts with init and the settings for the whole receipt, the
 * walk of the base class then calls the print methods element by element, and close adds the feed
 * and the cut. Styles stay in force on the printer until changed, so a method here has to set what
 * it depends on and undo what the next one doesn't set.
 */
import type { LaidElement, PrintElement, PrintPanel } from '@/records/print'
import { EscCommand } from '../commands/esc'
import { getFont } from '../fonts'
import { convertToMonochromeV3, scaleImageSize, type PictureReader } from '../raster'
import { qrSquares, squareSize } from '../qrSize'
import { CharacterPanel } from './characters'

/**
 * Keys are lower case because printBarcode lowers the position before it looks it up.
 */
const POSITIONS: Record<string, number> = { '': 0, above: 1, below: 2, all: 3 }

/** The receipt of a Bluetooth printer. */
export class EscPanelTemplate extends CharacterPanel {
  protected readonly command = new EscCommand()
  /**
   * These go to bind as alwaysVisible. The base class reads the list while drawing, after
   * construction, so this value is in place by then.
   */
  protected override readonly alwaysPrints = ['barcode', 'hline']
  private readonly maxDotsLine: number
  private readonly lineSpace: number

  constructor(
    panel: PrintPanel,
    private readonly pictures?: PictureReader,
  ) {
    super(panel)
    const { leftOffset = 0, lineSpace = 0, maxDotsLine } = panel
    this.maxDotsLine = maxDotsLine || 384
    this.lineSpace = lineSpace
    // Initialising a printer puts its settings back to their defaults, so init has to come before
    // the margin and the line space.
    this.command.add('init')
    if (leftOffset > 0) this.command.add('setLeftMargin', leftOffset)
    if (lineSpace > 0) this.command.add('setLineSpace', lineSpace)
  }

  private print(lines: readonly string[]): void {
    // The printer holds text back until it is told to print, so each line gets its own setPrint;
    // an empty string thus still gives a blank line.
    for (const line of lines) this.command.add('setText', line).add('setPrint')
  }
  /**
   * All six settings are sent each time, even when unset, so a text doesn't inherit them from the
   * element before it.
   */
  private style({ align = 'left', bold, underline, rotate = 0, reversemode, fontSize }: LaidElement): void {
    this.command
      .add('setSelectJustification', align)
      .add('setBoldMode', !!bold)
      .add('setUnderlineMode', !!underline)
      .add('setRotate90', rotate)
      .add('setReverseMode', !!reversemode)
      .add('setCharacterSize', getFont(fontSize).value)
  }

  protected printText(element: LaidElement, lines: string[]): void {
    this.style(element)
    this.print(lines)
    // Rules, tables and captions name no style of their own, and would go on with this one.
    if (element.bold) this.command.add('setBoldMode', false)
    // Alignment and character size are not put back here, which is why printRule and printTable
    // send their own.
    if (element.underline) this.command.add('setUnderlineMode', false)
    if (element.reversemode) this.command.add('setReverseMode', false)
    if (element.rotate) this.command.add('setRotate90', 0)
  }
  /**
   * A view's lines take the style of the view itself; the styles of the texts in it play no part.
   */
  protected printView = this.printText

  protected printRule({ align, content }: LaidElement): void {
    // The line was already filled to its length by the base class, so a larger size left by an
    // earlier text would make it run over.
    this.command.add('setCharacterSize', 0).add('setSelectJustification', align)
    this.print([content])
  }

  /**
   * Has to match the size printTable sends: the base class lays the columns for this width, and
   * with another one the rows would no longer fit the paper.
   */
  protected override tableFont = ({ fontSize }: PrintElement): number => getFont(fontSize).x
  protected printTable({ fontSize }: LaidElement, header: string, rows: string[]): void {
    // Bold covers the header alone and is switched off before the rows. Splitting the header
    // undoes the join made by the base class.
    this.command.add('setSelectJustification').add('setCharacterSize', getFont(fontSize).value).add('setBoldMode', true)
    this.print(header.split('\n'))
    this.command.add('setBoldMode', false)
    this.print(rows)
  }

  protected async printImage(element: LaidElement, address: string): Promise<void> {
    // Without a picture reader the error ends the printing of the whole panel, not just of this
    // image.
    if (!this.pictures) throw new Error('图片无法打印')
    const { width, height, align, label = '', hideLabel } = element
    // A width or height that is 0, missing or not a number is passed on as undefined.
    const picture = scaleImageSize(
      { ...(await this.pictures.info(address)) },
      Number(width) || undefined,
      Number(height) || undefined,
      this.maxDotsLine,
    )
    // The scaled size is written back, so that the laid element, the pixels and the bitmap command
    // agree on it.
    Object.assign(element, { image: picture, width: picture.width, height: picture.height })
    const dots = convertToMonochromeV3(await this.pictures.pixels(picture), picture.width, picture.height)
    const isCaptioned = !!label && !hideLabel
    this.command.add('setSelectJustification', align).add('setBitmap', dots, picture.width, picture.height)
    // With a caption, the feed that caption starts with takes the place of this setPrint.
    if (!isCaptioned) this.command.add('setPrint')
    if (this.lineSpace > 0) this.command.add('setLineSpace', this.lineSpace)
    if (isCaptioned) this.caption(label, 4)
    else if (!hideLabel) this.print([''])
  }
  /** Close to its own code and away from the next one, so that nobody scans the wrong one. */
  private caption(label: string, gap: number): void {
    // The feed sets the distance to the code above, the first setPrint prints the label, and the
    // second leaves an empty line below it.
    this.command.add('setPrintAndFeed', gap).add('setText', label).add('setPrint').add('setPrint')
  }

  protected printBarcode({
    align,
    position = 'none',
    lineWidth = 2,
    height = 60,
    barType,
    content,
  }: LaidElement): void {
    this.command.add('setSelectJustification', align)
    const place = POSITIONS[String(position).toLowerCase()]
    if (place !== undefined) this.command.add('setHRIPosition', place)
    // Width and height must be in force before the content, which is what makes the printer draw
    // the bars.
    this.command
      .add('setBarcodeWidth', lineWidth)
      .add('setBarcodeHeight', Number(height))
      .add('setBarcodeContent', barType, content)
  }

  protected printQrcode(element: LaidElement): void {
    const { align, size, level, content, label = '', hideLabel, display = 'block' } = element
    // The left margin takes from the width of the paper: 384 dots with an offset of 24 leave 360.
    const room = this.maxDotsLine - (this.panel.leftOffset ?? 0)
    // Size and error correction come before the data is stored, and setPrintQRCode then draws what
    // was stored.
    this.command
      .add('setSelectJustification', align)
      .add('setSelectSizeOfModuleForQRCode', squareSize(Number(size) || 8, qrSquares(content, level ?? 'Q'), room))
      .add('setSelectErrorCorrectionLevelForQRCode', level)
      .add('setStoreQRCodeData', content)
      .add('setPrintQRCode')
    // Codes need white around them; pictures bring it along.
    if (label && !hideLabel) this.caption(label, 20)
    else if (display === 'block') this.command.add('setPrint')
  }

  protected override printRaw({ data }: LaidElement): void {
    this.command.add('setCommand', data ?? [])
  }

  protected close(): void {
    const { autoFeedRow, autoCutter } = this.panel
    // A setting of 0 also feeds 2 rows, and a missing autoCutter cuts; just false prevents it.
    this.command.add('setPrintAndFeedRow', autoFeedRow || 2)
    if (autoCutter !== false) this.command.add('setCutter')
  }
}
