import { z } from 'zod'
import { addressFields, isReachable } from '../accounts/addresses.ts'
import { findMember } from '../accounts/members.ts'
import type { Context } from '../action.ts'
import { newId, type Database } from '../database/index.ts'
import { holds, soughtFor } from '../database/keyword.ts'
import { counted, date, id, list, MOST_MONEY, object, oneOf, optionalCount, paging, states, text } from '../input.ts'
import { dates, period } from '../period.ts'
import { refuse } from '../refuse.ts'
import {
  cartLine,
  cent2yuan,
  changesOf,
  constant,
  entryOf,
  secrecyNumbers,
  sumOf,
  type CartLine,
  type DeliverType,
  type ShopGoods,
  type ShopOrders,
} from '../shared.ts'
import { customerBehind, customerOf } from './customers.ts'
import { findRows, readShopGoods } from './goods.ts'
import { configOf, shopParty } from './shops.ts'

/** A price that was worked out from a smaller unit may have more decimals than a stored one. */
const cents = z.number().min(0).max(MOST_MONEY)

export const ordersForm = object({
  orders_no: text(20).refine((no) => /^YDD\d{17}$/.test(no), '单号有误，请重新提交'),
  orders_date: date,
  deliver_type: oneOf(['takeself', 'takeout', 'delivery']),
  store: addressFields.partial().extend({ contact: text(50) }),
  orders_goods: list(
    object({
      goods_id: id,
      goods_name: text(200),
      goods_unit: text(50),
      goods_spec: text(200),
      goods_cnt: counted,
      unit_scale: optionalCount,
      goods_price: cents,
      remark: text(200),
    }),
    500,
  ),
  orders_remark: text(200),
  telephone: text(20),
  orders_total_money: cents,
})
type Form = z.infer<typeof ordersForm>
type SentLine = Form['orders_goods'][number]

/** A line as the catalogue has it now; nothing of goods, unit or spec is taken on trust. */
function checkedLine(sent: SentLine, goods: ShopGoods | undefined): CartLine {
  const called = `“${sent.goods_name || '商品'}”`
  if (!goods) refuse(`${called}已下架，请确认清单后重新提交`, 'cart-changed')
  if (!(sent.goods_cnt > 0)) refuse(`请填写${called}的数量`)
  const { goods_unit: unit, goods_spec: spec, goods_cnt: count, remark } = sent
  const line = cartLine(goods, { unit, spec, count, remark })
  return line ?? refuse(`${called}的单位或规格已变更，请确认清单后重新提交`, 'cart-changed')
}

/** The buyer has seen other prices, or bigger boxes: he is told, and asked once more. */
function checkChanges(sent: SentLine[], lines: CartLine[], goods: ReadonlyMap<string, ShopGoods>): void {
  const seen = lines.map((now, place) => ({ seen: { ...sent[place]!, unpriced: now.unpriced }, now }))
  const changes = changesOf(seen, goods)
  const [first] = changes
  if (!first) return
  const what = changes.length > 1 ? `等${changes.length}种商品有变动` : first.text
  refuse(`“${first.goods_name}”${what}，请确认后重新提交`, 'cart-changed')
}

/** Whom the order is for, in the trader's books: a customer of his, or somebody who walked in. */
function partyOf({ db, company, account }: Context, { deliver_type, store, telephone }: Form) {
  const proved = customerBehind(db, company, account)
  if (deliver_type === 'takeself') {
    if (!isReachable(telephone)) refuse('请填写预留电话')
    return {
      store_id: proved || constant.WALK_IN_STORE_ID,
      store: { name: '散客', contact: telephone },
    }
  }
  const { name = '', telephone: number = '', locaname, address } = store
  if (!name || !isReachable(number) || !(locaname || address)) refuse('请选择收货地址')
  return {
    // A customer may have it brought to somebody else.
    store_id: proved || customerOf(db, company, number) || constant.WALK_IN_STORE_ID,
    store: { ...store, contact: name },
  }
}

/** What the trader calls the customer behind an order. */
const customerName = (db: Database, company: string, id: string): string =>
  db.one<{ name: string }>('select name from store where company = :company and id = :id', { company, id })?.name ?? ''

