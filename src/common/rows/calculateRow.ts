/*
 * Puts the columns in an order where each comes after those it waits for, then awaits their
 * functions one by one, so that later columns read what earlier ones wrote. A cycle or an absent
 * field throws before anything is written.
 */
import type { TableColumn } from '../tableColumns'
import { ColumnCalcOrder } from './columnCalcOrder'
import { rowFunctions, writeField, type GoodsRow } from './rowFunctions'
import { FormulaError } from './values'

/** Computes the columns of a row in place; answers those whose function is not known here. */
export async function calculateRow(row: GoodsRow, columns: readonly TableColumn[]): Promise<TableColumn[]> {
  const result = ColumnCalcOrder.buildExecOrder(columns, rowFunctions.getFunc, row)
  const fault = ColumnCalcOrder.describeOrderError(result)
  if (fault) throw new FormulaError(fault)
  const unknown: TableColumn[] = []
  for (const column of result.order) {
    const steps = [
      { field: column.name, run: rowFunctions.getFunc(column.valueFunc ?? '') },
      { field: column.refField, run: rowFunctions.getFunc(column.refFieldFunc ?? '') },
    ]
    if (!steps.some(({ run }) => run)) unknown.push(column)
    for (const { field, run } of steps) {
      // A null, from a missing function or a function's own answer, leaves the field as it was.
      const value = run ? await run.getValue(row, column) : null
      if (field && value !== null) writeField(row, field, value)
    }
  }
  return unknown
}
