import { describe, expect, test } from 'vitest'
import type { Orders, OrdersLine, TradeKind } from '@/records/orders'
import { rowCalc } from '../rows/rowCalc'
import type { TableColumn } from '../tableColumns'
import { hiddenColumns, lineColumns, notWaitingFor } from './columns'
import { freshLines, isPartlyMoved, leftInAll, leftToMove, lineRemark, returnLines } from './lines'
import { orderLines } from './picked'
import { allows, type RuleUser, type TradeAction } from './rules'
import { allocate, openMoney } from './settle'
import { settleWays } from './settleWays'
import { ordersTotals } from './totals'

const line = (fields: Partial<OrdersLine>): OrdersLine => ({
  goods_name: '皮球',
  goods_cnt: 1,
  goods_price: 0,
  ...fields,
})

describe('totals', () => {
  test.each([
    // Only the total has to be paid, and nobody pays tenths of a cent.
    [{ lines: [{ goods_cnt: 3, total_money: 0.3, goods_ori_price: 0.2 }] }, 0.3, 0.6, 0],
    // What a column of the company has made dearer is dearer at its list price, too.
    [{ lines: [{ goods_cnt: 2, goods_price: 500, total_money: 1130, goods_ori_price: 1000 }] }, 1130, 2260, 1130],
    // The list price times the count of now, whatever the line once came to.
    [{ lines: [{ goods_cnt: 5, total_money: 4000, goods_ori_price: 1000, total_ori_money: 1000 }] }, 4000, 5000, 4000],
    [{ lines: [{ goods_cnt: 1, total_money: 1000 }], fee: 250, discount: 0.6 }, 1000, 1000, 1249],
    [{ lines: [{ goods_cnt: 1, total_money: 1250 }], whole: true }, 1250, 1250, 1300],
    [{ lines: [{ goods_cnt: -1, total_money: -1250 }], whole: true }, -1250, -1250, -1300],
    [{ lines: [{ goods_cnt: 1, total_money: undefined }] }, 0, 0, 0],
  ])('%j', (parts, goods, listed, total) =>
    expect(ordersTotals(parts)).toEqual({
      goods_total_money: goods,
      goods_original_money: listed,
      goods_discount_money: Math.round((listed - goods) * 10) / 10,
      orders_total_money: total,
    }),
  )
})

describe('lines', () => {
  test.each([
    [{ goods_cnt: 10, refund_cnt: 2, stock_cnt: 3 }, 5],
    [{ goods_cnt: 10, refund_cnt: 2, stock_cnt: 10 }, 0],
    [{ goods_cnt: -2, stock_cnt: -0.5 }, -1.5],
    [{ goods_cnt: -2, stock_cnt: -3 }, 0],
    [{ goods_cnt: 0.3, stock_cnt: 0.1 }, 0.2],
  ])('of %j %d are left to move', (fields, left) => expect(leftToMove(line(fields))).toBe(left))

  test.each([
    [1, { goods_cnt: 10, stock_cnt: 3 }, true, 7],
    [1, { goods_cnt: 10, refund_cnt: 2 }, true, 8],
    [1, { goods_cnt: 10 }, false, 10],
    [0, { goods_cnt: 10, refund_cnt: 2 }, false, 8],
    // Words without goods have no stock to wait for.
    [1, { goods_id: '', goods_cnt: 10, stock_cnt: 10 }, false, 0],
  ])('in state %d %j is partly moved: %s, and %d are left', (state, fields, isPartly, left) => {
    const orders = { state, stock_state: 0, orders_goods: [line({ goods_id: 'a', ...fields })] } as Orders
    expect([isPartlyMoved(orders), leftInAll(orders)]).toEqual([isPartly, left])
  })

  test('a copy starts without progress; a return takes back what is left, at the price that was paid', () => {
    const sold = line({
      goods_id: 'a',
      goods_cnt: 10,
      goods_price: 33.3,
      total_money: 333,
      refund_cnt: 4,
      stock_cnt: 6,
    })
    expect(freshLines([{ ...sold, snlist: [{ sn: '1' }] }])[0]).toEqual(
      line({ goods_id: 'a', goods_cnt: 10, goods_price: 33.3, total_money: 333 }),
    )
    expect(returnLines([sold, line({ goods_cnt: -1 }), line({ refund_cnt: 1 })])).toMatchObject([
      { goods_id: 'a', goods_cnt: 6, total_money: 199.8 },
    ])
  })
})

