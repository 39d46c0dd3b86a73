import type { Css, PainterBoard, PainterNode } from '@/records/board'

/**
 * A board as both painters draw it: what CSS would leave to each of them is said. Cells get their exact share of a row, so
 * that those below the lines of a table end where the columns above them do. `own` are typefaces that this server has.
 */
export function layBoard({ css, views }: PainterBoard, own: string[] = []): PainterNode {
  const ground = { display: 'block', lineHeight: '1.5', color: 'black', overflowWrap: 'anywhere', ...said(css) }
  return { type: 'view', css: ground, views: views.flatMap((view) => lay(view, own)) }
}

const said = (css: Css): Css =>
  Object.fromEntries(Object.entries(css).filter(([, value]) => value !== undefined && value !== ''))

/** Phones and the backend have a heavy typeface without serifs of their own. */
const HEAVY = ['YiPinCXT', 'DouyinSansBold']

function lay(node: PainterNode, own: string[]): PainterNode[] {
  // A signature that nobody has made yet leaves its place empty.
  if (node.type === 'image' && !node.src) return []
  const css: Css = { display: node.type === 'text' ? 'inline-block' : 'block', ...said(node.css) }
  const family = String(css.fontFamily)
  if (HEAVY.includes(family) && !own.includes(family)) {
    delete css.fontFamily
    css.fontWeight = 'bold'
  }
  if (css.position === 'absolute') {
    if (css.right === undefined) css.left ??= '0px'
    if (css.bottom === undefined) css.top ??= '0px'
    // Signatures come on white ground, and lie over lines and letters.
    if (node.type === 'image') css.mixBlendMode = 'multiply'
  }
  const views = node.views?.flatMap((view) => lay(view, own))
  const shares = node.views?.map((view) => Number(view.css.flex)) ?? []
  const total = shares.reduce((sum, share) => sum + share, 0)
  if (css.display === 'flex' && total) {
    for (const view of views!) {
      view.css = {
        ...view.css,
        width: `${(Number(view.css.flex) / total) * 100}%`,
        flex: 'none',
        boxSizing: 'border-box',
      }
    }
  }
  return [{ ...node, css, ...(views && { views }) }]
}

type Styled = Pick<PainterNode, 'css' | 'views'>
/** The typefaces that a board names. */
export const familiesOf = (node: Styled): string[] => {
  const all = ({ css, views = [] }: Styled): string[] => [String(css.fontFamily ?? ''), ...views.flatMap(all)]
  return [...new Set(all(node))].filter(Boolean)
}

/** How large a picture can get. */
interface Most {
  pixels: number
  height: number
}
/** What the canvas of every phone takes. */
export const ON_PHONES: Most = { pixels: 4096 * 4096, height: 16_000 }

/** Pictures are drawn at twice their size, so that they can be printed; only very long ones at less. */
export const scaleOf = (width: number, height: number, most: Most): number =>
  Math.min(2, Math.sqrt(most.pixels / (width * height)), most.height / height)
