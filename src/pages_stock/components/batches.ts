import dayjs from 'dayjs'
import { Decimal } from 'decimal.js'
import { formatDate } from '@/common/dates'
import { piecesIn } from '@/common/exact'
import { formatStockNumText } from '@/common/goodsUtils'
import type { GoodsUnit } from '@/records/goods'
import type { SoldBatch } from '@/records/orders'
import type { BatchPick } from '@/records/stockForms'
import { mostOf, scaleOf, type TracedLine } from './traced'

const DAY = 86_400_000
type Date = number | string | undefined

/** A batch of today, good for as long as its goods are, or for a year. */
export function newBatch(period?: number | string): BatchPick {
  const days = Number(period) || 365
  return {
    bn: dayjs().format('YYYYMMDD'),
    prod_date: Date.now(),
    period_num: days,
    expire_date: Date.now() + days * DAY,
    quantity: 1,
  }
}

/** Made on 2024-01-01 and good for 30 days: until 2024-01-31. */
export const expiryOf = ({ prod_date, period_num, expire_date }: BatchPick): Date =>
  prod_date && Number(period_num) > 0 ? dayjs(prod_date).add(Number(period_num), 'day').valueOf() : expire_date

/** Days until the batch expires; it is good for all of its last day. */
export const daysLeft = ({ expire_date }: Pick<BatchPick, 'expire_date'>): number =>
  expire_date ? Math.max(0, dayjs(expire_date).startOf('day').diff(dayjs().startOf('day'), 'day')) : 0
export const isExpired = ({ expire_date }: Pick<BatchPick, 'expire_date'>): boolean =>
  !!expire_date && dayjs(expire_date).endOf('day').valueOf() < Date.now()

/** A batch in stock, or one that a customer has and may bring back. */
export type HeldBatch = SoldBatch & { _id?: string; goods: { unit_list: GoodsUnit[] } }

/** A batch as a line may take from it: whole units unless it reads parts, nothing in a unit that it has not. */
export function batchRow(batch: HeldBatch, unit: string, places = 0): BatchPick {
  const { unit_list } = batch.goods
  const scale = unit_list.find((entry) => entry.unit === unit)?.scale ?? Infinity
  const { prod_date, expire_date } = batch
  return {
    bn: batch.bn,
    bn_id: batch._id,
    prod_date,
    expire_date,
    period_num: batch.period_num || (prod_date && expire_date ? Math.floor((expire_date - prod_date) / DAY) : 0),
    quantity: 0,
    __max_quantity: new Decimal(batch.quantity).div(scale).toDecimalPlaces(places, Decimal.ROUND_DOWN).toNumber(),
    __max_quantity_text: formatStockNumText(batch.quantity, unit_list, unit),
  }
}

/** What other lines of a form leave of a batch: 5 boxes and 5 pieces of one goods are not all of the oldest 60. */
export function leftOf<T extends HeldBatch>(batch: T, taken: readonly BatchPick[] = []): T {
  const day = (date: Date) => formatDate(date, 'YYYY-MM-DD')
  const gone = taken
    .filter(({ bn, expire_date }) => bn === batch.bn && day(expire_date) === day(batch.expire_date))
    .map(({ unit, quantity }) => piecesIn(scaleOf(batch.goods.unit_list, unit), quantity))
  return {
    ...batch,
    quantity: Math.max(0, gone.reduce((left, one) => left.minus(one), new Decimal(batch.quantity)).toNumber()),
  }
}

/** Takes the wanted quantity from the batches in their order: 8 of 5, 2 and 10 are 5, 2 and 1. */
export function spread(rows: readonly BatchPick[], wanted: number): BatchPick[] {
  let left = new Decimal(wanted)
  return rows.map((row) => {
    const quantity = Math.max(0, Math.min(row.__max_quantity ?? 0, left.toNumber()))
    left = left.minus(quantity)
    return { ...row, quantity }
  })
}

export interface PickedBatches {
  quantity: number
  list: BatchPick[]
}

/** Nothing that was typed is cut off unseen: half a box would be missing without a word. */
function batchFault({ bn, quantity, __max_quantity: most }: BatchPick, { goods_unit, __places }: TracedLine): string {
  if (!bn.trim()) return '批次号不能为空'
  if (!__places && !Number.isInteger(Number(quantity))) return `批次数量“${quantity}”请改为整数`
  return most !== undefined && quantity > most ? `批次数量不能超过${most}${goods_unit}` : ''
}

/** What the rows come to; throws what the user has to mend. */
export function pickedBatches(rows: readonly BatchPick[], line: TracedLine): PickedBatches {
  const { goods_unit: unit, __step: step } = line
  const most = mostOf(line)
  const list = rows
    .map((row) => ({ ...row, quantity: Number(row.quantity) || 0, unit }))
    .filter(({ quantity }) => quantity > 0)
  const quantity = list.reduce((all, row) => all.plus(row.quantity), new Decimal(0)).toNumber()
  if (!quantity) throw new Error('批次总数量必须大于0')
  const faults = rows.map((row) => (Number(row.quantity) > 0 ? batchFault(row, line) : ''))
  const first = faults.findIndex(Boolean)
  if (first >= 0) throw new Error(`#${first + 1}：${faults[first]}`)
  if (most !== undefined && quantity > (most || 1)) throw new Error(`总数量不能超过${most || 1} ${unit}`)
  if (step && quantity !== most && quantity % step) throw new Error(`批次总数量需为${step}的倍数`)
  return { quantity, list }
}
