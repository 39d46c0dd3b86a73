import type { OrdersType } from './orders'
import type { PrintData } from './print'

/** CSS properties in camel case. `flex` is a plain number: the share of a row's width. */
export type Css = Record<string, string | number | undefined>

/** A box of a document picture. */
export interface PainterNode {
  type: 'view' | 'text' | 'image' | 'qrcode'
  name?: string
  css: Css
  views?: PainterNode[]
  text?: string | number
  /** May be empty: a signature that was not made yet. */
  src?: string
}

/** A document picture before it is drawn: the same for the phone and the backend. */
export interface PainterBoard {
  name: string
  css: Css
  views: PainterNode[]
  /** For other picture services: ours finds the typefaces in the boxes. */
  useFonts?: string[]
}

export interface PainterColumn {
  label: string
  /** The field of a line, or "$index" for its number. */
  name: string
  flex?: number
  align?: string
  /** Shows whatever the company has chosen. */
  visible?: boolean
}

/** One cell below the lines of a table, with any style of its own. */
export interface PainterFooterItem {
  text: string
  colspan?: number
  align?: string
  [style: string]: unknown
}
export interface PainterFooterRow {
  items: PainterFooterItem[]
}

/** One thing on a picture, as a template holds it. Keys that name a style go to the box as they are. */
export interface PainterElement {
  type?: string
  label?: string
  text?: string
  src?: string
  /** Path into the `PrintData`. */
  field?: string
  wrap?: boolean
  formatter?: unknown
  views?: (PainterElement | PainterNode)[]
  columns?: PainterColumn[]
  data?: Record<string, any>[]
  style?: Partial<Record<'self' | 'tr' | 'th' | 'td', Css>>
  minRowNum?: number
  columnsFormatter?: unknown
  footerFormatter?: unknown
  [style: string]: unknown
}

export interface PanelOptions {
  width?: string
  height?: string
  fontSize?: string
  background?: string
  padding?: string
  border?: string
  elements?: PainterElement[]
}

export interface PainterOptions {
  /** The company's settings for pictures of this kind. */
  themeData?: Record<string, any>
  /** Where a code leads on documents that have no page of their own. */
  home?: string
}

export interface PainterHandler {
  build(printData: PrintData, options?: PainterOptions): { data: PainterBoard }
}

/** A template that a kind of document offers. */
export interface PainterTemplateEntry {
  name: string
  template: string
  type: OrdersType
  imgUrl: string
}
