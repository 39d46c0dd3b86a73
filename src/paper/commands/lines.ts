/*
 * Collects the commands of a label in one of two printer languages, CPCL or TSPL. Both classes
 * push onto the data array inherited from Lines, and getData returns that array with repeated mode
 * lines left out. Code written against Drawing can draw the same label in either language; what
 * differs is how each class spells a command. Commands stay in the order of the calls, so the
 * setup of the page has to be called before the drawing and the print command after it.
 */
import type { CommandData, CommandLine } from '@/records/print'
import { encode } from '../gb18030'
import { bitmapToHexRaster } from '../raster'

export type Corners = [x0: number, y0: number, x1: number, y1: number, width?: number]

/** What both languages of labels can draw, so that one set of boxes serves them. Modes that one lacks are nothing to it. */
export interface Drawing {
  setSelectJustification(align?: string): void
  setMag(x: number, y: number): void
  setBoldMode(on: boolean): void
  setUnderlineMode(on: boolean): void
  setText(text: string, x?: number, y?: number, options?: Record<string, unknown>): void
  setLine(...corners: Corners): void
  setBox(...corners: Corners): void
  setBarcode(text?: string, x?: number, y?: number, options?: Record<string, unknown>): void
  setQrcode(text: string, x?: number, y?: number, options?: Record<string, unknown>): void
  setBitmap(dots: ArrayLike<number>, width: number, height: number, x: number, y: number): void
}

const ALIGNMENTS = ['CENTER', 'LEFT', 'RIGHT']
const MODES = ['SETBOLD', 'UNDERLINE', 'SETMAG']
/**
 * The alignments share one key, so CENTER takes the place of LEFT. The other modes are known by
 * how the line starts, since a value follows: "SETBOLD 1" and "SETBOLD 0" are both SETBOLD. An
 * empty result means the line sets no mode.
 */
const modeOf = (line: string): string =>
  ALIGNMENTS.includes(line) ? 'align' : (MODES.find((mode) => line.startsWith(mode)) ?? '')

/** Leaves out what is in force already. */
export function dedupeModeCommands(lines: readonly CommandLine[]): CommandLine[] {
  // Holds the last line seen for each mode. Of SETBOLD 1, TEXT, SETBOLD 1, SETBOLD 0, the second
  // SETBOLD 1 is dropped and SETBOLD 0 stays, as it differs from the line in force. This relies on
  // the filter running in order.
  let inForce: Record<string, string> = {}
  return lines
    .map((line) => (typeof line === 'string' ? line.trim() : line))
    .filter((line) => {
      // A new page starts without any.
      if (typeof line === 'string' && line.startsWith('! ')) inForce = {}
      const mode = typeof line === 'string' && modeOf(line)
      if (!mode) return true
      const isKnown = inForce[mode] === line
      inForce[mode] = line as string
      return !isKnown
    })
}

abstract class Lines {
  abstract readonly type: 'cpcl' | 'tspl'
  data: CommandLine[] = []
  setCommand(lines: readonly CommandLine[]): void {
    this.data.push(...lines)
  }
  getData(): CommandData & { data: CommandLine[] } {
    // The result is a new array and data keeps its repeats, so more commands can be added and
    // getData called again.
    return { type: this.type, data: dedupeModeCommands(this.data) }
  }
  clearData(): void {
    this.data = []
  }
  protected add(...parts: readonly unknown[]): void {
    this.data.push(parts.join(' '))
  }
}

export class CpclCommand extends Lines implements Drawing {
  readonly type = 'cpcl'

