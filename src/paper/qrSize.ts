import { encode } from './gb18030'

/** Bytes of a code of this version, its correction among them. */
function bytesIn(version: number): number {
  const marks = version > 1 ? Math.floor(version / 7) + 2 : 0
  const taken = (marks && (25 * marks - 10) * marks - 55) + (version > 6 ? 36 : 0)
  return Math.floor(((16 * version + 128) * version + 64 - taken) / 8)
}
/** What correction leaves of them for the text. */
const SHARES: Record<string, number> = { L: 0.78, M: 0.61, Q: 0.44, H: 0.33 }

/** How many squares a QR code has on each side; printers may find a smaller one. */
export function qrSquares(text: string, level = 'M'): number {
  const length = encode(text).length + 2
  let version = 1
  while (version < 40 && bytesIn(version) * (SHARES[level] ?? SHARES.M!) < length) version++
  return 17 + 4 * version
}

/** As large as wanted, as long as the whole code fits: printers leave out one that doesn't. */
export const squareSize = (wanted: number, squares: number, room: number): number =>
  Math.max(1, Math.min(wanted, Math.floor(room / squares)))
