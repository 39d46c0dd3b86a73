import type { InjectionKey, Ref } from 'vue'
import { getFont } from '@/paper/fonts'
import { SHEETS } from '@/paper/sheets/sizes'
import { parseMargin } from '@/paper/spacing'
import type { LaidElement, RenderData } from '@/records/print'

/** How paper looks on the screen: 384 dots of a printer are 247 px. */
export const dot2px = (dots = 0): number => dots / 1.5547
const px = (dots?: number): string => `${dot2px(dots)}px`

export type Page = RenderData['templateData']
/** What the printer of a page is spoken to in: not all can do the same. */
export const LANGUAGE: InjectionKey<Ref<string | undefined>> = Symbol('language')
type Style = Record<string, string | number>

export const FONT_NAMES: Record<string, string> = {
  sd: '标准',
  'sd-h-md': '标准(高x2)',
  'sd-h-lg': '标准(高x3)',
  'sd-h-big': '标准(高x4)',
  'sd-w-md': '标准(宽x2)',
  'sd-w-lg': '标准(宽x3)',
  'sd-w-big': '标准(宽x4)',
  md: '中号',
  'md-h-lg': '中号(高x1.5)',
  'md-h-big': '中号(高x2)',
  'md-w-lg': '中号(宽x1.5)',
  'md-w-big': '中号(宽x2)',
  lg: '大号',
  'lg-h-big': '大号(高x1.3)',
  'lg-w-big': '大号(宽x1.3)',
  big: '超大号',
}

const WIDE = /[\u4e00-\u9fa5\u3000-\u303f\uff00-\uffef]+/
/** Runs of square characters and of others: they are spaced apart, so that one takes the room of two. */
export const splitTextByChinese = (text: string): string[] => text.split(new RegExp(`(${WIDE.source})`)).filter(Boolean)
export const isWide = (run: string): boolean => WIDE.test(run)

const GAP = 6
const SIDES: Record<string, string> = { center: 'center', right: 'right' }
/** A line of text and the letters in it: a printer makes them larger in whole steps, each way by itself. */
export function textStyle(fontSize?: string, align = 'left', gap = GAP): { line: Style; letters: Style } {
  const { x, y } = getFont(fontSize)
  const size = Math.min(x, y)
  const height = px(24 * y + gap)
  return {
    line: { height, lineHeight: height },
    letters: {
      fontSize: `${15 * size}px`,
      ...(x !== y && { transform: `scale(${x / size}, ${y / size})`, transformOrigin: SIDES[align] ?? 'left' }),
    },
  }
}

/** In px, with a margin of 16 all around. */
const SIZES: Record<string, [width: number, height?: number]> = {
  x58mm: [280],
  x80mm: [404],
  x110mm: [562],
  d76x130mm: [388, 663],
  d100x150mm: [528, 792],
}
const inPx = (millimetres: number): number => Math.round((millimetres / 25.4) * 96)
/** What the page says of its size wins over what its kind says. */
export function pageStyle({ pageType = '', pageWidth, pageHeight, padding }: Page): Style {
  if (pageWidth) return { width: px(pageWidth), minHeight: px(pageHeight), paddingTop: px(parseMargin(padding).top) }
  const sheet = SHEETS[pageType]
  if (sheet) return { width: `${inPx(sheet.width)}px`, minHeight: `${inPx(sheet.height)}px` }
  const [width, height = 0] = SIZES[pageType] ?? SIZES.x58mm!
  return { width: `${width}px`, minHeight: `${height}px`, padding: '16px' }
}

/** Boxes that the engine has placed in dots lie there; all others follow each other. */
export function boxStyle(element: LaidElement, isInView: boolean): Style {
  const { type, position, size, margin, display } = element
  if (!position || typeof position === 'string' || typeof size !== 'object') return {}
  const { x, y, x2 = x, y2 = y } = position
  if (type === 'line') {
    const turn = Math.atan2(y2 - y, x2 - x)
    return {
      position: 'absolute',
      left: px(x),
      top: px(y),
      width: px(Math.hypot(x2 - x, y2 - y)),
      height: `${element.lineWidth ?? 1}px`,
      background: '#000',
      transform: `rotate(${turn}rad)`,
      transformOrigin: '0 50%',
    }
  }
  const box = { width: px(size.width), height: px(size.height) }
  if (isInView || display === 'absolute') return { ...box, position: 'absolute', left: px(x), top: px(y) }
  return { ...box, marginLeft: px(x), marginBottom: px((margin?.top ?? 0) + (margin?.bottom ?? 0)) }
}
