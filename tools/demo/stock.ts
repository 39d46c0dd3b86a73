/*
 * Fills two warehouses with examples of stock work, all entered by the owner. The first listed
 * warehouse becomes the main one and a cold one is added; batches go into the cold one and
 * numbered pots into the main one. The main stock is then listed once, and that list feeds the
 * warning limits, the choice of a broken article and the shelf count. The transfers take their
 * goods from the frozen ones, so they must come after the delivery that stocks them.
 */
import type { Caller } from '../../backend/caller.ts'
import type { Goods } from '../../src/records/goods.ts'
import type { Warehouse } from '../../src/records/stock.ts'
import type { GoodsStock } from '../../src/records/stockGoods.ts'

const DAY = 86_400_000

type Line = Pick<Goods, '_id' | 'name' | 'code' | 'img' | 'unit' | 'bid_price'>
/**
 * Turns an article into an order line at its purchase price; Number makes sure that the price is
 * sent as a number even if it is kept as text.
 */
const lineOf = ({ _id, name, code, img, unit, bid_price }: Line, count: number) => ({
  goods_id: _id,
  goods_name: name,
  goods_no: code,
  goods_img: img,
  goods_unit: unit,
  goods_cnt: count,
  goods_price: Number(bid_price),
})

/**
 * A cold store with batches, pots with serial numbers, what was broken, goods that are running out, one transfer to the
 * shop and one still to be approved, and a count of a shelf.
 */
