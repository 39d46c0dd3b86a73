import { crc32, deflateSync } from 'node:zlib'
import QRCode from 'qrcode'

/** What readers need around a code, in squares. */
const EDGE = 3
/** Dots of a square on each side: as one bit each, its line is a whole byte. */
const SQUARE = 8
const WHITE = 255

function chunk(name: string, content: Uint8Array): Buffer {
  const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)]
  const named = Buffer.concat([Buffer.from(name), content])
  length.writeUInt32BE(content.length)
  sum.writeUInt32BE(crc32(named))
  return Buffer.concat([length, named, sum])
}

/**
 * A code to scan as a picture's address: a PNG, which phones also send back to have it drawn here. Those of any caller that
 * are programs in themselves, as SVG is, are not taken there.
 */
export function drawCode(value: string): string {
  const { size, data } = QRCode.create(value, { errorCorrectionLevel: 'M' }).modules
  const side = size + 2 * EDGE
  // Each line begins with 0: it is written as it is.
  const lines = Array.from({ length: side }, () => Buffer.alloc(1 + side, WHITE).fill(0, 0, 1))
  for (const [place, on] of data.entries()) {
    if (on) lines[EDGE + Math.floor(place / size)]![1 + EDGE + (place % size)] = 0
  }
  const head = Buffer.alloc(13)
  head.writeUInt32BE(side * SQUARE)
  head.writeUInt32BE(side * SQUARE, 4)
  // One bit a dot.
  head[8] = 1
  const picture = Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', head),
    chunk('IDAT', deflateSync(Buffer.concat(lines.flatMap((line) => Array<Buffer>(SQUARE).fill(line))))),
    chunk('IEND', Buffer.alloc(0)),
  ])
  return `data:image/png;base64,${picture.toString('base64')}`
}
