import type { GoodsRow } from '@/records/selected'

/** What was free is not among what is paid for. Drafts keep prices as they are typed; a hidden one is "". */
const isFree = ({ orders_price }: GoodsRow): boolean => /^0(?:\.0*)?$/.test(String(orders_price))
const isAlike = (one: GoodsRow, other: GoodsRow): boolean =>
  isFree(one) === isFree(other) &&
  (['goods_id', 'goods_spec', 'goods_unit', 'unit_scale', 'reverse'] as const).every(
    (name) => (one[name] || '') === (other[name] || ''),
  )

/** The form holds yuan, and what is left comes in cents. What costs something else would come in at that price. */
const isAsDear = (left: GoodsRow, row: GoodsRow): boolean =>
  Math.abs(Number(row.orders_price || 0) * 100 - Number(left.orders_price || 0)) < 0.1

/**
 * Rows of an open form keep what was entered, and may move what their document leaves by now: the same goods may stand
 * there twice, so that each row first looks where it was read from.
 */
export function limitRows(rows: readonly GoodsRow[], left: readonly GoodsRow[]): void {
  const free = new Set(left)
  const open = new Set(rows.filter(({ __max_goods_cnt }) => __max_goods_cnt !== undefined))
  for (const isMeant of [(one: GoodsRow, row: GoodsRow) => one.orders_place === row.orders_place, isAsDear]) {
    for (const row of open) {
      const found = [...free].find((one) => isAlike(one, row) && isMeant(one, row))
      if (!found) continue
      const { __max_goods_cnt, __min_goods_cnt, orders_place } = found
      Object.assign(row, { __max_goods_cnt, __min_goods_cnt, orders_place })
      free.delete(found)
      open.delete(row)
    }
  }
}