export async function fillStock(owner: Caller): Promise<void> {
  // A function, because the list is needed again after the cold store is saved: its id is read
  // from there by name.
  const warehouses = () => owner.call<Warehouse[]>('stockv2/warehouse/list')
  const [main] = await warehouses()
  await owner.call('stockv2/warehouse/save', { data: { name: '青石镇总仓', sort: 100 }, id: main!._id })
  await owner.call('stockv2/warehouse/save', { data: { name: '冷库', sort: 100 } })
  const cold = (await warehouses()).find(({ name }) => name === '冷库')!

  // The sign of stk_type picks the call: the default 9 books goods in, -5 books them out, in spite
  // of the name.
  const into = (warehouse_id: string, remark: string, orders_goods: object[], stk_type = 9) =>
    owner.call(`stockv2/orders/${stk_type > 0 ? 'intoOrders' : 'outOrders'}`, {
      data: { orders_date: Date.now(), stk_type, warehouse_id, remark, orders_goods },
    })
  const find = async (keyword: string) =>
    (await owner.call<{ data: Goods[] }>('goodsv2/index/listGoods', { keyword, pageSize: 100 })).data

  // One batch has expired, one soon will, the others are fresh.
  const [old, fresh] = [
    [370, 345, 200],
    [60, 20],
  ]
  // The ages repeat when there are more articles than ages. From the old ones, place 0 was made
  // 370 days ago and expired 5 days ago, place 1 has 20 days left, place 2 has 165, and place 3
  // starts over. The batch number is the day of making in UTC, so 2025-03-18 gives 250318.
  const batchOf = (ages: number[], place: number, quantity: number) => {
    const made = Date.now() - ages[place % ages.length]! * DAY
    const bn = new Date(made).toISOString().slice(2, 10).replaceAll('-', '')
    return { bn, prod_date: made, expire_date: made + 365 * DAY, period_num: 365, quantity }
  }
  const frozen = [...(await find('水饺')), ...(await find('汤圆')), ...(await find('丸'))]
    .filter(({ trace_type }) => trace_type === 2)
    .slice(0, 12)
  const delivery = frozen.map((goods, place) => {
    // The line's count must equal the sum of its two batches: place 0 has 6 + 30 = 36, place 11
    // has 17 + 63 = 80.
    const [older, newer] = [6 + place, 30 + place * 3]
    return {
      ...lineOf(goods, older + newer),
      bnlist: [batchOf(old, place, older), batchOf(fresh, place, newer)],
    }
  })
  if (delivery.length) await into(cold._id, '冷库期初库存', delivery)

  const pots = (await find('锅')).filter(({ trace_type }) => trace_type === 1).slice(0, 3)
  const numbered = pots.map((goods, place) => {
    // The place of the pot is part of the number, which keeps numbers apart between pots: HD10001
    // to HD10005, then HD20001 and on.
    const snlist = Array.from({ length: 5 }, (_, index) => ({
      sn: `HD${place + 1}${String(index + 1).padStart(4, '0')}`,
    }))
    return { ...lineOf(goods, snlist.length), snlist }
  })
  if (numbered.length) await into(main!._id, '样品锅具入库', numbered)

  const query = { warehouseId: main!._id, stockNumSort: 'desc', pageSize: 100 }
  const { data: stocked } = await owner.call<{ data: GoodsStock[] }>('stockv2/goods/listGoods', query)
  // Relies on the descending order: the fullest are in front, the scarcest at the end. With 30
  // rows or fewer the middle group is empty.
  const [plenty, usual, scarce] = [stocked.slice(0, 5), stocked.slice(30, 40), stocked.slice(-6)]
  // Limits are set around the present stock to reach a wanted state. A scarce article with 4 left
  // gets 8 to 37 and is too low; a plentiful one with 100 gets 10 to 61 and is too high; a usual
  // one with 20 gets 6 to 61 and is in range. The added 1 keeps the upper limit above the lower
  // one at a stock of zero.
  const bounds = (goods: GoodsStock[], low: number, high: number) =>
    goods.map(({ _id, stock_num }) => ({
      goodsId: _id,
      thresholdMin: Math.ceil(stock_num * low),
      thresholdMax: Math.ceil(stock_num * high) + 1,
    }))
  await owner.call('stockv2/warning/batchUpdateGoodsWarn', {
    datas: {
      datas: [...bounds(scarce, 2, 9), ...bounds(plenty, 0.1, 0.6), ...bounds(usual, 0.3, 3)],
    },
  })

  const broken = await find('酱油')
  // Two bottles are booked out below, so only an article with more than two in the main warehouse
  // will do.
  const [bottle] = broken.filter(({ _id }) => stocked.some((one) => one._id === _id && one.stock_num > 2))
  if (bottle) await into(main!._id, '搬运破损', [lineOf(bottle, 2)], -5)

  const bring = (remark: string, goods: Goods[], count: number) =>
    owner.call('stockv2/transfer/saveOrders', {
      data: {
        orders_date: Date.now(),
        out_warehouse_id: cold._id,
        into_warehouse_id: main!._id,
        remark,
        orders_goods: goods.map((one) => lineOf(one, count)),
      },
    })
  const ordersId = await bring('门店冰柜补货', frozen.slice(0, 3), 4)
  // The steps build on each other and are awaited in this order.
  for (const step of ['approved', 'process', 'complete'])
    await owner.call(`stockv2/transfer/${step}Orders`, { ordersId })
  await bring('周末促销备货', frozen.slice(3, 5), 6)

  // One is missing, one too many, the others are as they should be. What has specs or numbers is counted by them.
  const plain = new Set(
    (await find('')).filter((one) => !one.trace_type && !one.spec_list.length).map(({ _id }) => _id),
  )
  // By place the counts differ by -1, +1, 0 and 0: listed stocks of 12, 9, 7 and 5 are entered as
  // 11, 10, 7 and 5. Asking for more than 1 keeps the lowered count above zero.
  const shelf = stocked
    .filter(({ _id, stock_num }) => plain.has(_id) && stock_num > 1)
    .slice(0, 4)
    .map(({ stock_num, ...goods }, place) => lineOf(goods, stock_num + ([-1, 1][place] ?? 0)))
  // The main warehouse is locked for the count only and opened again once it is saved.
  await owner.call('stockv2/warehouse/updateLock', { id: main!._id, locked: true })
  await owner.call('stockv2/invetak/saveOrders', {
    data: { orders_date: Date.now(), warehouse_id: main!._id, remark: '月末抽盘', orders_goods: shelf },
  })
  await owner.call('stockv2/warehouse/updateLock', { id: main!._id, locked: false })
}