test.each<[number[], number, number, number[], number[], number]>([
  [[6000, 4000], 9000, 1000, [6000, 3000], [0, 1000], 0],
  [[6000, 4000], 3000, 0, [3000, 0], [0, 0], 0],
  [[6000, 4000], 12000, 0, [6000, 4000], [0, 0], 2000],
  // Money that flows back pays for the others, wherever it stands.
  [[10000, -5000], 5000, 0, [10000, -5000], [0, 0], 0],
  [[5000, -5000], 0, 0, [5000, -5000], [0, 0], 0],
  [[], 100, 0, [], [], 100],
])('over %j lie %d and %d off', (open, money, discount, paid, off, unused) => {
  const { shares, unused: left } = allocate(open, money, discount)
  expect([shares.map((share) => share.money), shares.map((share) => share.discount), left]).toEqual([paid, off, unused])
})

test.each([
  [{ settle_money: 3000, settle_discount_money: 50 }, 6950],
  [{ settle_money: 0.1, settle_chargeoff_money: 0.2 }, 9999.7],
  [{ unsettle_money: 0, settle_money: 3000 }, 7000],
  [{ unsettle_money: 1200, settle_money: 3000 }, 1200],
])('of 10000 with %o stay open %d', (fields, open) =>
  expect(openMoney({ orders_total_money: 10000, ...fields })).toBe(open),
)

const settle = (kind: TradeKind, fields: Partial<Orders> = {}, holds: RuleUser['holds'] = () => true) =>
  settleWays(kind, { orders_total_money: 100, ...fields }, { holds })
    .map(({ text, settleType }) => `${text} ${settleType}`)
    .join(', ')
test.each<[TradeKind, Partial<Orders>, string]>([
  ['sales', {}, '收款结算 10'],
  ['sales', { refund_orders_ids: ['a'] }, '收款结算 10, 销退冲销售 101'],
  ['sales', { refund_orders_ids: ['a'], orders_total_money: -100 }, '收款冲销 10, 退款结算 11'],
  ['purchase', { orders_total_money: -100 }, '付款结算 20'],
  ['purchase', { refund_orders_ids: ['a'] }, '付款结算 20, 购退冲采购 201'],
  ['sales-refund', {}, '退款结算 11, 销退冲销售 101'],
  ['purchase-refund', {}, '收款结算 21, 购退冲采购 201'],
])('%s with %j is settled by %s', (kind, fields, ways) => expect(settle(kind, fields)).toBe(ways))
test('who only collects money is offered no other form', () => {
  const collects: RuleUser['holds'] = (codes) => codes.includes('receipt-orders-create')
  for (const orders_total_money of [100, -100]) {
    expect(settle('sales', { refund_orders_ids: ['a'], orders_total_money }, collects)).toMatch(/^\S+ 10$/)
  }
})

