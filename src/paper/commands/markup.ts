/*
 * Writes receipts as tagged text for two kinds of cloud printer. Markup holds what both share and
 * pushes pieces onto data, while each subclass supplies its tags, its font sizes and its own way
 * of writing pictures and codes. Methods that enclose content take either text or a callback, and
 * the callback writes to the same instance, so its pieces fall between the opening and closing
 * tag. Values out of range throw before anything of that call is added.
 */
import type { CommandData } from '@/records/print'

/** The receipts of two makers of cloud printers: text with tags of their own. */

type Pair = readonly [opening: string, closing: string]
/**
 * Stands for a tag the markup does not have. It wraps a text in nothing yet still counts as a
 * pair, so FE_TAGS accepts left and center without writing a tag.
 */
const NONE: Pair = ['', '']
const pair = (name: string): Pair => [`<${name}>`, `</${name}>`]

export const XH_TAGS = {
  BR: '<BR>',
  LEFT: pair('L'),
  CENTER: pair('C'),
  RIGHT: pair('R'),
  N: pair('N'),
  BOLD: pair('BOLD'),
  IMG: pair('IMG'),
  CUT: '<CUT>',
  P: pair('P'),
  // A function rather than a pair, since the height goes into the opening tag. LH(30) gives <LH
  // h="30"> and </LH>.
  LH: (height: number): Pair => [`<LH h="${height}">`, '</LH>'],
}
export const XH_FONT_TAGS: Record<string, Pair> = {
  sd: pair('N'),
  'sd-h-md': pair('HB'),
  'sd-h-lg': pair('HB2'),
  'sd-w-md': pair('WB'),
  'sd-w-lg': pair('WB2'),
  md: pair('B'),
  lg: pair('B2'),
  'md-ct': pair('CB'),
}
export const FE_TAGS = {
  BR: '<BR>',
  LEFT: NONE,
  CENTER: NONE,
  RIGHT: pair('RIGHT'),
  N: NONE,
  BOLD: pair('BOLD'),
  IMG: pair('LOGO'),
  CUT: '<CUT>',
  PLUGIN: '<PLUGIN>',
}
export const FE_FONT_TAGS: Record<string, Pair> = {
  sd: NONE,
  'sd-h-md': pair('L'),
  'sd-w-md': pair('W'),
  md: pair('B'),
  'md-ct': pair('CB'),
}

export interface TextStyle {
  bold?: boolean
  underline?: boolean
  fontSize?: string
  align?: string
}
export interface QrStyle {
  size?: number
  level?: string
  align?: string
}
export interface BarcodeStyle {
  type?: string
  lineWidth?: number
  height?: number
  position?: string
}

function check(isRight: boolean, message: string): void {
  if (!isRight) throw new Error(message)
}
/**
 * Both ends count as inside. NaN fails either comparison and is therefore refused.
 */
const isBetween = (value: number, least: number, most: number): boolean => value >= least && value <= most

const BARCODES = ['UPCA', 'EAN13', 'EAN8', 'CODE39', 'ITF', 'CODABAR', 'CODE93', 'CODE128']
/**
 * The keys are in lower case, so a position has to be lowered before it is looked up. An empty
 * position means the same as none.
 */
const POSITIONS: Record<string, number> = { none: 0, '': 0, above: 1, below: 2, all: 3 }
const MOST_IN_CODE = 256

/** What both markups have alike. */
abstract class Markup {
  abstract readonly type: 'xh-tk' | 'fe-tk'
  protected abstract readonly tags: typeof XH_TAGS | typeof FE_TAGS
  protected abstract readonly fonts: Record<string, Pair>

  constructor(public data: string[] = []) {}

  protected add(piece: string): this {
    this.data.push(piece)
    return this
  }
  private alignment(align = ''): Pair | undefined {
    // The name is looked up in upper case, so "center" finds CENTER. An empty or unknown name
    // gives undefined, and so does one like "cut", whose entry is plain text and no pair.
    const tag = this.tags[align.toUpperCase() as 'LEFT']
    return Array.isArray(tag) ? tag : undefined
  }

  br(count = 1): this {
    for (let i = 0; i < count; i++) this.add(this.tags.BR)
    return this
  }
  text(content: string, { bold, fontSize = '', align }: TextStyle = {}): this {
    // The pairs are applied from the inside out: bold, then size, then alignment. With XH_TAGS, a
    // bold centred "x" of size md becomes <C><B><BOLD>x</BOLD></B></C><BR>. A size without an
    // entry leaves the text at its usual size.
    const pairs = [bold && this.tags.BOLD, this.fonts[fontSize.toLowerCase()], this.alignment(align)]
    const wrapped = pairs.reduce<string>((text, tag) => (tag ? tag[0] + text + tag[1] : text), content)
    return this.add(wrapped + this.tags.BR)
  }
  /** The logo that is stored in the printer. */
  abstract image(width?: number): this
  abstract qrcode(content: string, style?: QrStyle): this
  abstract barcode(content: string, style?: BarcodeStyle): this
  cut(): this {
    return this.add(this.tags.CUT)
  }

