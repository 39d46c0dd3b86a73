/*
 * Tests the rules for the columns of a document: which entries columnFault refuses and with what
 * words, and which columns unusedColumns still offers.
 */
import { expect, test } from 'vitest'
import type { TableColumn } from '@/common/tableColumns'
import { columnFault, columnForm, presetColumns, unusedColumns } from './columns'

/**
 * Reads two fields, so the rows below can declare both, one or none of them.
 */
const product = '{goods_cnt} * {goods_price}'
// Each row names only what differs from a valid column called 'area'; an empty answer means that
// the column is accepted.
test.each<[Partial<TableColumn>, string]>([
  [{}, ''],
  [{ label: '' }, '字段名不能为空'],
  [{ name: '' }, '字段标识不能为空'],
  [{ width: '' }, '宽度占比不能为空'],
  [{ name: 'a面积' }, '字段标识只能英文+数字'],
  [{ name: '__loading' }, '不能以“__”开头'],
  [{ name: 'freight_money' }, '只能用于数值类型'],
  [{ name: 'freight_money', inputType: 'number' }, ''],
  [{ name: 'total_money', inputType: undefined, custom: false }, ''],
  [{ valueUsing: 'goods_cnt, 单价' }, '“单价”只能由'],
  [{ valueArgs: '{数量} * 2' }, '“数量”不是字段标识'],
  [{ valueUsing: 'goods_cnt,area' }, '不能包含自身：“area”'],
  [{ valueArgs: '({goods_cnt' }, '计算参数语法错误'],
  [{ valueArgs: product }, ''],
  [{ valueArgs: product, valueUsing: 'goods_cnt, goods_price,' }, ''],
  [{ valueArgs: product, valueUsing: 'goods_cnt' }, '引用了未声明的依赖字段：goods_price'],
  [{ valueArgs: '{goods_cnt} * 2', valueUsing: 'goods_cnt,goods_price' }, '声明了未使用的依赖字段：goods_price'],
])('a column with %j is answered “%s”', (fields, fault) => {
  const answer = columnFault({ ...columnForm(), label: '面积', name: 'area', ...fields })
  // Every string contains the empty one, so toContain would let any fault pass here; acceptance
  // needs an exact comparison.
  if (fault) expect(answer).toContain(fault)
  else expect(answer).toBe('')
})

test('a column that is shown cannot be added again, its namesake of another group can', () => {
  // Puts the type before the name, since both together identify a column: 'goods_cnt' without a
  // type and 'goods_cnt' of type 'bh' give two different strings.
  const offered = (used: TableColumn[]) =>
    unusedColumns(used).flatMap(({ columns }) => columns.map(({ name, type = '' }) => type + name))
  const shown = presetColumns('salesOrdersTable')
  expect(offered(shown)).not.toContain('goods_cnt')
  expect(offered(shown)).toContain('bhgoods_cnt')
  expect(offered([{ name: 'total_money', label: '', width: '', type: 'bh' }])).not.toContain('bhtotal_money')
})
