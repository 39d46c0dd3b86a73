/*
 * Checks, through the same calls that a client makes, what a changed spec list does to
 * combinations that are still in use. The table of cases buys stock, saves the goods with other
 * specs and compares what lies under which combination. The last test holds a colour by a sales
 * order alone, with no stock bought.
 */
import { expect, test } from 'vitest'
import type { GoodsSpec } from '../../src/records/goods.ts'
import { recount } from '../ledgers/recount.ts'
import { form, shopOf } from '../shopTesting.ts'
import { testBackend } from '../testing.ts'

const colour: GoodsSpec = { name: '颜色', values: ['红', '蓝'] }
const size: GoodsSpec = { name: '尺码', values: ['S', 'M'] }
/** As the phone sends a dimension that has just been added. */
const fresh = (spec: GoodsSpec): GoodsSpec => ({ ...spec, origins: spec.values.map((value) => `new ${value}`) })
/**
 * An origin names the place of the dimension in the list before and the value there: `stays(size,
 * 1)` gives '1/S' and '1/M', since sizes came second after colours.
 */
const stays = (spec: GoodsSpec, place: number): GoodsSpec => ({
  ...spec,
  origins: spec.values.map((value) => `${place}/${value}`),
})

/**
 * In `becomes`, an object is the stock expected afterwards by combination, with '' for goods
 * without specs; a string is a piece of the refusal. `belongs` names the new value that old stock
 * goes to: ['M'] turns 5 of 红 into 5 of M, but is refused once 蓝 would land there too.
 */
type Case = [what: string, before: GoodsSpec[], held: Record<string, number>, after: GoodsSpec[], becomes: unknown, belongs?: string[]] // prettier-ignore
test.each<Case>([
  ['colours give way to sizes', [colour], { 红: 5 }, [fresh(size)], { M: 5 }, ['M']],
  ['nobody says which size', [colour], { 红: 5 }, [fresh(size)], '红（库存）'],
  ['two colours would be one size', [colour], { 红: 5, 蓝: 3 }, [fresh(size)], '红（库存）、蓝（库存）', ['M']],
  ['sizes stay without colours', [colour, size], { '红/S': 5, '蓝/M': 3 }, [stays(size, 1)], { S: 5, M: 3 }],
  ['no specs any more', [colour], { 蓝: 3 }, [], { '': 3 }],
  ['a colour is deleted', [colour], { 红: 5, 蓝: 3 }, [{ ...colour, values: ['蓝'] }], '：红（库存）。'],
  ['an empty colour is deleted', [colour], { 蓝: 3 }, [{ ...colour, values: ['蓝'] }], { 蓝: 3 }],
  ['deleted and added again', [colour], { 红: 5, 蓝: 3 }, [fresh(colour)], { 红: 5, 蓝: 3 }],
])('what lies there has a spec that can be chosen: %s', async (_, before, held, after, becomes, belongs = []) => {
  using backend = testBackend()
  const owner = await backend.owner()
  const { call, ...shop } = shopOf(owner)
  const [{ _id: targetWarehouseId }] = await shop.warehouses()
  const cloth = await shop.goods('毛巾布', { spec_list: before })
  const lines = Object.entries(held).map(([spec, count]) => ({ goods: cloth, count, price: 3, spec }))
  const supplier_id = await shop.supplier('厂')
  await call('purchasev2/orders/saveOrders', { data: form(lines, { supplier_id }, { targetWarehouseId }) })

  const data = await call('goodsv2/index/getGoods', { goodsId: cloth })
  // Not awaited yet, because a refusal has to reach `rejects` below instead of ending the test
  // here.
  const change = call('goodsv2/index/saveGoods', { goodsId: cloth, data: { ...data, spec_list: after }, belongs })
  if (typeof becomes === 'string') await expect(change).rejects.toThrow(becomes)
  else await change
  // Quantities are kept in thousandths, so 5 pieces are stored as 5000. Combinations that have
  // been emptied don't count.
  const stock = backend.db.all<{ combination: string; count: number }>(
    'select combination, quantity / 1000 count from stock where quantity > 0',
  )
  // After a refusal everything must lie where it lay before, so nothing may be half renamed.
  expect(Object.fromEntries(stock.map(({ combination, count }) => [combination, count]))).toEqual(
    typeof becomes === 'string' ? held : becomes,
  )
  expect(recount(backend.db, owner.company)).toBe(0)
})

test('a colour that an order waits for can neither be deleted nor lose its price', async () => {
  using backend = testBackend()
  const { call, ...shop } = shopOf(await backend.owner())
  // With `sku_diff_price` on, a combination can be chosen only while it has a row here, so taking
  // away the row takes away the colour.
  const rows = ['红', '蓝'].map((name) => ({
    ...{ unit: '瓶', scale: 1, name, skus: [name] },
    ...{ price: '10', market_price: '', bid_price: '', min_price: '' },
  }))
  const cloth = await shop.goods('毛巾布', { spec_list: [colour], sku_diff_price: true, sku_datas: rows })
  const order = form([{ goods: cloth, count: 1, price: 10, spec: '红' }], { store_id: await shop.store('王') })
  const ordersId = await call('salesv2/orders/saveOrders', { data: order })
  // The refusal names the documents that wait, so the number is needed to recognise it.
  const { orders_no } = await call('salesv2/orders/getOrders', { ordersId })
  const data = await call('goodsv2/index/getGoods', { goodsId: cloth })
  const save = (fields: object) => call('goodsv2/index/saveGoods', { goodsId: cloth, data: { ...data, ...fields } })
  const sku_datas = data.sku_datas.slice(1)
  // First only the price row of 红 goes while the colour stays listed, then both go. Either way the
  // combination can no longer be chosen, and the same refusal is due.
  for (const fields of [{ sku_datas }, { sku_datas, spec_list: [{ ...colour, values: ['蓝'] }] }]) {
    await expect(save(fields)).rejects.toThrow(`红（${orders_no}）`)
  }
})