  /** A text between the tags, or whatever a writer puts there. */
  private between([opening, closing]: Pair, content: string | ((writer: this) => unknown)): this {
    if (typeof content === 'string') return this.add(opening + content + closing)
    // The opening tag has to be added before the callback runs, as the callback pushes its own
    // pieces onto data.
    this.add(opening)
    content(this)
    return this.add(closing)
  }
  align(name: string, writer: (writer: this) => unknown): this {
    const tag = this.alignment(name)
    check(!!tag, `不支持的对其方式: ${name}`)
    return this.between(tag!, writer)
  }
  /**
   * The tags are read when the method is called, not when this field is made. Subclass fields are
   * set only after those of the base class, so this.tags is still undefined at that point.
   */
  left = (content: string | ((writer: this) => unknown)) => this.between(this.tags.LEFT, content)
  center = (content: string | ((writer: this) => unknown)) => this.between(this.tags.CENTER, content)
  right = (content: string | ((writer: this) => unknown)) => this.between(this.tags.RIGHT, content)
  bold = (content: string | ((writer: this) => unknown)) => this.between(this.tags.BOLD, content)
  font(w: number, h: number, text: string): this {
    check(isBetween(w, 0, 7) && isBetween(h, 0, 7), '字体放大倍数必须在0-7之间')
    return this.add(`<FONT w="${w}" h="${h}">${text}</FONT>`)
  }
  twoQrCode(left: string, right: string, leftSize?: number, rightSize?: number): this {
    const code = (name: string, content: string, size?: number) => {
      check(size === undefined || isBetween(size, 1, 16), '二维码大小必须在1-16之间')
      // The size is attached to the name of the opening tag alone: size 6 gives <LQR6>…</LQR>, and
      // no size gives <LQR>…</LQR>.
      return `<${name}${size ?? ''}>${content}</${name}>`
    }
    this.add(`<TWO_QR>${code('LQR', left, leftSize)}${code('RQR', right, rightSize)}</TWO_QR>`)
    return this.br()
  }
  area(x: number, y: number, w: number, h: number, writer?: (writer: this) => unknown): this {
    check(!!writer, '必须提供回调函数来定义区域内容')
    this.add(`<P><AREA x="${x}" y="${y}" w="${w}" h="${h}">`)
    writer!(this)
    return this.add('</AREA></P>')
  }

  generate = (): string => this.data.join('')
  clear(): void {
    this.data = []
  }
  getData(): CommandData & { data: string[] } {
    // Hands out the array itself, so pieces added later show up in an earlier result. After clear
    // that result keeps its contents, because clear starts a new array.
    return { type: this.type, data: this.data }
  }
}

export class XhTkCommand extends Markup {
  readonly type = 'xh-tk'
  protected readonly tags = XH_TAGS
  protected readonly fonts = XH_FONT_TAGS

  image(width = 40): this {
    check(isBetween(width, 20, 200), '图片宽度必须在20-200之间')
    // The default width of 40 is written without a number; 60 gives <IMG60></IMG>.
    return this.add(`<IMG${width === 40 ? '' : width}></IMG>${this.tags.BR}`)
  }
  qrcode(content: string, { size = 6, level = 'L', align = 'center' }: QrStyle = {}): this {
    // The length counts UTF-16 units, so an emoji takes two or more of the 256.
    check(content.length <= MOST_IN_CODE, '二维码内容不能超过256个字符')
    check(isBetween(size, 0, 16), '二维码大小必须在0-16之间')
    check(['L', 'M', 'Q', 'H'].includes(level), '纠错等级必须是 L, M, Q, H 之一')
    check(['left', 'center', 'right'].includes(align), '位置必须是 left, center, right 之一')
    return this.add(`<QRCODE s="${size}" e="${level}" l="${align}">${content}</QRCODE>${this.tags.BR}`)
  }
  barcode(content: string, style: BarcodeStyle = {}): this {
    const { type = 'CODE128', lineWidth = 2, height = 100, position = 'below' } = style
    check(BARCODES.includes(type), `条形码类型必须是 ${BARCODES.join(', ')} 之一`)
    check(isBetween(lineWidth, 2, 6), '条形码宽度必须在2-6之间')
    check(isBetween(height, 1, 255), '条形码高度必须在1-255之间')
    const place = POSITIONS[position.toLowerCase()]
    // Compared with undefined because "none" gives 0, which is a valid place.
    check(place !== undefined, '条形码值显示位置必须在0-3之间')
    const { BR } = this.tags
    return this.add(`${BR}<BARCODE t="${type}" w="${lineWidth}" h="${height}" p="${place}">${content}</BARCODE>${BR}`)
  }
}

export class FeTkCommand extends Markup {
  readonly type = 'fe-tk'
  protected readonly tags = FE_TAGS
  protected readonly fonts = FE_FONT_TAGS

  image(): this {
    return this.add(`<LOGO></LOGO>${this.tags.BR}`)
  }
  /**
   * Takes the content alone. A style passed through the shared signature has no effect in this
   * markup.
   */
  qrcode(content: string): this {
    check(content.length <= MOST_IN_CODE, '二维码内容不能超过256个字符')
    return this.add(`<QR>${content}</QR>${this.tags.BR}`)
  }
  barcode(content: string): this {
    return this.add(`<BC128_B>${content}</BC128_B>${this.tags.BR}`)
  }
}
