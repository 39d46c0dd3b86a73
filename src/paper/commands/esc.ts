/*
 * Records what a receipt printer shall do as readable steps and turns them into bytes only when
 * asked. `add` stores a command's name with its values; `getData` looks each name up in the
 * `codes` table and joins the bytes in the order of the steps. The step types are derived from
 * that table, so an entry added there can be used as a step at once. As encoding waits for
 * `getData`, an unknown barcode type or too long a content throws there and not in `add`.
 */
import type { CommandData } from '@/records/print'
import { encode } from '../gb18030'
import { bitmapToHexRaster } from '../raster'

const within = (value: number, least: number, most: number): number => Math.min(most, Math.max(least, value))
/**
 * Low byte first: 300 becomes [44, 1]. Above 65535 the high part no longer fits a byte.
 */
const word = (value: number): [low: number, high: number] => [value % 256, Math.floor(value / 256)]

/**
 * The order counts: `barcode` adds the place in this list to 65, so UPCA is sent as 65 and CODE128
 * as 73.
 */
export const BARCODE_TYPES = ['UPCA', 'UPCE', 'EAN13', 'EAN8', 'CODE39', 'ITF', 'CODABAR', 'CODE93', 'CODE128']
export const QR_LEVELS: Record<string, number> = { L: 48, M: 49, Q: 50, H: 51 }
const ALIGNMENTS = ['left', 'center', 'right']

function barcode(type = 'CODE128', text = ''): number[] {
  const place = BARCODE_TYPES.indexOf(type)
  if (place < 0) throw new Error(`不支持的条形码类型：${type}`)
  const content = encode(text)
  // Bytes count here, not characters, since the length is sent as a single byte; a Chinese
  // character takes more than one.
  if (content.length > 255) throw new Error('条形码内容过长')
  return [29, 107, 65 + place, content.length, ...content]
}
function qrContent(text: string): number[] {
  const content = encode(text)
  // The length also covers the three bytes 49, 80, 48 before the content: 10 bytes of text are
  // announced as 13.
  return [29, 40, 107, ...word(content.length + 3), 49, 80, 48, ...content]
}

