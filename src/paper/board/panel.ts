/*
 * Turns a template and one document into boards, plain trees of nodes with css. PainterTemplate
 * keeps a PanelTemplate for each picture and asks them in order. A panel walks its elements from
 * the top down, looks up the builder for the type and hangs the new node into its parent's views;
 * the children of a view come after the view itself, because a text reads its parent's css. The
 * elements stay in the panel, so it can be filled from one document after another.
 */
import { entryOf } from '@/common/entryOf'
import type { Css, PainterBoard, PainterElement, PainterNode, PanelOptions } from '@/records/board'
import type { PrintData } from '@/records/print'
import { valueAt } from '../valueAt'
import type { Room } from './columns'
import { painterFormatters, painterHelpers } from './formatters'
import { pickCss, textNode, viewNode } from './nodes'
import { formatText } from './summary'
import { tableNode } from './table'

type Build = (element: PainterElement, data: PrintData, parent: PainterNode, room: Room) => PainterNode | undefined

/** What stands in the document, else in the template, as the element's formatter words it. */
function valueOf(element: PainterElement, data: PrintData, parent: PainterNode, own: unknown): any {
  // Anything falsy in the document, 0 included, gives way to the template's own value, and that to
  // an empty string.
  const value = valueAt(data, element.field) || own || ''
  // Only a text whose wrap is exactly false is put in one line; a missing wrap leaves the breaks.
  const shown = element.type === 'text' && element.wrap === false ? formatText(value) : value
  return painterHelpers.callFunction(element.formatter, shown, element.label ?? '', shown, element, data, parent)
}

const edge = ({ borderWidth = '1px', borderColor = '#222' }: PainterElement) =>
  `${borderWidth as string} solid ${borderColor as string}`

const shape =
  (round: Css): Build =>
  (element) => {
    const { width = '100px', height = '100px' } = element as Css
    // Later spreads win: the element's own css goes over the round corners, and these over the
    // defaults.
    const css = { display: 'inline-block', width, height, border: edge(element), ...round, ...pickCss(element) }
    return { type: 'view', css, views: [] }
  }

const BUILDERS: Record<string, Build> = {
  view: (element) => ({ type: 'view', css: { display: 'block', ...pickCss(element) }, views: [] }),
  text(element, data, parent) {
    const { fontFamily } = parent.css
    // The font comes from the direct parent and gives way to the element's own. A view doesn't
    // take it over from its own parent, so it has to be set on each level.
    const css = { display: 'block', ...(fontFamily && { fontFamily }), ...pickCss(element) }
    return { type: 'text', css, text: `${element.label ?? ''}${valueOf(element, data, parent, element.text)}` }
  },
  image(element, data, parent) {
    const { width, height, border } = element as Css
    const src = String(valueOf(element, data, parent, element.src))
    return { type: 'view', css: pickCss(element), views: [{ type: 'image', src, css: { width, height, border } }] }
  },
  qrcode(element, data, parent) {
    const { width = '100px', height = '100px' } = element as Css
    const text = valueOf(element, data, parent, element.text)
    const views: PainterNode[] = [{ type: 'qrcode', text, css: { display: 'block', width, height } }]
    // As wide as the code, so that the centred label stands in the middle below it.
    if (element.label)
      views.push(textNode(element.label, { display: 'block', width, color: '#333', textAlign: 'center' }))
    return { type: 'view', css: { display: 'inline-block', ...pickCss(element) }, views }
  },
  table: (element, data, _, room) => tableNode(element, data, room),
  hline(element) {
    const css = { position: 'relative', display: 'block', width: '100%', height: '1px', borderTop: edge(element) }
    // Lifted by 10px onto the line; the white background added below hides the line behind the
    // words.
    const label = { position: 'absolute', color: '#222', textAlign: 'center', marginTop: '-10px', left: '48%' }
    const views = element.label ? [textNode(element.label, { ...label, background: '#fff' })] : []
    return { type: 'view', css: { ...css, ...pickCss(element) }, views }
  },
  vline(element) {
    const css = { display: 'inline-block', width: '1px', height: '100px', borderLeft: edge(element) }
    return { type: 'view', css: { ...css, ...pickCss(element) }, views: [] }
  },
  rect: shape({}),
  oval: shape({ borderRadius: '50%' }),
}

/** One picture: its elements, filled from a document, become boxes. */
export class PanelTemplate {
  readonly elements: PainterElement[]

  constructor(readonly options: PanelOptions = {}) {
    // A given list is used itself, not copied: what the add methods push shows in the caller's
    // options too.
    this.elements = options.elements ?? []
  }

  private add(type: string, element: object): void {
    this.elements.push({ ...element, type })
  }
  /** A box that is ready as it is. */
  addSrcView = (node: PainterNode): void => this.add('srcview', node.type === 'view' ? node : viewNode({}, [node]))
  addView = (element: PainterElement): void => this.add('view', element)
  addImage = (element: PainterElement): void => this.add('image', element)
  addText = (element: PainterElement): void => this.add('text', element)
  addTable = (element: PainterElement): void => this.add('table', element)
  addQrcode = (element: PainterElement): void => this.add('qrcode', element)
  registerFormatter = painterFormatters.regiseFormatter

  getJson(data: PrintData): PainterBoard {
    // The defaults leave a table 1000 - 25 * 2 - 3 = 947. Units are cut off, not converted, and of
    // a padding with several numbers the first one counts.
    const { width = '1000px', height = '', fontSize = '14px' } = this.options
    const { background = '#fff', padding = '25px', border = '1px solid white' } = this.options
    const content: PainterNode = { type: 'view', css: { position: 'relative', background, padding, border }, views: [] }
    // Beside the padding there are edges of one pixel.
    const room = { width: parseFloat(width) - parseFloat(padding) * 2 - 3, fontSize: parseFloat(fontSize) }
    const parse = (elements: PainterElement[], parent: PainterNode): void => {
      for (const element of elements) {
        const type = String(element.type ?? '').toLowerCase()
        if (type === 'srcview') {
          // Hung at the top of the panel however deep it stood, with the type set back from the
          // 'srcview' that add wrote over it.
          content.views!.push({ ...(element as unknown as PainterNode), type: 'view' })
          continue
        }
        // A type without a builder leaves no node, and its views are not visited either.
        const node = entryOf(BUILDERS, type)?.({ ...element, type }, data, parent, room)
        if (!node) continue
        ;(parent.views ??= []).push(node)
        // The node just made becomes the parent; views under other types are not read here.
        if (type === 'view') parse((element.views ?? []) as PainterElement[], node)
      }
    }
    parse(this.elements, content)
    return { name: 'root', css: { width, height, fontSize }, views: [content], useFonts: ['YiPinCXT'] }
  }
}

/** A template as data: one panel for each picture. */
export class PainterTemplate {
  readonly panels: PanelTemplate[]

  constructor({ template = [] }: { template?: PanelOptions | PanelOptions[] } = {}) {
    this.panels = [template].flat().map((options) => new PanelTemplate(options))
  }

  addPanel(options: PanelOptions): PanelTemplate {
    const panel = new PanelTemplate(options)
    this.panels.push(panel)
    return panel
  }

  getJson = (data: PrintData): PainterBoard[] => this.panels.map((panel) => panel.getJson(data))
}
