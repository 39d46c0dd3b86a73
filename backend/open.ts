import { addInitials, addOrderInitials, addPoints } from './catalogue/initials.ts'
import { removeHalves } from './database/halves.ts'
import { openDatabase, takeStep, type Database } from './database/index.ts'
import { keepParts, nameReturned, replayMistakes } from './ledgers/older.ts'

/** Opens the records of a folder. What older ones lack is worked out once, where the tables alone can't tell it. */
export function openRecords(folder: string): Database {
  const db = openDatabase(folder)
  takeStep(db, 'half signs', () => removeHalves(db))
  takeStep(db, 'points in initials', () => addPoints(db))
  takeStep(db, 'initials', () => addInitials(db))
  takeStep(db, 'order initials', () => addOrderInitials(db))
  takeStep(db, 'returned lines', () => nameReturned(db))
  takeStep(db, 'moved parts', () => keepParts(db))
  takeStep(db, 'mistakes', () => replayMistakes(db))
  return db
}