  init({ pageHeight = 140, leftOffset = 0 }: { pageWidth?: number; pageHeight?: number; leftOffset?: number } = {}) {
    // The defaults give "! 0 200 200 140 1". The leading "! " is also what dedupeModeCommands
    // takes as the start of a new page, so modes set before it are written again after it.
    this.add('!', leftOffset, 200, 200, pageHeight, 1)
  }
  setPagerWidth(n: number) {
    this.add('PW', n)
  }
  setSelectJustification(align = 'left') {
    const wanted = align.toUpperCase()
    // An unknown alignment falls back to LEFT, so an invalid command word never gets into the
    // label.
    this.add(ALIGNMENTS.includes(wanted) ? wanted : 'LEFT')
  }
  setMag(x: number, y: number) {
    this.add('SETMAG', x, y)
  }
  setBoldMode(on: boolean) {
    this.add('SETBOLD', on ? 1 : 0)
  }
  setUnderlineMode(on: boolean) {
    this.add('UNDERLINE', on ? 'ON' : 'OFF')
  }
  setText(text: string, x = 0, y = 0, options = {}) {
    const { cmd, font, size } = { cmd: 'TEXT', font: 24, size: 0, ...options }
    this.add(cmd, font, size, x, y, text)
  }
  setLine(x0: number, y0: number, x1: number, y1: number, width = 1) {
    this.add('LINE', x0, y0, x1, y1, width)
  }
  setBox(x0 = 0, y0 = 0, x1 = 100, y1 = 100, width = 1) {
    this.add('BOX', x0, y0, x1, y1, width)
  }
  setBarcode(text = '', x = 0, y = 0, options = {}) {
    const { barType, width, ratio, height } = { barType: '128', width: 1, ratio: 0, height: 60, ...options }
    this.add('BARCODE', barType, width, ratio, height, x, y, text)
  }
  setQrcode(text: string, x = 0, y = 0, options = {}) {
    const { level, qrsize, mode } = { level: 'M', qrsize: 6, mode: 'A', ...options }
    // A QR code takes several lines in this order: the head, the data with its level and mode in
    // front, and ENDQR, which closes the data. Nothing may be added between them.
    this.add('BARCODE QR', x, y, 'M', 2, 'U', qrsize)
    this.add(`${level}${mode},`, text)
    this.add('ENDQR')
  }
  setBitmap(dots: ArrayLike<number>, width: number, height: number, x: number, y: number) {
    // Each byte must take two hex digits: 5 becomes "05". Without the padding, all that follows
    // would shift by one digit.
    const raster = bitmapToHexRaster(dots, width, height).map((byte) => byte.toString(16).padStart(2, '0'))
    // The width is given in bytes, so the dots across have to be a multiple of 8: 384 dots make
    // 48.
    this.add('EG', width / 8, height, x, y, raster.join(''))
  }
  setSpeed(n: number) {
    this.add('SPEED', n)
  }
  setSound(n: number) {
    this.add('BEEP', n)
  }
  /** On to the next label, else each one would begin a gap earlier than the one before. */
  setForm() {
    this.add('FORM')
  }
  setPrint() {
    this.add('PRINT')
  }
}

/**
 * TSPL strings stand in quotation marks, so one inside the text is written as \["] or it would end
 * the string.
 */
const quoted = (text: unknown): string => `"${String(text).replaceAll('"', '\\["]')}"`

export class TsplCommand extends Lines implements Drawing {
  readonly type = 'tspl'

  /** In millimetres. */
  init({ pageWidth = 50, pageHeight = 30 } = {}) {
    // Comes out as "SIZE 50 mm, 30 mm": add puts the spaces, and the comma is part of the first
    // unit.
    this.add('SIZE', pageWidth, 'mm,', pageHeight, 'mm')
  }
  private call(name: string, ...values: readonly unknown[]) {
    // TSPL separates the name from its values by a space and the values by commas, as in "PRINT
    // 1,1".
    this.add(name, values.join(','))
  }
  setDirection = (n: number) => this.call('DIRECTION', n)
  setSpeed = (n: number) => this.call('SPEED', n)
  setGap = (n = 2) => this.add('GAP', n, 'mm')
  setBline = (n: number) => this.add('BLINE', n, 'mm,0 mm')
  setDensity = (n: number) => this.call('DENSITY', n)
  setCountry = (n: number) => this.call('COUNTRY', n)
  setCodepage = (n: number) => this.call('CODEPAGE', n)
  setCls = () => this.add('CLS')
  setFeed = (n: number) => this.call('FEED', n)
  setBackFeed = (n: number) => this.call('BACKFEED', n)
  setReference = (x: number, y: number) => this.call('REFERENCE', x, y)
  setFromfeed = () => this.add('FORMFEED')
  setHome = () => this.add('HOME')
  setSound = (level: number, interval: number) => this.call('SOUND', level, interval)
  setLimitfeed = (n: number) => this.call('LIMITFEED', n)
  setErase = (x: number, y: number, width: number, height: number) => this.call('ERASE', x, y, width, height)
  setReverse = (x: number, y: number, width: number, height: number) => this.call('REVERSE', x, y, width, height)
  setPrint = () => this.call('PRINT', 1, 1)

