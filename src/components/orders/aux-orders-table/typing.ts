import { ref } from 'vue'
import { common } from '@/common/common'
import type { TableColumn } from '@/common/tableColumns'
import type { GoodsRow } from '@/records/selected'
import type { tableLines } from './lines'
import { NAMES } from './naming'
import * as rules from './rules'

interface Table {
  columns(): readonly TableColumn[]
  scroller(): Element | null | undefined
  calculate(row: GoodsRow): void
  /** A menu that is open was meant for another cell. */
  closeMenu(): void
  /** Some cells open something of their own; answers whether this one has. */
  openOther(row: GoodsRow, column: TableColumn, moving: boolean): boolean
  opened(row: GoodsRow, column: TableColumn): void
  /** Puts the goods into a line whose name was confirmed with Enter; answers whether there was one. */
  enterName(): ((row: GoodsRow, text: string) => Promise<boolean | undefined>) | undefined
  /** A text of a line has been changed. */
  renamed(row: GoodsRow, name: string, before: unknown): unknown
  /** Looks for what stands in a cell. */
  search(row: GoodsRow, column: TableColumn): void
}

/** The cell that is typed into, and where Enter leads from there. */
export function typing({ rows, indexOf }: ReturnType<typeof tableLines>, table: Table) {
  const { columns, scroller, calculate } = table
  const openCell = ref<{ row: GoodsRow; name: string }>()
  const openName = (row: GoodsRow) => (openCell.value?.row === row ? openCell.value.name : '')

  /** Where the table stood before Enter led on beyond the edge of the screen; nowhere once a finger has moved it. */
  let home: number | undefined
  function goHome(): void {
    if (openCell.value || home === undefined) return
    scroller()?.scrollTo({ left: home })
    home = undefined
  }

  /** Where somebody has typed last: a question takes the keyboard from him. */
  let latest: { row: GoodsRow; column: TableColumn } | undefined

  function tapCell(row: GoodsRow, column: TableColumn, moving = false): void {
    table.closeMenu()
    if (rules.isReadonly(row, column)) return goHome()
    home ??= scroller()?.scrollLeft
    if (table.openOther(row, column, moving)) return
    openCell.value = { row, name: column.name }
    latest = { row, column }
    table.opened(row, column)
    // What was left without goods and price is still to be found.
    const isOpen = !row.goods_id && String(row.goods_price ?? '') === '' && row[column.name]
    if (!moving && isOpen && NAMES.includes(column.name)) table.search(row, column)
  }

  /** What was wrong with the number that was typed last, and when its cell was left. */
  let corrected = { message: '', time: 0 }
  function leave(row: GoodsRow, column: TableColumn, before: unknown, isTyped: boolean): void {
    if (openName(row) === column.name) openCell.value = undefined
    // A tap into the table is meant for what it shows now.
    if (!scroller()?.matches(':active')) goHome()
    if (!isTyped) return
    // Nothing is worked out for a line that gets its name last, and other things for one whose goods have gone.
    if (rules.isEmptyRow({ ...row, [column.name]: before }) || row.__article) calculate(row)
    if (!rules.isNumeric(column)) return void table.renamed(row, column.name, before)
    const { message = '', isOther } = rules.settleNumber(row, column, before)
    if (message) common.msg(message, 2500, false, 'error')
    corrected = { message, time: Date.now() }
    if (isOther) calculate(row)
  }

  /** Enter in the name of a line without goods means those that are found for it. */
  async function confirmCell(row: GoodsRow, column: TableColumn): Promise<void> {
    const typed = String(row[column.name] ?? '').trim()
    const isName = NAMES.includes(column.name) && typed && !row.goods_id
    const quantity = quantityColumn()
    const enterName = table.enterName()
    if (!isName || !enterName || !quantity) return next(row, column)
    // Whoever types fast is at the quantity before the goods is there: his figures must not end up in its name.
    tapCell(row, quantity, true)
    const isFound = await enterName(row, typed)
    const isUntouched = openName(row) === 'goods_cnt' && String(row.goods_cnt ?? '') === ''
    if (!isFound && isUntouched) next(row, column)
  }

  /**
   * On to the next cell that can be typed into, and from the end of a line to the next one. What stands behind its total
   * is seldom entered, and out of sight: on the way there the table would run off under the finger.
   */
  function next(row: GoodsRow, column: TableColumn): void {
    const canType = (other: TableColumn, line: GoodsRow) =>
      !rules.isReadonly(line, other) && !other.passedBy && !rules.isTick(other) && other.inputType !== 'image'
    const at = columns().indexOf(column)
    const total = columns().findIndex(({ name }) => name === 'total_money')
    const right = columns()
      .slice(at + 1, total > at ? total : undefined)
      .find((other) => canType(other, row))
    if (right) return tapCell(row, right, true)
    openCell.value = undefined
    const below = rows.value[indexOf(row) + 1]
    // Where goods stand already, a count that is typed on would end up in their name.
    const first =
      below && columns().find((other) => canType(other, below) && (!below.goods_id || rules.isNumeric(other)))
    if (!first) return
    scroller()?.scrollTo({ left: 0 })
    tapCell(below, first, true)
  }

  const quantityColumn = () => columns().find(({ name }) => name === 'goods_cnt')
  /** Goods were picked: how many is asked next. On cards nobody types. */
  function typeCount(row: GoodsRow): void {
    const quantity = quantityColumn()
    if (quantity && scroller()) tapCell(row, quantity, true)
  }

  /** Goods were found for the name of a line: how many is asked next, unless somebody has gone on since. */
  function askCount(row: GoodsRow): void {
    const quantity = quantityColumn()
    const isTyping = openCell.value || document.activeElement?.matches(':is(input, textarea):not(.au-popup *)')
    if (!quantity || isTyping || !rows.value.includes(row)) return
    const { row: other = row, column = quantity } = latest ?? {}
    const isOn = rows.value.includes(other) && (other !== row || !NAMES.includes(column.name))
    if (!isOn) return typeCount(row)
    tapCell(other, column, true)
    if (!other.goods_id) table.search(other, column)
  }

  return {
    openName,
    tapCell,
    leave,
    confirmCell,
    next,
    askCount,
    typeCount,
    close: () => void (openCell.value = undefined),
    /** A finger has moved the table: it stays there. */
    stay: () => void (home = undefined),
    /**
     * The tap on the save button leaves the cell, too: half a box would go out as a whole one before anybody has seen
     * that the number was put right.
     */
    justCorrected: (): string => (Date.now() - corrected.time < 500 ? corrected.message : ''),
  }
}