/** What a receipt printer can be told, and the bytes that say it: the one place where they stand. */
const codes = {
  // Passes ready-made bytes through unchanged, for commands that have no entry of their own.
  setCommand: (bytes: readonly number[]) => bytes,
  init: () => [27, 64],
  setPrint: () => [10],
  setPrintAndFeed: (n: number) => [27, 74, n],
  setPrintAndFeedRow: (n: number) => [27, 100, n],
  setHorTab: () => [9],
  setAbsolutePrintPosition: (n: number) => [27, 36, ...word(n)],
  setRelativePrintPositon: (n: number) => [27, 92, ...word(n)],
  setLeftMargin: (n: number) => [29, 76, ...word(n)],
  setPrintingAreaWidth: (n: number) => [29, 87, ...word(n)],
  setHorizontalAndVertical: (x: number, y: number) => [29, 80, x, y],
  setPrintPageSignal: (n: number) => [27, 99, 51, n],
  setSensorToStopPrint: (n: number) => [27, 99, 52, n],
  setSelectKey: (n: number) => [27, 99, 53, n],
  setCashCashboxPulse: (m: number, t1: number, t2: number) => [27, 112, m, t1, t2],
  setPrintMode: (n: number) => [27, 33, n],
  setUserDefinitionCharacter: (n: number) => [27, 37, n],
  setCancleUserDefinitionCharacter: (n: number) => [27, 63, n],
  // An unknown alignment has index -1, which is raised to 0 and so prints left.
  setSelectJustification: (align = 'left') => [27, 97, Math.max(0, ALIGNMENTS.indexOf(align.toLowerCase()))],
  setDefaultLineSpace: () => [27, 50],
  setLineSpace: (n: number) => [27, 51, n],
  setCharacterRightSpace: (n: number) => [27, 32, n],
  setUnderlineMode: (on: boolean) => [27, 45, on ? 1 : 0],
  setBoldMode: (on: boolean) => [27, 69, on ? 1 : 0],
  setRotate90: (n: number) => [27, 86, n],
  setCharacterSize: (n: number) => [29, 33, n],
  setReverseMode: (on: boolean) => [29, 66, on ? 1 : 0],
  // Adds no line feed; ending the line takes a step of its own, such as `setPrint`.
  setText: (text: string) => encode(text),
  setDoublePrintMode: (n: number) => [27, 71, n],
  setSelectFont: (n: number) => [27, 77, n],
  setInternationalCharacters: (n: number) => [27, 82, n],
  setCodePage: (n: number) => [27, 116, n],
  setInvertPrintMode: (n: number) => [27, 123, n],
  // The width is given in dots but sent in bytes of eight dots, so it has to be a multiple of 8:
  // 384 dots are sent as [48, 0].
  setBitmap: (dots: ArrayLike<number>, width: number, height: number) => [
    ...[29, 118, 48, 0, ...word(width / 8), ...word(height)],
    ...bitmapToHexRaster(dots, width, height),
  ],
  setHRIPosition: (n: number) => [29, 72, n],
  setHRIFont: (n: number) => [29, 102, n],
  // Above 6 becomes 6, and anything below 2 becomes 1.
  setBarcodeWidth: (n: number) => [29, 119, n > 6 ? 6 : n < 2 ? 1 : n],
  setBarcodeHeight: (n: number) => [29, 104, n],
  setBarcodeContent: barcode,
  setSelectSizeOfModuleForQRCode: (n: number) => [29, 40, 107, 3, 0, 49, 67, within(n, 1, 15)],
  // A level left out means Q, while one that `QR_LEVELS` doesn't know falls back to M.
  setSelectErrorCorrectionLevelForQRCode: (level = 'Q') => [
    29,
    40,
    107,
    3,
    0,
    49,
    69,
    QR_LEVELS[level] ?? QR_LEVELS.M!,
  ],
  setStoreQRCodeData: qrContent,
  setPrintQRCode: () => [29, 40, 107, 3, 0, 49, 81, 48],
  setChineseCharacterMode: (n: number) => [28, 33, n],
  setSelectChineseCharacter: () => [28, 38],
  setCancelChineseCharacter: () => [28, 46],
  setCancelUnderLine: (n: number) => [28, 45, n],
  setChineseCharacterSpace: (left: number, right: number) => [28, 83, left, right],
  setChineseCharacteHeightWidth: (n: number) => [28, 87, n],
  setBlackMaskOffset: (p: number, a: number, m: number, n: number) => [29, 40, 70, ...word(p), a, m, ...word(n)],
  setBlackMarkStart: () => [29, 12],
  setCutter: () => [29, 86, 1],
  setCut: (n: number) => [29, 86, 101, n],
  // A negative value becomes 1, but 0 stays 0; (-1, 20) is sent as 1 and 9.
  setSound: (count: number, time: number) => [27, 66, ...[count, time].map((n) => (n < 0 ? 1 : Math.min(n, 9)))],
  // Same rule as `setSound`, with limits of 20 for count and time and 3 for the mode.
  setOrderTip: (count: number, time: number, mode: number) => [
    ...[27, 67, ...[count, time].map((n) => (n < 0 ? 1 : Math.min(n, 20)))],
    mode < 0 ? 1 : Math.min(mode, 3),
  ],
}
type Codes = typeof codes
type Name = keyof Codes
/** One command while it can still be read: ["setText", "合计：12.00"]. */
export type EscStep = { [K in Name]: [name: K, ...values: Parameters<Codes[K]>] }[Name]

/** The job of a receipt printer. */
export class EscCommand {
  readonly type = 'esc'
  readonly steps: EscStep[] = []

  /**
   * The signature ties the values to the command's name; the cast is there because the compiler
   * can't match a generic name to one member of the union.
   */
  add<K extends Name>(name: K, ...values: Parameters<Codes[K]>): this {
    this.steps.push([name, ...values] as unknown as EscStep)
    return this
  }

  /**
   * Leaves the steps in place, so a second call gives the same bytes again, followed by those of
   * steps added since.
   */
  getData(): CommandData & { data: number[] } {
    const data: number[] = []
    for (const [name, ...values] of this.steps) {
      const bytes = (codes[name] as (...values: unknown[]) => readonly number[])(...values)
      // A picture has more of them than a call takes arguments.
      for (const byte of bytes) data.push(byte)
    }
    return { type: this.type, data }
  }

  /**
   * Empties the same array instead of replacing it, so whoever holds `steps` sees it empty too.
   */
  clearData(): void {
    this.steps.length = 0
  }
}
