/*
 * Gives tests short ways to set up a shop's records and to build order forms. Calls go through a
 * person of the test backend, and goods pass through the app's own form code, so that tests send
 * what the page would send. Order forms are built apart from this and sent by the test itself.
 */
import { getPostData, newGoodsForm } from '../src/pages_goods/components/edit/rules/form.ts'
import type { GoodsForm } from '../src/records/goods.ts'
import type { Person } from './testing.ts'

/** A shop with its calls; a refusal is an error with its text. */
export function shopOf(person: Person) {
  // Actions report a refusal as a non-zero code in the reply; throwing here lets a test expect a
  // rejected promise.
  const call = async (action: string, data: object = {}): Promise<any> => {
    const reply = await person.call(action, data)
    if (reply.code !== 0) throw new Error(reply.message)
    return reply.data
  }
  // One price row for a unit. A name makes it the row of that variant; without one, skus stays
  // empty.
  const price = (unit: string, scale: number, price: string, name = '') => ({
    unit,
    scale,
    name,
    skus: name ? [name] : [],
    price,
    market_price: '',
    bid_price: '',
    min_price: '',
  })
  // By default goods come in bottles at 10 and in cases of 12 at 120. What a test passes in more
  // is spread last and replaces whole keys: a new unit_list needs matching sku_datas.
  return {
    call,
    warehouses: () => call('stockv2/warehouse/list'),
    goods: (name: string, more: Partial<GoodsForm> = {}): Promise<string> =>
      call('goodsv2/index/saveGoods', {
        goodsId: '',
        data: getPostData({
          ...newGoodsForm(),
          name,
          unit: '瓶',
          price: '10',
          bid_price: '6',
          unit_list: [
            { unit: '瓶', scale: 1 },
            { unit: '箱', scale: 12, unit_desc: '(=12瓶)' },
          ],
          sku_datas: [price('瓶', 1, '10'), price('箱', 12, '120')],
          ...more,
        }),
      }),
    store: (name: string): Promise<string> => call('storev2/index/saveStore', { data: { name } }),
    supplier: (name: string): Promise<string> => call('supplierv2/index/saveSupplier', { data: { name } }),
  }
}

interface Line {
  goods: string
  count: number
  /** In yuan for one unit. */
  price: number
  unit?: string
  spec?: string
}
/** What the form would send. */
export const form = (lines: Line[], party: object, more: object = {}) => {
  // Money goes out in hundredths of a yuan, line totals rounded to a tenth of that: 3 at 0.125
  // gives goods_price 12.5 and total_money 37.5.
  const orders_goods = lines.map(({ goods, count, price, unit = '瓶', spec = '' }) => ({
    goods_id: goods,
    goods_name: '商品',
    goods_spec: spec,
    goods_unit: unit,
    goods_cnt: count,
    goods_price: price * 100,
    total_money: Math.round(count * price * 1000) / 10,
  }))
  // Adding fractions can leave floating-point dust, so the sum is rounded to one decimal again
  // below.
  const total = orders_goods.reduce((all, { total_money }) => all + total_money, 0)
  return { orders_date: Date.now(), orders_goods, orders_total_money: Math.round(total * 10) / 10, ...party, ...more }
}
