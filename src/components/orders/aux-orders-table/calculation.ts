import { onBeforeUnmount, toRaw } from 'vue'
import { rowCalc } from '@/common/rows/rowCalc'
import type { TableColumn } from '@/common/tableColumns'
import type { GoodsRow } from '@/records/selected'
import { isCalculated, isEmptyRow, keepSign, lineTotal, settleGift } from './rules'

/** How long a line must have been left alone before its columns are worked out: they may need the backend. */
const QUIET = 300

interface Events {
  /** A line has been worked out, or there was nothing to work out. */
  done(): void
  failed(message: string): void
}

/** Works lines out: the total at once, the calculated columns once nobody types into the line any more. */
export function useCalculation(
  columns: () => readonly TableColumn[],
  { done, failed }: Events,
  hidden: () => readonly TableColumn[] = () => [],
) {
  const waiting = new Map<GoodsRow, ReturnType<typeof setTimeout>>()
  const newest = new WeakMap<GoodsRow, number>()
  let gone = false
  onBeforeUnmount(() => {
    gone = true
    for (const timer of waiting.values()) clearTimeout(timer)
  })

  async function workOut(row: GoodsRow, calculated: readonly TableColumn[]): Promise<void> {
    // A line that was typed by hand, or is older than a column, has it all the same, and nothing in it.
    for (const { name } of columns()) if (!(name in row)) row[name] = ''
    const before = lineTotal(row)
    await rowCalc.getRowData(row, calculated)
    if (lineTotal(row) === before) return
    // A pack count or a discount has changed the total, and with it every column that reads it. A total with tax,
    // "{total_money} * 1.13", starts from the plain one again.
    row.total_money = lineTotal(row)
    await rowCalc.getRowData(row, calculated)
  }

  /** Nobody can mend what he doesn't see: where it fails, the line has no value rather than one of an earlier price. */
  async function workOutHidden(row: GoodsRow): Promise<GoodsRow> {
    const known = hidden().filter((column) => isCalculated(column) && (row[column.name] ?? '') !== '')
    const copy = { ...row }
    const isDone = await rowCalc.getRowData(copy, known).then(
      () => true,
      () => false,
    )
    return Object.fromEntries(known.map(({ name }) => [name, isDone ? copy[name] : '']))
  }

  function calculate(row: GoodsRow): void {
    keepSign(row)
    settleGift(row)
    row.total_money = lineTotal(row)
    if (isEmptyRow(row)) return
    const calculated = columns().filter(isCalculated)
    if (!calculated.length && !hidden().length) return done()
    const key = toRaw(row)
    const own = (newest.get(key) ?? 0) + 1
    newest.set(key, own)
    row.__loading = true
    clearTimeout(waiting.get(key))
    const run = async () => {
      waiting.delete(key)
      try {
        await workOut(row, calculated)
        const others = await workOutHidden(row)
        if (newest.get(key) === own) Object.assign(row, others)
        delete row.__error_calc
      } catch (error) {
        if (newest.get(key) !== own || gone) return
        row.__error_calc = true
        failed((error as Error).message)
      }
      if (newest.get(key) === own) row.__loading = false
      if (!gone) done()
    }
    waiting.set(key, setTimeout(run, QUIET))
  }

  return { calculate }
}
