/*
 * Makes the small nodes that a board is built of; each gets its css through pickCss, so the data
 * keys of an element stay out of it.
 */
import type { Css, PainterNode } from '@/records/board'

/** What the name of a style holds. All other keys of an element are its data. */
const PAINTER_CSS_KEYS =
  /width|height|color|position|top|left|right|bottom|margin|padding|border|lineclamp|verticalalign|fontweight|fontsize|fontfamily|textdecoration|textstroke|textalign|display|flex|alignself|justifycontent|alignitems|boxsizing|boxshadow|background/i

/**
 * Dashes are dropped and a part of the key is enough: 'border-top' and 'minHeight' pass, 'field'
 * does not.
 */
export const pickCss = (object: object = {}): Css =>
  Object.fromEntries(Object.entries(object).filter(([key]) => PAINTER_CSS_KEYS.test(key.replaceAll('-', ''))))

export const textNode = (text: string | number, css?: object): PainterNode => ({
  type: 'text',
  text,
  css: pickCss(css),
})
export const imageNode = (src = '', css?: object): PainterNode => ({ type: 'image', src, css: pickCss(css) })
export const viewNode = (css: object, views: PainterNode[]): PainterNode => ({ type: 'view', css: pickCss(css), views })
