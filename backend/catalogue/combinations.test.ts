/*
 * Checks that searching the stock for a whole combination, such as 粉/S, finds just that row. It
 * does so for goods as they are saved now, and for goods whose search words lack combinations
 * until a database step adds them.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { form, shopOf } from '../shopTesting.ts'
import { testBackend } from '../testing.ts'

test('a row of stock is found by the combination that it shows, also one from before', async () => {
  using backend = testBackend()
  const shop = shopOf(await backend.owner())
  const combinations = ['粉/S', '粉/M']
  const apron = await shop.goods('围裙', {
    unit_list: [{ unit: '条', scale: 1 }],
    unit: '条',
    spec_list: [
      { name: '颜色', values: ['粉'] },
      { name: '尺码', values: ['S', 'M'] },
    ],
    sku_datas: combinations.map((name) => ({
      ...{ unit: '条', scale: 1, name, skus: name.split('/'), price: '12' },
      ...{ market_price: '', bid_price: '', min_price: '' },
    })),
  })
  const [{ _id: warehouse_id }] = await shop.warehouses()
  const lines = combinations.map((spec) => ({ goods: apron, count: 3, price: 5, unit: '条', spec }))
  await shop.call('stockv2/orders/intoOrders', { data: { ...form(lines, {}), stk_type: 9, warehouse_id } })
  const found = async (keyword: string) => {
    const { data } = await shop.call('stockv2/goods/listGoodsSkus', { keyword })
    return data.map(({ skuInfo }: any) => skuInfo.name)
  }
  // The small s is on purpose: search words are stored in lower case, and the keyword must match
  // all the same.
  expect(await found('粉/s')).toEqual(['粉/S'])

  // Dropping each word with a slash leaves 粉, s and m as single words, like goods stored without
  // combinations. The empty result that follows proves that the step, not the remaining words,
  // brings 粉/M back.
  const { find } = backend.db.one<{ find: string }>('select find from goods')!
  const old = find.split('\n').filter((word) => !word.includes('/'))
  backend.db.run('update goods set find = :old', { old: old.join('\n') })
  expect(await found('粉/m')).toEqual([])
  const step = readFileSync(new URL('../database/steps/0077-combinations-found.sql', import.meta.url), 'utf8')
  backend.db.run(step)
  expect(await found('粉/m')).toEqual(['粉/M'])
})
