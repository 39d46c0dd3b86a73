import sharp, { type Sharp } from 'sharp'
import { refuse } from '../refuse.ts'

/** What uploads may be, told by their first bytes. The name that the phone proposes decides nothing. */
const KINDS: { type: string; suffix: string; fits(head: Buffer): boolean }[] = [
  { type: 'image/jpeg', suffix: '.jpg', fits: (head) => head.subarray(0, 3).equals(Buffer.from([0xff, 0xd8, 0xff])) },
  { type: 'image/png', suffix: '.png', fits: (head) => head.subarray(0, 8).toString('latin1') === '\x89PNG\r\n\x1a\n' },
  { type: 'image/gif', suffix: '.gif', fits: (head) => /^GIF8[79]a/.test(head.toString('latin1')) },
  { type: 'image/webp', suffix: '.webp', fits: (head) => /^RIFF.{4}WEBP/s.test(head.toString('latin1')) },
  {
    type: 'video/mp4',
    suffix: '.mp4',
    fits: (head) => /^.{4}ftyp(isom|iso\d|mp4\d|avc1|M4V |qt {2})/s.test(head.toString('latin1')),
  },
  { type: 'video/webm', suffix: '.webm', fits: (head) => head.subarray(0, 4).toString('hex') === '1a45dfa3' },
]

export const kindOf = (content: Buffer) => KINDS.find(({ fits }) => fits(content.subarray(0, 32)))

/** Phones make their pictures small before they send them. A larger one would fill the memory. */
export const MOST_PIXELS = 50_000_000

/**
 * Opens a picture from anywhere. Whatever it is called, it is one of those above: an SVG is a program, and some hundred
 * filters in it would keep this machine busy for as long as somebody likes.
 */
export function openBitmap(content: Buffer, limitInputPixels = MOST_PIXELS): Sharp {
  if (!kindOf(content)?.type.startsWith('image/')) refuse('图片格式有误')
  return sharp(content, { limitInputPixels })
}