const nameOf = (db: Database, account: string): string =>
  db.one<{ name: string | null }>(`select data ->> '$.nickname' name from account where id = :account`, { account })
    ?.name ?? ''

const DAY = 86_400_000
/** More than anybody orders in a day: the others' would be buried under them. */
const MOST_WAITING = 20

/** What one buyer may leave to the trader of a shop before he has looked at it. */
function checkWaiting({ db, shop, account, now }: Context): void {
  const { waiting } = db.one<{ waiting: number }>(
    `select count(*) waiting from shop_order
     where buyer = :account and shop = :shop and state = 0 and create_time > :since`,
    { account, shop: shop.id, since: now - DAY },
  )!
  if (waiting >= MOST_WAITING) refuse(`您有${waiting}张订单等待商家受理，请等商家受理后再下单`)
}

/**
 * Stores what a buyer has ordered and answers its id. The same number again is the same order, whose reply was lost; what
 * has been changed since then comes too late.
 */
export function placeOrder(context: Context, form: Form): string {
  const { db, company, shop, account, now } = context
  const { orders_no: no, deliver_type, orders_remark } = form
  const placed = db.one<{ id: string }>('select id from shop_order where buyer = :account and no = :no', {
    account,
    no,
  })
  if (placed) {
    context.tell('刚才的提交已经成功，这是当时的订单')
    return placed.id
  }

  checkWaiting(context)
  const { enableOrder, deliverTypes } = configOf(shop)
  if (!enableOrder) refuse('该店铺暂不接受订货')
  if (!deliverTypes.includes(deliver_type)) refuse('该店铺不支持此配送方式，请重新选择')
  if (!form.orders_goods.length) refuse('商品清单为空')

  const ids = [...new Set(form.orders_goods.map(({ goods_id }) => goods_id))]
  const asked = { customer: customerBehind(db, company, account), showStock: false }
  const goods = new Map(readShopGoods(db, company, findRows(db, company, ids), asked).map((item) => [item._id, item]))
  const lines = form.orders_goods.map((line) => checkedLine(line, goods.get(line.goods_id)))
  checkChanges(form.orders_goods, lines, goods)
  const total = sumOf(lines)
  if (total !== form.orders_total_money) refuse(`订单金额应为${cent2yuan(total)}元，请重新提交`, 'cart-changed')

  const party = partyOf(context, form)
  const order = {
    deliver_type: deliver_type as DeliverType,
    store: party.store,
    shop: shopParty(shop),
    telephone: deliver_type === 'takeself' ? form.telephone : '',
    create_uname: nameOf(db, account) || party.store.contact,
    orders_goods: lines,
    goods_total_count: lines.reduce((sum, { goods_cnt }) => sum + Math.round(goods_cnt * 1000), 0) / 1000,
    goods_total_money: total,
    goods_original_money: total,
    goods_discount_money: 0,
    orders_discount_money: 0,
    orders_extend_fee: 0,
    orders_total_money: total,
    orders_remark,
    remark: orders_remark,
  }
  const people = [customerName(db, company, party.store_id), party.store.name, party.store.contact, order.create_uname]
  const words = [no, ...people, orders_remark, ...lines.map(({ goods_name }) => goods_name)]
  const order_id = newId()
  db.run(
    `insert into shop_order (company, id, shop, buyer, no, store, orders_date, create_time, find, data)
     values (:company, :id, :shop, :account, :no, :store, :now, :now, :find, :data)`,
    {
      company,
      id: order_id,
      shop: shop.id,
      account,
      no,
      store: party.store_id,
      now,
      find: words.join('\n').toLowerCase(),
      data: JSON.stringify(order),
    },
  )
  return order_id
}

interface Row {
  company: string
  id: string
  shop: string
  buyer: string
  no: string
  store: string
  state: number
  orders_date: number
  data: string
}
const COLUMNS = 'company, id, shop, buyer, no, store, state, orders_date, data'

