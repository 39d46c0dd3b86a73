import { action, refuse } from '../../action.ts'
import { list, object, record, text } from '../../input.ts'
import { calculateRow, FormulaError } from '../../shared.ts'

const name = text(100)
const column = object({
  name,
  label: name,
  width: name,
  valueFunc: name,
  valueUsing: list(name, 100).or(text(5000)),
  valueArgs: text(5000),
  refField: name,
  refFieldFunc: name,
})

/** Computes columns whose row function an older phone does not know; answers the fields that change. */
export const getRowDatas = action({
  access: 'member',
  input: object({ row: record, columns: list(column, 20) }),
  async before(_, { row, columns }) {
    const computed = { ...row }
    const [unknown] = await calculateRow(computed, columns).catch((error: unknown) => {
      if (error instanceof FormulaError) refuse(error.message)
      throw error
    })
    if (unknown) refuse(`未找到该计算函数，${unknown.valueFunc || unknown.refFieldFunc}`)
    return Object.entries(computed).flatMap(([name, value]) => (value === row[name] ? [] : [{ name, value }]))
  },
  run: (_, __, values) => values,
})
