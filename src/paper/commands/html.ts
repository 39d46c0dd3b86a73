/*
 * Builds one HTML page as text, element by element. The content methods escape what they are
 * given, reduce the outer style to the names in KEPT and push a finished element onto the shared
 * data array, so elements come out in the order of the calls. getData joins the pieces and wraps
 * them in a head and body made from the settings. It empties nothing, so clear has to run before
 * the same instance starts another page.
 */
import type { CommandData } from '@/records/print'

/** The page that one maker's cloud prints: HTML with attributes and rules of its own. */

export type Style = Record<string, string | number | undefined>
export interface HtmlCell {
  content?: string
  align?: string
  width?: number
  /** In percent of the line. */
  widthRate?: number
  colspan?: number
  style?: Style
}
export interface Inline {
  type: 'text' | 'qrcode' | 'image'
  tag: string
  content?: string
  src?: string
  style: Style
}

const KEPT = [
  'margin-left',
  'text-align',
  'display',
  'visibility',
  'font-weight',
  'font-size',
  'width',
  'line_height',
  'barheight',
  'barwidth',
  'barhri',
]
const TEXT_TAGS = ['span', 'label', 'p', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6']
const REFERENCES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' }

/**
 * Works in one pass, so the "&" of a reference just put in is not escaped again. Null and
 * undefined become empty text, while 0 stays "0".
 */
export const escaped = (text: unknown): string => String(text ?? '').replace(/[&<>"']/g, (sign) => REFERENCES[sign]!)

/**
 * Undefined and empty values are left out, but 0 is kept. The joined list is escaped as a whole
 * because it goes into a quoted attribute, where a quotation mark in a value would end it early.
 */
const css = (style: Style): string =>
  escaped(
    Object.entries(style)
      .filter(([, value]) => value !== undefined && value !== '')
      .map(([name, value]) => `${name}:${value}`)
      .join(';'),
  )
/**
 * Names are compared in lower case but written as they came. "Font-Size" passes, while "fontSize"
 * becomes "fontsize", which is not in the list, and is dropped.
 */
const kept = (style: Style = {}): Style =>
  Object.fromEntries(Object.entries(style).filter(([name]) => KEPT.includes(name.toLowerCase())))

export class YmHtmlCommand {
  readonly type = 'ym-html'
  private readonly settings: { title: string; charset: string; bodyWidth: string }

  /**
   * An array passed as data is used itself, not copied: pieces land in the caller's array until
   * clear puts a new one in its place.
   */
  constructor(
    settings: { title?: string; charset?: string; bodyWidth?: string } = {},
    private data: string[] = [],
  ) {
    this.settings = { title: '打印模板', charset: 'utf-8', bodyWidth: '100%', ...settings }
  }
  private add(html: string): this {
    this.data.push(html)
    return this
  }

  addText(content: string, style: Style = {}, tag = 'label'): this {
    // Escaping has to come first, else the line breaks put in here would be escaped too and print
    // as text.
    return this.write(escaped(content).replaceAll('\n', '<br/>'), kept(style), tag)
  }
  private write(html: string, style: Style, tag: string): this {
    // A tag outside the list, such as "div", falls back to a label.
    const own = TEXT_TAGS.includes(tag) ? tag : 'label'
    return this.add(`<${own} style="${css(style)}">${html}</${own}>\n`)
  }
  /** Texts, codes and pictures side by side. */
  addView(members: readonly Inline[], style: Style = {}, tag = 'p'): void {
    // The members' own styles are written in full; only that of the surrounding element goes
    // through kept. A text carries its style on its label, while a code or picture gets a span
    // around it for that.
    const html = members.map(({ type, content, src, style: own }) => {
      if (type === 'text') return `<label style="${css(own)}">${escaped(content)}</label>\n`
      const inner =
        type === 'image' ? `<img src="${escaped(src)}"></img>` : `<label qrcode style="">${escaped(content)}</label>\n`
      return `<span style='${css(own)}'>${inner}</span>`
    })
    this.write(html.join('\n'), kept(style), tag)
  }
  addBarcode(content: string, type = 'CODE128', style: Style = {}): this {
    const kind = type && ` barcode="${escaped(type)}"`
    return this.add(`<label${kind} style="${css(kept(style))}">${escaped(content)}</label>\n`)
  }
  addQRCode(content: string, style: Style = {}): this {
    return this.add(`<label qrcode style="${css(kept(style))}">${escaped(content)}</label>\n`)
  }
  /**
   * Whatever the options hold besides style becomes an attribute of the picture. An empty style
   * leaves the style attribute out altogether.
   */
  addImage(src: string, { style = {}, ...attributes }: Record<string, any> & { style?: Style } = {}): this {
    const more = Object.entries(attributes).map(([name, value]) => ` ${name}="${escaped(value)}"`)
    const own = css(kept(style))
    return this.add(`<img src="${escaped(src)}"${more.join('')}${own && ` style="${own}"`}></img>`)
  }
  /**
   * Empty parts drop out and the rest are joined with ";". As char defaults to "-", addPageBreak
   * writes "print-char:-;paper:division", and the bare rule comes only when char is passed empty
   * and nothing else is set.
   */
  addHR({ char = '-', text = '', paperSleep = 0, division = false } = {}): this {
    // A ";" would begin another of these.
    const parts = [
      char && `print-char:${char}`,
      text && `print-text:${text.replaceAll(';', '；')}`,
      paperSleep > 0 && `papersleep:${paperSleep}`,
      division && 'paper:division',
    ].filter(Boolean)
    return this.add(parts.length ? `<hr style="${escaped(parts.join(';'))}"/>\n` : '<hr/>\n')
  }
  addBreak(): this {
    return this.add('<br/>\n')
  }
  addTable(rows: readonly (readonly HtmlCell[])[], style: Style = {}, showBorder = false): this {
    const cell = ({ content, align, width, widthRate, colspan, style: own }: HtmlCell) =>
      `    <td${align ? ` align="${escaped(align)}"` : ''}${width ? ` width="${widthRate}%"` : ''}` +
      `${colspan ? ` colspan="${colspan}"` : ''}${own ? ` style="${css(own)}"` : ''}>${escaped(content)}</td>\n`
    const body = rows.map((row) => `  <tr>\n${row.map(cell).join('')}  </tr>\n`).join('')
    const border = showBorder ? ' border="1px"' : ''
    return this.add(`<table width="100%" class="plaintable"${border} style="${css(kept(style))}">\n${body}</table>\n`)
  }
  addPageBreak = (): this => this.addHR({ division: true })
  setPaperSleep = (paperSleep: number): this => this.addHR({ paperSleep })
  clear(): void {
    this.data = []
  }

  getData(): CommandData & { data: string } {
    const { title, charset, bodyWidth } = this.settings
    const data = `<!DOCTYPE html>
<html>
  <head>
    <title>${escaped(title)}</title>
    <meta name="viewport" content="width=device-width, user-scalable=no, initial-scale=1.0, maximum-scale=1.0, minimum-scale=1.0, viewport-fit=cover"/>
    <meta http-equiv="Content-Type" content="text/html; charset=${escaped(charset)}" />
  </head>
  <body style="width:${escaped(bodyWidth)};padding: 0;margin: 0;">
${this.data.join('')}</body></html>`
    return { type: this.type, data }
  }
}