describe('who may do what', () => {
  const user = (codes: string[], own = false, isAdmin = false): RuleUser => ({
    isAdmin,
    holds: (wanted) => isAdmin || wanted.some((code) => codes.includes(code)),
    owns: () => isAdmin || own,
  })
  const everybody: Record<string, RuleUser> = {
    老板: user([], true, true),
    业务员: user(['sales-orders-create', 'sales-orders-delete', 'sales-refund-create', 'sales-orders-deliver'], true),
    同事: user(['sales-orders-create']),
    仓管员: user(['sales-orders-outstock', 'purchase-orders-intostock', 'sales-refund-intostock']),
    审核人: user(['approve-orders-all', 'sales-orders-create']),
    店员: user(['sales-refund-create'], true),
    店长: user(['delete-orders-all']),
    会计: user(['sales-orders-cancel']),
  }
  const who = (kind: TradeKind, action: TradeAction, record: Partial<Orders>) =>
    Object.entries(everybody)
      .filter(([, one]) => allows(kind, action, record, one))
      .map(([name]) => name)
      .join(' ')

  test.each<[TradeKind, TradeAction, Partial<Orders>, string]>([
    ['sales', 'approve', { state: 0 }, '老板 审核人'],
    ['sales', 'approve', {}, '老板 审核人'],
    ['sales', 'approve', { state: 1 }, ''],
    ['sales', 'move', { state: 1 }, '老板 仓管员'],
    ['sales', 'move', { state: 3, stock_state: 1 }, '老板 仓管员'],
    ['sales', 'move', { state: 2, stock_state: 9 }, ''],
    ['sales-refund', 'move', { state: 1 }, '老板 仓管员'],
    ['purchase-refund', 'move', { state: 1 }, '老板'],
    ['sales', 'deliver', { state: 2 }, '老板 业务员'],
    ['sales', 'deliver', { state: 1 }, ''],
    ['sales', 'ship', { state: 1 }, '老板 业务员'],
    ['sales', 'ship', { state: 0 }, ''],
    ['sales', 'complete', { state: 4 }, '老板'],
    ['sales-refund', 'complete', { state: 2 }, '老板 审核人'],
    ['purchase', 'complete', { state: 2 }, '老板'],
    ['sales', 'settle', { state: 1, settle_state: 0 }, '老板'],
    ['sales', 'settle', { state: 1 }, ''],
    ['sales', 'cancel', { state: 1 }, ''],
    ['sales', 'cancel', { state: 1, stock_state: 1 }, '老板 会计'],
    ['purchase-refund', 'cancel', { state: 9 }, '老板'],
    ['purchase-refund', 'cancelStock', { state: 9, stock_state: 9 }, '老板'],
    // Completion alone is no way in; beside stock that he may take back a member finds it.
    ['sales', 'cancel', { state: 9 }, '老板'],
    ['sales', 'cancel', { state: 9, stock_state: 9 }, '老板 会计'],
    ['sales', 'cancelComplete', { state: 9, stock_state: 9 }, '老板 会计'],
    ['purchase-refund', 'copy', { state: 0 }, ''],
    ['sales', 'edit', { state: 0 }, '老板 业务员 审核人'],
    ['sales', 'edit', { state: 1 }, '老板 审核人'],
    ['sales', 'edit', { state: -1 }, '老板 业务员 审核人'],
    ['sales', 'edit', {}, ''],
    ['sales', 'edit', { state: 2 }, ''],
    ['sales', 'delete', { state: 0 }, '老板 业务员 审核人 店员 店长'],
    ['sales', 'delete', { state: 1 }, '老板 业务员 审核人 店长'],
    ['sales', 'delete', { state: 9 }, '老板'],
    ['purchase', 'delete', { state: 1 }, '老板 审核人 店长'],
    ['sales', 'refund', { state: 1 }, '老板 业务员 店员'],
    ['sales-refund', 'refund', { state: 1 }, ''],
  ])('%s, %s in %j: %s', (kind, action, record, names) => expect(who(kind, action, record)).toBe(names))
})

test('a line that got its price after it was first kept is a gift no more', () => {
  const line = { goods_cnt: 1, goods_price: '' }
  const kept = { ...line, remark: lineRemark(line) }
  expect([kept.remark, lineRemark({ ...kept, goods_price: 500 })]).toEqual(['赠品', ''])
  expect(lineRemark({ ...kept, goods_price: 500, gift: true })).toBe('赠品')
})

test('a profit is worked out while the purchase price is hidden, also on a line typed by hand', async () => {
  const bid: TableColumn = { name: 'bid_price', label: '进价', width: '20', valueType: 'amount' }
  const reads = { valueUsing: 'goods_price, bid_price', valueArgs: '{goods_price} - {bid_price}' }
  const profit: TableColumn = { name: 'profit', label: '利润', width: '20', valueFunc: 'comExpressionFunc', ...reads }
  const settings = { tableColumns: [bid, profit], tableItems: ['profit'] }
  const hidden = hiddenColumns('sales', settings)
  const columns = notWaitingFor(hidden, lineColumns('sales', settings))
  const [picked] = await orderLines([{ name: '大米', main_price: 1000, bid_price: 800 }], [...columns, ...hidden])
  expect(await rowCalc.getRowData(picked!, columns)).toMatchObject({ profit: 2 })
  expect(await rowCalc.getRowData({ goods_name: '手工费', goods_price: 5 }, columns)).toMatchObject({ profit: 5 })
})
