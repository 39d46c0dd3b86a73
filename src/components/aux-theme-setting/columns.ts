import type { PageSettings } from '@/common/pageSettings'
import type { TableColumn } from '@/common/tableColumns'

/** Takes over the columns that the company has chosen: fields without a column are unticked, the goods' name always stays. */
export function takeColumns(theme: PageSettings, tableColumns: TableColumn[]): void {
  const ticked: string[] = (theme.tableItems ?? []).filter((item: string) =>
    tableColumns.some(({ name }) => name === item),
  )
  theme.tableColumns = tableColumns
  theme.tableItems = ticked.includes('goods_name') ? ticked : ['goods_name', ...ticked]
}