const record = (row: Row): ShopOrders => ({
  ...JSON.parse(row.data),
  _id: row.id,
  orders_no: row.no,
  orders_date: row.orders_date,
  shop_id: row.shop,
  store_id: row.store,
  state: row.state,
  settle_state: 0,
  settle_money: 0,
  settle_discount_money: 0,
})

/** Whose number is among the customers is the trader's own business: buyers could type any. */
const forBuyer = (row: Row): ShopOrders => ({ ...record(row), store_id: '' })

/** Who was only sent the card of an order learns what was ordered, not where somebody lives. */
function withoutPerson({ store, telephone, create_uname, ...orders }: ShopOrders): ShopOrders {
  const { name, gender, contact, telephone: number } = store
  return {
    ...orders,
    telephone: secrecyNumbers(telephone),
    // Who has no nickname goes by his number.
    create_uname: secrecyNumbers(create_uname),
    store: { name, gender, contact: secrecyNumbers(contact), telephone: secrecyNumbers(number) },
  }
}

export function readShopOrders(db: Database, account: string, id: string): ShopOrders {
  const row = db.one<Row>(`select ${COLUMNS} from shop_order where id = :id`, { id }) ?? refuse('该订单不存在')
  if (account && findMember(db, row.company, account)) return record(row)
  return account && row.buyer === account ? forBuyer(row) : withoutPerson(forBuyer(row))
}

const GROUPS: Record<string, string> = { history: 'state = 9', refund: 'state < 0' }
const offsetOf = ({ pageNo, pageSize }: { pageNo: number; pageSize: number }) => ({
  size: pageSize,
  offset: (pageNo - 1) * pageSize,
})

/** What a buyer has ordered, in whatever shop. */
export const boughtOrders = (
  db: Database,
  account: string,
  { state, ...paging }: { state: string; pageNo: number; pageSize: number },
): ShopOrders[] =>
  db
    .all<Row>(
      `select ${COLUMNS} from shop_order where buyer = :account and ${entryOf(GROUPS, state) ?? 'true'}
       order by create_time desc, id desc limit :size offset :offset`,
      { account, ...offsetOf(paging) },
    )
    .map(forBuyer)

export const receivedQuery = object({
  ...paging,
  ...period,
  state: states,
  settleState: states,
  bizId: id,
  storeId: id,
  memberId: id,
  warehouseId: id,
  keyword: text(64),
})

/** What buyers have ordered from a company. Nothing is settled yet, and neither warehouse nor salesman has to do with it. */
export function receivedOrders(db: Database, company: string, query: z.infer<typeof receivedQuery>): ShopOrders[] {
  const time = dates(query)
  // The page calls accepted orders 待处理 as well.
  const wanted = query.state.includes(0) ? [...query.state, 1] : query.state
  const isOther =
    !!query.memberId || !!query.warehouseId || (query.settleState.length > 0 && !query.settleState.includes(0))
  return db
    .all<Row & { customer: string | null }>(
      `select ${COLUMNS},
         (select name from store where company = :company and id = shop_order.store and id <> :walkIn) customer
       from shop_order
       where company = :company and not :isOther and ${time.condition}
         and (:any or state in (select value from json_each(:wanted)))
         and (:party = '' or store = :party) and (:keyword = '' or ${holds('find')})
       order by create_time desc, id desc limit :size offset :offset`,
      {
        company,
        walkIn: constant.WALK_IN_STORE_ID,
        isOther,
        ...time.parameters,
        any: !wanted.length,
        wanted: JSON.stringify(wanted),
        party: query.bizId || query.storeId,
        ...soughtFor(query.keyword),
        ...offsetOf(query),
      },
    )
    .map((row) => {
      const orders = record(row)
      // He knows his customers by the names that he has given them.
      return row.customer ? { ...orders, store: { ...orders.store, name: row.customer } } : orders
    })
}

export function acceptOrders(db: Database, company: string, id: string): void {
  const accepted = db.run('update shop_order set state = 1 where company = :company and id = :id and state = 0', {
    company,
    id,
  })
  if (!accepted) refuse('该订单已受理或不存在，请刷新列表')
}
