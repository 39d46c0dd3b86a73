/*
 * Sends the backend values that cannot be meant, next to some that are merely unusual, and checks
 * what comes back. Refusals are read from the reply of `owner.call`, by text or code, while
 * `shop.call` hands over the data itself and so prepares records and reads them again. Each test
 * opens a backend of its own, so a total of 1 counts just the order saved there.
 */
import { expect, test } from 'vitest'
import { form, shopOf } from './shopTesting.ts'
import { testBackend } from './testing.ts'

test('what no form can mean is refused, with a text that says what to change', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const shop = shopOf(owner)
  const [goods, store] = [await shop.goods('大米'), await shop.store('东湖面馆')]
  const [{ _id: warehouse_id }] = await shop.warehouses()
  const company = { ...(await shop.call('company/getCompany')), telephone: '0571-88231066' }
  const order = form([{ goods, count: 2, price: 10 }], { store_id: store })
  // This order has to be saved first: the parcel and the change of customer below refer to its id.
  const ordersId = await shop.call('salesv2/orders/saveOrders', { data: order })
  const parcel = { express_no: 'SF1', rel_id: ordersId }
  // A copy of the good order in which the quantity alone is missing, so the refusal can be about
  // nothing else.
  const counted = { ...order, warehouse_id, orders_goods: [{ ...order.orders_goods[0], goods_cnt: null }] }
  // The name is a single space, which must count as no name.
  const customer = { type: 'bizInfo', name: ' ', contact: '', telephone: '', address: '' }

  const cases: [string, object, string][] = [
    ['company/saveCompany', { ...company, logoUrl: 'https://example.com/a.png' }, '图片有误，请重新上传'],
    ['company/saveCompany', { ...company, trade: 12345 }, '请选择所属行业'],
    ['deliver/orders/saveOrders', { data: { ...parcel, imgs: ['javascript:alert(1)'] } }, '图片有误，请重新上传'],
    ['salesv2/orders/updateOrders', { ordersId, upDatas: [customer] }, '请填写客户名称'],
    ['organization/member/save', { data: { name: '李强', telephone: '1', credit_amount: -500 } }, '额度不能小于零'],
    ['storev2/index/saveStore', { storeId: store, data: { name: '面馆', max_debt_amount: -5 } }, '额度不能小于零'],
    ['stockv2/invetak/saveOrders', { data: counted }, '请填写数量'],
    ...[0, -1, '', null, '2020'].map((orders_date): [string, object, string] => [
      'salesv2/orders/saveOrders',
      { data: { ...order, orders_date } },
      '日期有误，请重新选择',
    ]),
  ]
  for (const [action, data, text] of cases) {
    const { message } = await owner.call(action, data)
    // The label names the action and its data, since all cases share this one line.
    expect(message, `${action} ${JSON.stringify(data)}`).toBe(text)
  }
})

test('a period of something that is no time is refused, not taken for all days', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const shop = shopOf(owner)
  const data = form([{ goods: await shop.goods('大米'), count: 2, price: 10 }], { store_id: await shop.store('面馆') })
  await shop.call('salesv2/orders/saveOrders', { data })
  // Empty values mean that no first day is chosen, so the order is still found.
  for (const startDay of ['', null, undefined, 0]) {
    expect(await shop.call('salesv2/orders/listOrders', { startDay }), `startDay ${startDay}`).toMatchObject({
      total: 1,
    })
  }
  // 1e300 is a number, but far beyond what a Date can hold. A written date is refused as well,
  // although people can read it.
  for (const startDay of ['abc', '2027-01-01', {}, 1e300]) {
    const lists = ['salesv2/orders/listOrders', 'salesv2/report/getSalesStatsData'].map((name) =>
      owner.call(name, { startDay }),
    )
    for (const reply of await Promise.all(lists)) expect(reply.code, `startDay ${startDay}`).toBe('bad-data')
  }
})

test('a picture keeps its place when the server has got another address since', async () => {
  using backend = testBackend()
  const shop = shopOf(await backend.owner())
  // The first address has a host in front of the file path, the second is already in the stored
  // form.
  const goods = await shop.goods('大米', {
    imgs: ['http://192.168.1.5:8260/file/cloud-file/a.png', '\u0001/file/b.png'],
  })
  const { imgs } = await shop.call('goodsv2/index/getGoods', { goodsId: goods })
  // The host gives way to the prefix of stored files, and the address that had it already stays as
  // it was, not prefixed twice.
  expect(imgs).toEqual(['\u0001/file/cloud-file/a.png', '\u0001/file/b.png'])
})
