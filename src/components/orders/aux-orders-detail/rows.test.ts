import { expect, test } from 'vitest'
import { cent2yuan } from '@/common/money'
import type { Orders, OrdersLine, TradeKind } from '@/records/orders'
import { reachedSteps, type OrdersDetailTable } from './detail'
import { firstGroups, laterGroups, remarkRows, sumRows, type DetailRow, type DetailView } from './rows'

const tableOf = (kind: TradeKind): OrdersDetailTable => ({
  kind,
  title: '',
  steps: ['', '', '', ''].map((name, place) => [name, [0, 1, 2, 9][place]!]),
  number: '单号',
  date: '日期',
  lines: '清单',
  sum: '商品金额',
  total: '订单金额',
  source: { choose: '查看原单', page: '' },
  stock: { title: '出入库', sheet: '' },
  settled: { title: '结算', paid: '金额' },
  settle: '结算',
})
const orders = (fields: Partial<Orders>): Orders => ({
  _id: 'a',
  orders_no: 'A1',
  orders_date: 0,
  orders_total_money: 3000,
  ...fields,
})
const told = (rows: readonly DetailRow[]) =>
  rows.map(({ label, words, cents, text, notes = [] }) =>
    [
      label,
      words,
      cents === undefined ? text : cent2yuan(cents),
      ...notes.map((note) => note.name + cent2yuan(note.cents)),
    ]
      .filter((part) => part !== undefined && part !== '')
      .join(' '),
  )

test.each<[TradeKind, number | undefined, number]>([
  ['sales', 2, 3],
  ['sales', undefined, 1],
  ['sales', -1, 1],
  ['purchase', 9, 4],
  ['purchase', 3, 0],
  ['sales-refund', -1, 0],
])('%s in state %s has taken %d steps', (kind, state, reached) =>
  expect(reachedSteps(tableOf(kind), state)).toBe(reached),
)

test('a sale tells its fees and discounts, other documents what concerns them', () => {
  const fields = {
    goods_total_count: 3,
    goods_total_money: 3200,
    goods_original_money: 4000,
    goods_discount_money: 800,
    orders_extend_fee: 100,
    orders_extend_fees: [{ name: '送货费', value: 100 }],
    orders_discount_money: 300,
  }
  expect(told(sumRows(tableOf('sales'), orders(fields)))).toEqual([
    '商品金额 总数量 3　合计 32.00 原价40.00 折扣优惠8.00',
    '其他费用 费用合计 1.00 送货费:1.00',
    '优惠金额 整单优惠 3.00',
    '订单金额 合计 30.00',
  ])
  expect(told(sumRows(tableOf('purchase'), orders(fields)))).toEqual([
    '商品金额 总数量 3　合计 32.00',
    '优惠金额 优惠 3.00',
    '订单金额 30.00',
  ])
  expect(told(sumRows(tableOf('sales-refund'), orders({})))).toEqual(['商品金额 30.00', '订单金额 30.00'])
  const credited = orders({ goods_total_money: 3200, orders_discount_money: 199.9 })
  expect(told(sumRows(tableOf('sales-refund'), credited))).toContain('原单优惠 按比例扣除优惠、抹零 2.00')
})

test('who may not see purchase prices reads how much came, and no sums of nothing', () => {
  const closed = { ...orders({ goods_total_count: 3, settle_state: 9 }), orders_total_money: undefined! }
  expect(told(sumRows(tableOf('purchase'), closed))).toEqual(['总数量 3'])
  expect(laterGroups(tableOf('purchase'), closed, { showUnSettleAccumulate: true })).toHaveLength(1)
  const goods = { goods_name: '可乐', goods_cnt: 3 } as OrdersLine
  const settled = orders({ goods_total_count: 3, orders_goods: [goods] })
  expect(told(sumRows(tableOf('purchase'), settled))).toEqual(['总数量 3', '订单金额 30.00'])
  expect(laterGroups(tableOf('purchase'), settled, { showUnSettleAccumulate: true })).toEqual([])
})

test('a return tells why, and of what; a reason that nobody gave stays empty', () => {
  const table = tableOf('purchase-refund')
  const fields = { reason_type: 12, reason_content: '大罐', rel_orders_id: 'b' }
  expect(told(remarkRows(table, orders(fields)))).toEqual([
    '退货原因 发错产品',
    '退货说明 大罐',
    '备注信息',
    '退货原单 查看原单',
  ])
  expect(told(remarkRows(table, orders({ reason_type: 0 })))).toEqual(['退货原因', '备注信息'])
})

const groups = (kind: TradeKind, fields: Partial<Orders>, view: DetailView = {}) =>
  [...firstGroups(tableOf(kind), orders(fields), view), ...laterGroups(tableOf(kind), orders(fields), view)].map(
    ({ title = '', rows }) => [title, ...told(rows)].join(' | '),
  )

test('money that flowed back is told of a sale alone', () => {
  const fields = { settle_state: 1, settle_money: -3000, settle_orders_ids: ['m'] }
  expect(groups('sales', fields)).toEqual(['结算 | 金额 合计 -30.00 | 结算状态 未结清 | 结算记录 查看结算单'])
  expect(groups('sales-refund', fields)).toEqual(['结算 | 结算状态 未结清 | 结算记录 查看结算单'])
  expect(groups('sales', { settle_state: 0 })).toEqual([])
})

test('the customer reads figures, but neither remarks of the house nor ways further in', () => {
  const fields = {
    create_remark: '老赖',
    stock_orders_ids: ['s'],
    stock_state: 1,
    refund_orders_ids: ['r'],
    settle_state: 9,
    orders_cost_money: 100,
  }
  const view = { showUnSettleAccumulate: true, showCostProfit: true }
  expect(groups('sales', fields, { ...view, shared: true })).toEqual([
    '出入库 | 出库状态 部份出库 | 出库单数 1笔',
    '销售退货 | 退货单数 1笔',
    '结算 | 结算状态 已结清',
    '欠款统计 | 前期欠款 0.00 | 累计欠款 截止到本单 0.00 | 待结单数 0条',
  ])
  const own = groups('sales', fields, { ...view, isAdmin: true })
  expect(own[0]).toBe(' | 附加信息 老赖')
  expect(own.at(-1)).toMatch('成本利润 | 销售成本 1.00')
  expect(groups('sales', fields, view).join()).not.toMatch('成本')
})
