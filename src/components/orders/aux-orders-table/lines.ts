import { ref, toRaw } from 'vue'
import { common } from '@/common/common'
import { cent2yuan, mapMoneyFields, yuan2cent } from '@/common/money'
import type { GoodsRow } from '@/records/selected'
import * as rules from './rules'
import { takeGoods } from './typed'

/** A price that nobody has entered, or that the member may not see, is none of 0. */
const unlessEmpty = (convert: (value: any) => unknown) => (value: unknown) => (value === '' ? '' : convert(value))

const PATIENCE = 10_000

/** The lines of a document, and below them an empty one to go on with. */
export function tableLines(calculate: (row: GoodsRow) => void) {
  const rows = ref<GoodsRow[]>([])
  const last = () => rows.value.at(-1)
  const filled = () => rows.value.filter((row) => !rules.isEmptyRow(row))

  function addEmpty(): void {
    rows.value.push(rules.emptyRow())
  }
  function keepEmptyLast(): void {
    if (!last() || !rules.isEmptyRow(last()!)) addEmpty()
  }

  /** Lines from the backend carry their money in cents. */
  function fill(data: readonly GoodsRow[], fromServer: boolean): void {
    rows.value = fromServer ? data.map((row) => mapMoneyFields({ ...row }, unlessEmpty(cent2yuan))) : [...data]
    keepEmptyLast()
    // Whoever left right after his last figure has not waited for what it changes.
    for (const row of rows.value.filter(({ __loading }) => __loading)) {
      row.__loading = false
      calculate(row)
    }
  }

  /** Goods go into the line that has asked for them, else into one that has only a count, else into a new one. */
  function add(goods?: GoodsRow, index = -1): GoodsRow | undefined {
    keepEmptyLast()
    if (!goods) return undefined
    const isCounted = (row: GoodsRow) => rules.isEmptyRow(row) && String(row.goods_cnt ?? '') !== ''
    const row = rows.value[index] ?? rows.value.find(isCounted) ?? last()!
    takeGoods(row, goods, index >= 0)
    calculate(row)
    return row
  }

  /** The same goods scanned once more: counts one more where it stands. Gifts, returns and picked pieces are lines apart. */
  function countScanned(line: GoodsRow): boolean {
    const isPlain = ({ gift, biz_type, reverse, trace_type }: GoodsRow) => !gift && !biz_type && !reverse && !trace_type
    const same = rows.value.find(
      (row) =>
        row.goods_id === line.goods_id &&
        row.goods_unit === line.goods_unit &&
        (row.goods_spec ?? '') === (line.goods_spec ?? '') &&
        // What is given away for a typed 0 takes nothing along.
        !Number(row.goods_price) === !Number(line.goods_price) &&
        isPlain(row),
    )
    if (!line.goods_id || !same || !isPlain(line)) return false
    same.goods_cnt = rules.numberOf(same.goods_cnt) + rules.numberOf(line.goods_cnt)
    rules.trigger(same, 'goods_cnt')
    calculate(same)
    return true
  }

  const getData = (): GoodsRow[] => filled().map((row) => rules.plainRow(toRaw(row)))
  const getResultData = (): GoodsRow[] => mapMoneyFields(getData(), unlessEmpty(yuan2cent))

  return {
    rows,
    last,
    filled,
    indexOf: (row: GoodsRow): number => rows.value.indexOf(row),
    addEmpty,
    keepEmptyLast,
    fill,
    add,
    countScanned,
    insertEmpty: (direction: number, index: number): void =>
      void rows.value.splice(direction > 0 ? index + 1 : index, 0, rules.emptyRow()),
    getData,
    getResultData,
    /** The same to go on with later: what is being worked out then starts again. */
    getUnfinished(): GoodsRow[] {
      const entered = filled()
      return getResultData().map((line, place) => {
        const { __loading, __triggerField } = entered[place]!
        return __loading ? { ...line, __loading, __triggerField } : line
      })
    },
    /** The lines with all that a form needs to go on with them later. */
    getDraft: (): GoodsRow[] =>
      filled().map((row) => JSON.parse(JSON.stringify({ ...toRaw(row), __error_calc: undefined }))),
    /** Waits until all lines are worked out, or one has failed. */
    async settled(): Promise<void> {
      const until = Date.now() + PATIENCE
      while (Date.now() < until && filled().some((row) => row.__loading)) await common.promiseDelay(50)
    },
  }
}
