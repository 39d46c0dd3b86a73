/** A full sheet of paper, in mm; letters in points. */
export interface Sheet {
  width: number
  height: number
  /** Above and below, and on both sides: carbon paper has holes there. */
  margins: [top: number, side: number]
  letters: number
  title: number
  /** Normal letters. Needles print thin ones too faintly for the last copy. */
  weight: number
  /** From one line of text to the next, and from one row of the table to the next. */
  line: number
  row: number
  /** Between the parts of the heading. */
  gap: number
  /** From the table to the line that people sign on. */
  signing: number
  /** Where the company can be reached stands beside its name: the sheet is wide and low. */
  isLow?: boolean
  hasNoNumbers?: boolean
}

/** 241 × 140 mm and the others are what a pack of carbon paper is torn into. */
export const SHEETS: Record<string, Sheet> = {
  a4: {
    ...{ width: 210, height: 297, margins: [13, 15], letters: 10, title: 20, weight: 400 },
    ...{ line: 4.8, row: 7.9, gap: 1.9, signing: 17 },
  },
  a4xl: {
    ...{ width: 297, height: 210, margins: [10, 15], letters: 9.5, title: 18, weight: 400 },
    ...{ line: 4.1, row: 5.35, gap: 2, signing: 13, isLow: true },
  },
  d241x140mm: {
    ...{ width: 241, height: 140, margins: [6, 19], letters: 10, title: 17, weight: 500 },
    ...{ line: 4.5, row: 5.7, gap: 1.3, signing: 12 },
  },
  d241x93mm: {
    ...{ width: 241, height: 93, margins: [4.5, 19], letters: 9, title: 14, weight: 500 },
    ...{ line: 4, row: 4.45, gap: 0.85, signing: 7.7, isLow: true },
  },
  d190x130mm: {
    ...{ width: 190, height: 130, margins: [6, 14], letters: 9.5, title: 16, weight: 500 },
    ...{ line: 4.35, row: 5.55, gap: 1.3, signing: 12, hasNoNumbers: true },
  },
}

/**
 * Boards are drawn at twice their size: counted in hundredths of an inch, a sheet comes to 200 dots an inch. Whole dots keep
 * lines straight from row to row.
 */
export const wholeDots = (length: number): number => Math.ceil(length * 2) / 2
export const ofMillimetres = (length: number): number => Math.round((length / 25.4) * 200) / 2
export const ofPoints = (size: number): number => (size / 72) * 100
