import type { OrdersLine, OrdersType } from './orders'

/** The command languages of printers, and pictures of whole sheets. For the two label markups there is no layout. */
export type CmdType = 'esc' | 'tspl' | 'cpcl' | 'xh-tk' | 'xh-tag' | 'fe-tk' | 'fe-tag' | 'ym-html' | 'image'

/** Dots on all four sides; a list goes round from the top; an object names single ones. */
export type Spacing = number | number[] | Partial<Record<'top' | 'right' | 'bottom' | 'left', number>>

/** A column of a table on paper. */
export interface PrintColumn {
  label?: string
  /** The field of a row, or "$index" for its number. */
  name?: string
  /** Fixed width in characters, on receipts. */
  width?: number
  /** The same on pages that are laid out in dots. */
  charNum?: number
  /** Its share of what the fixed ones leave. */
  flex?: number
  align?: string
  /** What becomes of a cell that is too long: "newline", "ellipsis" or "auto". */
  overflow?: string
  formatter?: string
  checked?: boolean
}

/** One thing on paper, as it is stored. */
export interface PrintElement {
  type: string
  label?: string
  hideLabel?: boolean
  text?: string
  /** Path into the `PrintData`. */
  field?: string
  data?: any
  formatter?: string
  visibleFormatter?: string
  visibleRef?: string
  visible?: boolean
  checked?: boolean
  display?: string
  align?: string
  bold?: boolean
  underline?: boolean
  reversemode?: boolean
  rotate?: number
  fontSize?: string
  x?: number
  y?: number
  x2?: number
  y2?: number
  width?: number | string
  height?: number | string
  padding?: Spacing
  margin?: Spacing
  marginBottom?: number
  border?: boolean
  borderTop?: number
  lineWidth?: number
  flex?: number
  alignSelf?: string
  children?: PrintElement[]
  direction?: string
  justifyContent?: string
  alignItems?: string
  columns?: PrintColumn[]
  tdPadding?: Spacing
  fill?: string
  level?: string
  size?: number
  barType?: string
  position?: string
  labelOrient?: string
  style?: Record<string, string>
  elId?: string
}

/** One printed page of a template. */
export interface PrintPanel {
  cmdType: string
  type?: string
  pageType?: string
  maxCharLine?: number
  maxDotsLine?: number
  pageWidth?: number
  pageHeight?: number
  leftOffset?: number
  lineSpace?: number
  autoCutter?: boolean
  autoFeedRow?: number
  padding?: Spacing
  elements?: PrintElement[]
  serverMode?: boolean
  simpleViewMode?: boolean
  disableFitWindow?: boolean
  imgUrl?: string
  hasCustomFunction?: boolean
}

export interface PrintTemplateRecord {
  templateId: string
  templateName?: string
  templateType?: string
  templateData?: PrintPanel | PrintPanel[]
}

/** A document as paper and pictures see it: money as text in yuan. */
export interface PrintData {
  ordersType: OrdersType
  ordersDetail: Record<string, any> & { orders_goods?: (OrdersLine & { $index?: number })[] }
  company: Record<string, any>
  bizInfo: Record<string, any>
  themeSet: Record<string, any>
  printSet: Record<string, any>
}

/** A line of commands; pictures on labels are bytes. */
export type CommandLine = string | Uint8Array
export interface CommandData {
  type: CmdType
  /** Bytes for "esc", lines for labels, pieces of markup, one page of HTML, or the address of a picture. */
  data: number[] | CommandLine[] | string
}

/** A piece of a laid out page: what was stored, and how it came out. */
export interface LaidElement extends Omit<PrintElement, 'children' | 'padding' | 'margin' | 'position' | 'size'> {
  content?: any
  contents?: string[]
  children?: any[]
  image?: { path: string; width: number; height: number }
  position?: { x: number; y: number; x2?: number; y2?: number } | string
  size?: { width: number; height: number } | number
  padding?: any
  margin?: any
  labelX?: number
  labelY?: number
  labelWidth?: number
  labelHeight?: number
  /** What it was made from: changes belong there. */
  stored?: PrintElement
}

/** What one page came to: to look at, and for the printer. */
export interface RenderData {
  templateData: Omit<PrintPanel, 'elements' | 'cmdType'> & {
    cmdType?: string
    elements?: (LaidElement | string)[]
  }
  commandData: CommandData
}

/** A document as the backend shows it for paper and pictures: its money is in cents. */
export interface OrdersViewData {
  orders: Record<string, any>
  company: Record<string, any>
  bizInfo?: Record<string, any>
  printSet?: Record<string, any>
  print_data?: Record<string, any>
  paintSet?: Record<string, any>
  theme_data?: Record<string, any>
}
