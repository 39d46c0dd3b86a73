import type { TableColumn } from '../tableColumns'
import type { SettingRow } from './types'

/** Rows that the pages of several documents have alike. */

export const tableMode: SettingRow = {
  uiType: 'radio',
  name: 'tableMode',
  label: '商品清单',
  options: [
    { label: '表格模式', name: 'table' },
    { label: '卡片模式', name: 'card' },
  ],
}

export const navMode: SettingRow = {
  uiType: 'radio',
  name: 'navMode',
  label: '顶部导航',
  options: [
    { label: '标准模式', name: 'default' },
    { label: '搜索模式', name: 'search' },
  ],
}

/** Which columns of the goods table are shown. */
export const tableItems = (columns: TableColumn[]): SettingRow => ({
  uiType: 'checkbox',
  name: 'tableItems',
  label: '商品字段',
  options: columns.map(({ name, label, disabled }) => ({ label, name, ...(disabled && { disabled }) })),
})
