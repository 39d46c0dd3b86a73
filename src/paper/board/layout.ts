import type { Css, PainterBoard, PainterNode } from '@/records/board'

/**
 * A board as both painters draw it: what CSS would leave to each of them is said. Cells get their exact share of a row, so
 * that those below the lines of a table end where the columns above them do.
 */
export function layBoard({ css, views }: PainterBoard): PainterNode {
  const ground = { display: 'block', lineHeight: '1.5', color: 'black', overflowWrap: 'anywhere', ...css }
  return { type: 'view', css: ground, views: views.flatMap((view) => lay(view)) }
}

/** Phones and the backend have a heavy typeface without serifs of their own. */
const HEAVY = ['YiPinCXT', 'DouyinSansBold']

function lay(node: PainterNode): PainterNode[] {
  // A signature that nobody has made yet leaves its place empty.
  if (node.type === 'image' && !node.src) return []
  const css: Css = { display: node.type === 'text' ? 'inline-block' : 'block', ...node.css }
  if (HEAVY.includes(String(css.fontFamily))) Object.assign(css, { fontFamily: undefined, fontWeight: 'bold' })
  if (css.position === 'absolute') {
    if (css.right === undefined) css.left ??= '0px'
    if (css.bottom === undefined) css.top ??= '0px'
  }
  const views = node.views?.flatMap((view) => lay(view))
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