  /**
   * These do nothing, so that callers of Drawing need not ask which language they write. In TSPL,
   * magnification goes with each text, as magX and magY of setText.
   */
  setSelectJustification() {}
  setMag() {}
  setBoldMode() {}
  setUnderlineMode() {}

  /** Labels know bars only: a slanted line is a staircase of them. */
  setLine(x0: number, y0: number, x1: number, y1: number, width = 1) {
    // A slanted line gets one bar for each width of its height, a straight one a single bar. From
    // 0,0 to 10,4 with width 2 that is 2 steps: BAR 0,0,5,2 and BAR 5,2,5,2. The width must be
    // above 0, as the step count is divided by it.
    const steps = x0 !== x1 && y0 !== y1 ? Math.ceil(Math.abs(y1 - y0) / width) : 1
    // The end of a step is computed just like the start of the next, so rounding leaves no gap
    // between the bars.
    const at = (from: number, to: number, step: number) => Math.round(from + ((to - from) * step) / steps)
    for (let step = 0; step < steps; step++) {
      const [fromX, toX, fromY, toY] = [at(x0, x1, step), at(x0, x1, step + 1), at(y0, y1, step), at(y0, y1, step + 1)]
      // An extent of 0 takes the line's width instead: 0,10 to 100,10 with width 2 gives BAR
      // 0,10,100,2.
      const size = [Math.abs(toX - fromX) || width, Math.abs(toY - fromY) || width]
      // A bar starts at its upper left corner, so the smaller coordinates are taken whichever way
      // the line was drawn.
      this.call('BAR', Math.min(fromX, toX), Math.min(fromY, toY), ...size)
    }
  }
  setBox(x0 = 0, y0 = 0, x1 = 100, y1 = 100, width = 1) {
    this.call('BOX', x0, y0, x1, y1, width)
  }
  setText(text: string, x = 0, y = 0, options = {}) {
    const { font, rotation, magX, magY } = { font: 'TST24.BF2', rotation: 0, magX: 1, magY: 1, ...options }
    this.call('TEXT', x, y, quoted(font), rotation, magX, magY, quoted(text))
  }
  setQrcode(text: string, x = 0, y = 0, options = {}) {
    const { level, qrsize, rotation, mode } = { level: 'M', qrsize: 6, rotation: 0, mode: 'A', ...options }
    this.call('QRCODE', x, y, level, qrsize, mode, rotation, quoted(text))
  }
  setBarcode(text = '', x = 0, y = 0, options = {}) {
    const usual = { barType: '128', width: 4, height: 60, rotation: 0, human: 1, narrow: 2 }
    const { barType, width, height, rotation, human, narrow } = { ...usual, ...options }
    this.call('BARCODE', x, y, quoted(barType), height, human, rotation, narrow, width, quoted(text))
  }
  /** Here a cleared bit prints. */
  setBitmap(dots: ArrayLike<number>, width: number, height: number, x: number, y: number) {
    const raster = bitmapToHexRaster(dots, width, height).map((byte) => byte ^ 255)
    const head = encode(`BITMAP ${[x, y, width / 8, height, 0].join(',')},`)
    // Head and dots go out as one byte array, because the raw bytes cannot pass through text.
    // dedupeModeCommands leaves such entries untouched.
    this.data.push(Uint8Array.from([...head, ...raster]))
  }
}
