import { refuse } from '../../refuse.ts'
import { pickCss, type PainterBoard, type PainterNode } from '../../shared.ts'

const MOST_NODES = 20_000
const MOST_PICTURES = 30
const MOST_TEXT = 2000
/** A picture of 100 pixels and one of 100,000 are written with the same few letters. */
const LARGEST = 5000
const TYPES = ['view', 'text', 'image', 'qrcode']

const isObject = (value: unknown): value is Record<string, unknown> =>
  !!value && typeof value === 'object' && !Array.isArray(value)
const no = (): never => refuse('图片内容有误，无法生成', 'bad-data')

/** Plain sizes, colours and words. An address, or anything else that would be looked up, is none. */
function isPlain(value: unknown): boolean {
  const text = String(value)
  if (typeof value !== 'number' && typeof value !== 'string') return false
  if (text.length > 100 || !/^[\w\s.,#%'-]*$|^rgba?\([\d\s.,%]+\)$/.test(text)) return false
  return (text.match(/\d+(\.\d+)?/g) ?? []).every((figures) => Number(figures) <= LARGEST)
}

function checkCss(css: unknown) {
  if (!isObject(css)) return no()
  const picked = pickCss(css)
  return Object.values(picked).every((value) => value === undefined || isPlain(value)) ? picked : no()
}

/**
 * A board from anywhere: only what boards are made of is left of it, and `isOwn` says which pictures may be in it. Others
 * could lie on a server that only this machine reaches.
 */
export function checkBoard(sent: unknown, isOwn: (address: string) => boolean): PainterBoard {
  let count = 0
  let pictures = 0
  function check(node: unknown): PainterNode {
    if (!isObject(node) || !TYPES.includes(String(node.type)) || ++count > MOST_NODES) return no()
    const type = node.type as PainterNode['type']
    const css = checkCss(node.css ?? {})
    if (type === 'view') {
      const views = node.views ?? []
      return Array.isArray(views) ? { type, css, views: views.map(check) } : no()
    }
    if (type !== 'text' && ++pictures > MOST_PICTURES) return no()
    if (type === 'image') {
      const src = String(node.src ?? '')
      return !src || isOwn(src) ? { type, css, src } : refuse('图片中有外部地址，无法生成', 'bad-data')
    }
    const text = String(node.text ?? '')
    return text.length <= MOST_TEXT ? { type, css, text } : no()
  }
  if (!isObject(sent) || !Array.isArray(sent.views)) return no()
  return { name: 'root', css: checkCss(sent.css), views: sent.views.map(check) }
}
