import { Renderer, type Node } from '@takumi-rs/core'
import { drawCode } from '../../files/drawCode.ts'
import { openBitmap } from '../../files/kinds.ts'
import { refuse } from '../../refuse.ts'
import { familiesOf, layBoard, scaleOf, unbroken, type PainterBoard, type PainterNode } from '../../shared.ts'
import { findOwnFonts } from './fontFiles.ts'
import { FALLBACKS, openTypefaces, SANS } from './typefaces.ts'

/** Answers the content of a picture by its address; nothing for one that must not be read or is not there. */
export type ReadPicture = (address: string) => Promise<Buffer | undefined>

const MOST_PIXELS = 20_000_000
/** The height is what a JPEG file can have; more pixels would take more memory than small servers have to spare. */
const MOST = { pixels: 40_000_000, height: 65_500 }

/** A picture of any kind as plain pixels: what it names or runs is left behind. */
async function picture(node: PainterNode, read: ReadPicture): Promise<Buffer | undefined> {
  const address = node.type === 'qrcode' ? drawCode(String(node.text)) : node.src!
  try {
    const content = address.startsWith('data:')
      ? Buffer.from(address.slice(address.indexOf(',') + 1), 'base64')
      : await read(address)
    return (
      content &&
      (await openBitmap(content, MOST_PIXELS).resize({ width: 600, withoutEnlargement: true }).png().toBuffer())
    )
  } catch {
    return undefined
  }
}

const textOf = ({ text = '', views = [] }: PainterNode): string => text + views.map(textOf).join('')

interface Means {
  read: ReadPicture
  write(text: string): string
}

/** The box as the renderer knows it. */
async function nodeOf(node: PainterNode, means: Means): Promise<Node> {
  const style: Record<string, string | number | undefined> = { ...node.css, boxSizing: 'border-box' }
  const { fontFamily } = style
  if (fontFamily) style.fontFamily = fontFamily === SANS ? FALLBACKS : `Figures, ${fontFamily}, ${FALLBACKS}`
  if (node.type === 'text')
    return {
      type: 'text',
      text: unbroken(means.write(String(node.text ?? ''))),
      style: { whiteSpace: 'pre-wrap', ...style },
    }
  if (node.type === 'view') {
    const children: Node[] = []
    for (const view of node.views ?? []) children.push(await nodeOf(view, means))
    return { type: 'container', style, children }
  }
  const src = await picture(node, means.read)
  // What cannot be read leaves a gap.
  return src
    ? { type: 'image', src, style: { ...style, objectFit: 'contain', objectPosition: 'left top' } }
    : { type: 'container', style, children: [] }
}

/** Draws boards as phones do, without a browser; typefaces of the operator's lie in the folder. */
export function openPainter(folder?: string) {
  const renderer = new Renderer()
  const own = findOwnFonts(folder)
  const need = openTypefaces(renderer, own)
  return async function drawBoard(
    board: PainterBoard,
    read: ReadPicture,
    format: 'jpeg' | 'png' = 'jpeg',
  ): Promise<Buffer> {
    const laid = layBoard(board, [...own.keys()])
    const write = await need(familiesOf(laid), textOf(laid))
    const ground = { fontFamily: 'Figures', fontVariantNumeric: 'tabular-nums', ...laid.css }
    const root = await nodeOf({ ...laid, css: ground }, { read, write })
    const { width, height } = await renderer.measure(root, { lang: 'zh-CN' })
    const scale = scaleOf(width, height, MOST)
    if (!(scale >= 0.5)) refuse('单据过长，无法生成图片')
    return renderer.render(root, {
      width: Math.round(width * scale),
      devicePixelRatio: scale,
      format,
      quality: 90,
      lang: 'zh-CN',
    })
  }
}
