import { cloud, storage, type Failure } from '@/host'
import { entryOf } from '../entryOf'
import { forPeople } from '../http/transient'
import { cent2yuan } from '../money'
import { SESSION_KEYS } from '../sessionKeys'
import type { TableColumn } from '../tableColumns'
import { calculateRow } from './calculateRow'
import { writeField, type GoodsRow } from './rowFunctions'
import { toNumber } from './values'

/** Without the request layer: a calculation in the background shows no bar and asks nothing. */
async function askBackend(row: GoodsRow, columns: TableColumn[]): Promise<{ name: string; value: unknown }[]> {
  const companyId = storage.get<string>(SESSION_KEYS.company)
  const call = cloud.call('tessel-common', { action: 'dynamic/getRowDatas', data: { row, columns }, companyId })
  const { result } = await call.catch(({ message }: Failure) => {
    throw new Error(message.startsWith('request:fail') ? '当前网络异常' : forPeople(message))
  })
  if (result.code) throw new Error(result.message)
  return result.data ?? []
}

/** The number of each row's latest calculation. */
const latest = new WeakMap<GoodsRow, number>()

/** Computes the calculated columns of a row in place. Only the latest calculation of a row may still write or fail. */
async function getRowData<T extends GoodsRow>(row: T, columns: readonly TableColumn[]): Promise<T> {
  const number = (latest.get(row) ?? 0) + 1
  latest.set(row, number)
  const isLatest = () => latest.get(row) === number
  try {
    const unknown = await calculateRow(row, columns)
    const values = unknown.length && isLatest() ? await askBackend(row, unknown) : []
    if (isLatest()) for (const { name, value } of values) writeField(row, name, value)
  } catch (error) {
    if (isLatest()) throw error
  }
  return row
}

type Cell = Pick<TableColumn, 'name' | 'valueType' | 'inputType'>

function cellValue(goods: GoodsRow, { name, valueType, inputType }: Cell): unknown {
  const value = entryOf(goods, name)
  if (valueType === 'number') return value === undefined ? '' : toNumber(value)
  const isEmpty = value === undefined || value === null || value === ''
  if (valueType === 'money' || valueType === 'amount') return cent2yuan(isEmpty ? 0 : toNumber(value))
  if (!isEmpty) return value
  return inputType === 'checkbox' || inputType === 'boolean' ? false : ''
}

/** Fills and computes the goods lines of the forms. */
export const rowCalc = {
  getRowData,

  /** The first value of a column, from the record of the goods picked. */
  getRowCellValue: async (goods: GoodsRow, column: TableColumn): Promise<unknown> => cellValue(goods, column),

  async initRowData(goods: GoodsRow, columns: readonly TableColumn[]): Promise<GoodsRow> {
    const row: GoodsRow = {}
    for (const column of columns) {
      for (const name of column.needFields ?? []) row[name] = cellValue(goods, { name })
      row[column.name] = cellValue(goods, column)
    }
    return row
  },

  /** Empties the columns that the trader wants to fill by hand. */
  async formatData<T extends GoodsRow>(row: T, columns: readonly TableColumn[]): Promise<T> {
    for (const { name, cancelFill } of columns) if (cancelFill) Object.assign(row, { [name]: '' })
    return row
  },
}
