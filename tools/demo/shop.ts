/*
 * Opens an ordering shop for the owner and lets three buyers order in it. The shop is saved with
 * its pictures and looked up for its id, and its notices are written straight into the database.
 * Each buyer is then signed up and orders under their own account, with prices worked out by the
 * same functions as in the shop. Goods have to exist and be listed in the shop by then, because
 * the orders pick them by position.
 */
import { fileURLToPath } from 'node:url'
import sharp from 'sharp'
import { signUp, type Caller } from '../../backend/caller.ts'
import type { Database } from '../../backend/database/index.ts'
import { shopPrice } from '../../src/common/cartLine.ts'
import { productOf, sumOf } from '../../src/common/shopPrices.ts'
import type { CartLine, DeliverType, ShopGoods, ShopParty } from '../../src/records/shop.ts'
import { drawPicture } from './pictures.ts'

const HOUR = 3_600_000
const CONFIG = {
  notices: ['每日 17:00 前下单，次日上午送达', '满 500 元市区免费配送'],
}

interface Buyer {
  name: string
  telephone: string
  deliver: DeliverType
  address?: string
  /** Places of the goods in the shop's list, and how many of their larger unit. */
  goods: [place: number, count: number][]
  remark: string
  /**
   * Sets the time of the order. Above 24 the owner also approves it, which applies to the buyer
   * with 26 hours.
   */
  hoursAgo: number
}
/**
 * The highest place used is 10, and fillShop asks for twelve goods, so at least eleven must come
 * back; a missing one makes lineOf fail.
 */
const BUYERS: Buyer[] = [
  {
    name: '周敏',
    telephone: '13758120917',
    deliver: 'takeout',
    address: '文三路 259 号 小周快餐',
    goods: [
      [0, 2],
      [3, 1],
      [8, 3],
    ],
    remark: '送到后厨门口',
    hoursAgo: 1,
  },
  {
    name: '何志远',
    telephone: '15267041183',
    deliver: 'takeself',
    goods: [
      [5, 1],
      [9, 2],
    ],
    remark: '',
    hoursAgo: 3,
  },
  {
    name: '沈佳',
    telephone: '18958027741',
    deliver: 'delivery',
    address: '莫干山路 72 号 佳佳食堂',
    goods: [
      [1, 4],
      [2, 1],
      [6, 2],
      [10, 1],
    ],
    remark: '发票随货',
    hoursAgo: 26,
  },
]

const lineOf = (goods: ShopGoods, goods_cnt: number): CartLine => {
  // The last unit is the largest for the goods made by fillGoods, which lists them from small to
  // large.
  const unit = goods.unit_list.at(-1)!
  // The first value of each spec, so colours 红/蓝 and sizes S/M give 红/S. Goods without specs give
  // an empty text.
  const goods_spec = goods.spec_list.map(({ values }) => values[0]).join('/')
  // If no price is found for this unit and spec, the line goes on with price 0 and no sku instead
  // of failing.
  const { price = 0, sku_id = '' } = shopPrice(goods, unit.unit, goods_spec) ?? {}
  return {
    goods_id: goods._id,
    goods_name: goods.name,
    goods_no: goods.code,
    goods_img: goods.img,
    goods_sku_id: sku_id,
    goods_unit: unit.unit,
    goods_unitdesc: unit.unit_desc,
    goods_spec,
    goods_cnt,
    goods_price: price,
    total_money: productOf(price, goods_cnt),
    remark: '',
  }
}

/** An open ordering shop, and what buyers have ordered in it. Answers its id. */
export async function fillShop(
  db: Database,
  owner: Caller,
  keep: (name: string, content: Buffer) => Promise<string>,
): Promise<string> {
  const front = await sharp(fileURLToPath(new URL('shop.svg', import.meta.url)))
    .png({ palette: true })
    .toBuffer()
  // Kept before the shop is saved, because the form holds the address that comes back.
  const imgs = [await keep('front.png', front)]
  await owner.callShop('shop/saveShop', {
    name: '宏达粮油副食订货',
    contact: '陈晓梅',
    telephone: '13888231066',
    introduction: '米面粮油、调味、酒水，餐饮店一站配齐',
    imgs,
    locaname: '古荡新村',
    location: [120.1236, 30.2741],
    address: '杭州市西湖区文二西路 118 号',
    biz_times: [{ weeks: [1, 2, 3, 4, 5, 6], times: ['07:00', '19:00'] }],
    biz_type: 11,
    biz_imgs: [await keep('licence.png', await drawPicture('carton', '#c8975a'))],
  })
  // Takes the first shop that the owner manages, so the owner should not have another one before
  // this.
  const [{ _id: shop }] = await owner.callShop<[{ _id: string }]>('shop/listShop', { scope: 'manage' })
  // The inner json() makes SQLite store the settings as an object; without it they would end up as
  // one long string.
  db.run(`update shop set data = json_set(data, '$.config', json(:config)) where id = :shop`, {
    shop,
    config: JSON.stringify(CONFIG),
  })
  const goods = await owner.callShop<ShopGoods[]>('goods/listGoods', { pageSize: 12 }, shop)
  // One after another; the index also makes the username, from shopper1 to shopper3.
  for (const [index, buyer] of BUYERS.entries()) await order(db, owner, shop, goods, buyer, index)
  return shop
}

async function order(db: Database, owner: Caller, shop: string, goods: ShopGoods[], buyer: Buyer, index: number) {
  const { name, telephone, deliver, address = '', remark, hoursAgo } = buyer
  // The password is random and not kept, since the caller that comes back is all that the order
  // needs.
  const person = await signUp(db, { username: `shopper${index + 1}`, password: crypto.randomUUID(), nickname: name })
  // The order number is made from this time moved on by eight hours, so its digits read as China
  // time: an order at 01:30 UTC is numbered 09:30.
  const time = Date.now() - hoursAgo * HOUR
  const orders_goods = buyer.goods.map(([place, count]) => lineOf(goods[place]!, count))
  const store: ShopParty = { name, gender: index === 1 ? '1' : '2', telephone, location: [], locaname: '', address }
  // Placed by the buyer, not the owner, so the order belongs to the new account. The telephone is
  // given separately only when the goods are picked up.
  const id = await person.callShop<string>(
    'orders/createOrders',
    {
      orders_no: `YDD${new Date(time + 8 * HOUR).toISOString().replace(/\D/g, '')}`,
      orders_date: time,
      deliver_type: deliver,
      store,
      orders_goods,
      orders_remark: remark,
      telephone: deliver === 'takeself' ? telephone : '',
      orders_total_money: sumOf(orders_goods),
    },
    shop,
  )
  // The form has no field for the time of creation, so both times are set here to the same moment,
  // and the order looks as old as hoursAgo says.
  db.run('update shop_order set orders_date = :time, create_time = :time where id = :id', { time, id })
  // Yesterday's has been seen to.
  if (hoursAgo > 24) await owner.call('salesv2/shops/approvedOrders', id)
}
