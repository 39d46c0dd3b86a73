import { pictures } from '@/host'
import { familiesOf, layBoard, ON_PHONES, scaleOf } from '@/paper/board/layout'
import { unbroken } from '@/paper/words'
import type { PainterBoard, PainterNode } from '@/records/board'
import { asData, ownFamilies, typefaces } from './typefaces'

const FONTS = `Figures, -apple-system, 'PingFang SC', 'HarmonyOS Sans SC', MiSans, 'Noto Sans SC', 'Noto Sans CJK SC', sans-serif`
/** Without characters that no page may hold: one would spoil the whole picture. */
const writable = (text: unknown): string => String(text ?? '').replace(/(?![\t\n\r])\p{Cc}|\p{Cs}|[\ufffe\uffff]/gu, '')

async function code(text: string): Promise<string> {
  const { default: QRCode } = await import('qrcode')
  return QRCode.toDataURL(text, { margin: 3, width: 400 })
}

/** The board as elements of a page. A picture that cannot be read leaves a gap. */
async function element({ type, css, views = [], text, src }: PainterNode): Promise<HTMLElement> {
  const isPicture = type === 'image' || type === 'qrcode'
  const box = document.createElement(isPicture ? 'img' : 'div')
  for (const [name, value] of Object.entries(css)) {
    if (value !== undefined) box.style[name as 'color'] = String(value)
  }
  if (css.fontFamily) box.style.fontFamily = `Figures, ${css.fontFamily}, ${FONTS}`
  if (type === 'text') box.textContent = unbroken(writable(text))
  if (isPicture) {
    const picture = await (type === 'image' ? asData(src!) : code(String(text))).catch(() => '')
    if (picture) (box as HTMLImageElement).src = picture
    else box.style.visibility = 'hidden'
  }
  box.append(...(await Promise.all(views.map(element))))
  return box
}

const textOf = ({ text = '', views = [] }: PainterNode): string => text + views.map(textOf).join('')

const RULES = `.board{font-family:${FONTS};font-variant-numeric:tabular-nums;text-align:left;text-spacing-trim:space-all}
.board,.board *{box-sizing:border-box;min-width:0;white-space:pre-wrap}
.board img{max-width:100%;object-fit:contain;object-position:left top}`

/** The document has more lines than a phone can draw at full size. */
export class TooLong extends Error {}

/**
 * Draws a board as a JPEG file, twice as large as it says so that it can be printed, or as `small` as it has to be. The
 * browser lays it out as a part of this page, out of sight, and then draws the same elements as one picture.
 */
export async function drawBoard(board: PainterBoard, name: string, small = false): Promise<string> {
  const own = familiesOf(board).length ? await ownFamilies() : []
  const laid = layBoard(board, own)
  const families = familiesOf(laid)
  const [content, faces] = await Promise.all([element(laid), typefaces(families, textOf(laid), own)])
  content.className = 'board'
  const style = document.createElement('style')
  style.textContent = faces + RULES
  const stage = document.createElement('div')
  stage.style.cssText = 'position:fixed;left:-9999px;top:0;visibility:hidden;contain:layout'
  stage.append(style, content)
  document.body.append(stage)
  try {
    await Promise.all(['Figures', ...families].map((family) => document.fonts.load(`16px ${family}`, textOf(laid))))
    // As large as it is to be: some browsers leave parts of a page small in a drawing that is scaled.
    const scale = scaleOf(content.offsetWidth, content.offsetHeight, ON_PHONES)
    if (scale < 2 && !small) throw new TooLong()
    content.style.setProperty('zoom', String(scale))
    const { width, height } = stage.getBoundingClientRect()
    const page = new XMLSerializer()
      .serializeToString(stage)
      .replace(/^<div[^>]*>/, '<div xmlns="http://www.w3.org/1999/xhtml">')
    const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><foreignObject width="100%" height="100%">${page}</foreignObject></svg>`
    // Browsers trust this kind of address alone with a canvas that is read again.
    const path = `data:image/svg+xml,${encodeURIComponent(drawing)}#/${encodeURIComponent(name)}`
    return await pictures.compress({ path, width, quality: 100 })
  } finally {
    stage.remove()
  }
}
