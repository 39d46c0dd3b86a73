import { pageThemes, type PageSettings } from '@/common/pageSettings'
import type { TableColumn } from '@/common/tableColumns'

/**
 * Takes over the columns that the company has chosen: new ones show at once, fields without a column are unticked, the
 * goods' name always stays. Where it had none of its own yet, the page had those of its settings.
 */
export function takeColumns(theme: PageSettings, tableColumns: TableColumn[], page = ''): void {
  const options = pageThemes[page]?.views.find(({ name }) => name === 'tableItems')?.options ?? tableColumns
  const before: readonly { name: string }[] = theme.tableColumns?.length ? theme.tableColumns : options
  const added = tableColumns.filter(({ name }) => !before.some((column) => column.name === name))
  const chosen: string[] = [...(theme.tableItems ?? []), ...added.map(({ name }) => name)]
  const ticked = [...new Set(chosen)].filter((item) => tableColumns.some(({ name }) => name === item))
  theme.tableColumns = tableColumns
  theme.tableItems = ticked.includes('goods_name') ? ticked : ['goods_name', ...ticked]
}
