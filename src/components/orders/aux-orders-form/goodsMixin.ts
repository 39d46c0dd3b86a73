import type { ComputedRef } from 'vue'
import { $hasPermission } from '@/app/authorize'
import { common } from '@/common/common'
import { trades } from '@/common/orders/kinds'
import { orderLines, type BizType } from '@/common/orders/picked'
import type { TableColumn } from '@/common/tableColumns'
import type { GoodsRow, SelectedGoods } from '@/records/selected'
import type { Sheet } from './sheet'

interface Selecter {
  open(options: { bizType?: BizType }): unknown
  close(): unknown
  search(text: string, options: { row: GoodsRow; top: number; instead?: string }): unknown
  cancelSearch(): unknown
}
interface Page {
  columns: ComputedRef<readonly TableColumn[]>
  hidden: ComputedRef<readonly TableColumn[]>
  selecter(): Selecter | null
  isSearching(): boolean
  saveDraft(): void
}
interface Change {
  row: GoodsRow
  column: TableColumn
  top: number
}

/** How goods come into the table: picked, scanned, or found while their name is typed. */
export function goodsMixin(sheet: Sheet, { columns, hidden, selecter, isSearching, saveDraft }: Page) {
  const { form } = sheet

  function openSelecter(type?: BizType): void {
    common.vibrateShort()
    selecter()?.open(type ? { bizType: type } : {})
  }

  /** A goods that was found while a line's name was typed goes into that line. */
  async function changeGoodsSelected(
    picked: SelectedGoods | SelectedGoods[],
    type?: string,
    origin?: string,
    row?: GoodsRow,
  ) {
    selecter()?.close()
    const lines = await orderLines([picked].flat(), [...columns.value, ...hidden.value], type as BizType, form.kind)
    // What he may not see cannot be proposed. As 0.00 it would be ordered, and come in, for nothing.
    if (trades[form.kind].bizType === 2 && !$hasPermission('bid-price')) {
      for (const line of lines) line.goods_price = Number(line.goods_price) || (line.__is_priced ? 0 : '')
    }
    const table = sheet.table()
    if (origin === 'scan' && lines.length === 1 && table?.countScanned(lines[0]!)) return
    const index = row ? (table?.getOriginData().indexOf(row) ?? -1) : -1
    for (const [place, line] of lines.entries()) table?.add(line, place ? -1 : index)
    table?.add()
    sheet.changed()
    if (row && index >= 0) table?.askCount(row)
  }

  function searchGoods({ row, column, top }: Change): void {
    saveDraft()
    if (!['goods_name', 'goods_no'].includes(column.name) || !isSearching()) return void selecter()?.cancelSearch()
    // Another number is meant for another article, a changed name seldom.
    const instead = column.name === 'goods_name' ? row.goods_id : ''
    selecter()?.search(String(row[column.name] ?? ''), { row, top, instead })
  }

  function addRow(): void {
    if (form.goods.lastRow === 'selector') openSelecter()
    else sheet.table()?.addEmpty()
  }

  return { openSelecter, changeGoodsSelected, searchGoods, addRow }
}
