import { ofMillimetres, ofPoints, type Sheet } from './sizes'

/** A sheet in hundredths of an inch, without its margins. */
export type Paper = ReturnType<typeof paperOf>

export function paperOf(sheet: Sheet) {
  const [top, side] = sheet.margins.map(ofMillimetres) as [number, number]
  return {
    top,
    side,
    whole: { width: ofMillimetres(sheet.width), height: ofMillimetres(sheet.height) },
    width: ofMillimetres(sheet.width) - 2 * side,
    /** All columns together: the table has an edge before the first one. */
    columns: ofMillimetres(sheet.width) - 2 * side - 1,
    height: ofMillimetres(sheet.height) - 2 * top,
    letters: ofPoints(sheet.letters),
    title: ofPoints(sheet.title),
    line: ofMillimetres(sheet.line),
    row: ofMillimetres(sheet.row),
    gap: ofMillimetres(sheet.gap),
    signing: ofMillimetres(sheet.signing),
    /** On both sides of a text in the table. */
    padding: ofPoints(sheet.letters) * 0.39,
    weight: sheet.weight,
    isLow: !!sheet.isLow,
    hasNumbers: !sheet.hasNoNumbers,
  }
}
