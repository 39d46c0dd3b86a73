import type { GoodsRow } from '@/records/selected'

const isAlike = (one: GoodsRow, other: GoodsRow): boolean =>
  (['goods_id', 'goods_spec', 'goods_unit', 'unit_scale', 'remark', 'reverse'] as const).every(
    (name) => (one[name] || '') === (other[name] || ''),
  )

/**
 * Rows of an open form keep what was entered, and may move what their lines leave by now. A row that stands for several
 * lines names none.
 */
export function limitRows(rows: readonly GoodsRow[], left: readonly GoodsRow[]): void {
  for (const row of rows) {
    if (row.__max_goods_cnt === undefined) continue
    const found = left.find((one) => (row.line_id ? one.line_id === row.line_id : isAlike(one, row)))
    if (found) Object.assign(row, { __max_goods_cnt: found.__max_goods_cnt, __min_goods_cnt: found.__min_goods_cnt })
  }
}
