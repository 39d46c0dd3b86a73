/*
 * Saves the shops of a company and reads them back for visitors, buyers and administrators. A save
 * checks the form, then puts the name in its own column and the other fields as JSON in the data
 * column; the readers parse that JSON again through one helper. Whether a shop is open is not in
 * its row: it is worked out from the operator's settings at each read. The two lists share one
 * select and one row shape, and cut their page in memory after the query.
 */
import { z } from 'zod'
import { findMember } from '../accounts/members.ts'
import { findShop, isOpenShop, type Shop } from '../accounts/shops.ts'
import { point } from '../accounts/addresses.ts'
import type { Context } from '../action.ts'
import { newId, type Database } from '../database/index.ts'
import { id, list, object, picture, text } from '../input.ts'
import { refuse } from '../refuse.ts'
import { shopFault, type ShopConfig, type ShopStyles } from '../shared.ts'

/**
 * Two digits for the hour, 00:00 to 23:59: "09:30" passes, "9:30" and "24:00" do not.
 */
const hour = z.string().regex(/^([01]\d|2[0-3]):[0-5]\d$/, '营业时间有误')

/** What the trader says of his shop; all else about it is not his to send. */
export const shopFields = object({
  _id: id,
  name: text(100),
  contact: text(50),
  telephone: text(50),
  introduction: text(200),
  imgs: list(picture, 4).default([]),
  locaname: text(100),
  location: point,
  address: text(100),
  biz_times: list(object({ weeks: list(z.number().int().min(0).max(6), 7), times: z.tuple([hour, hour]) }), 7).default(
    [],
  ),
  biz_type: z.preprocess((value) => Number(value) || 0, z.number().int()),
  biz_imgs: list(picture, 4).default([]),
})
type ShopFields = z.infer<typeof shopFields>

/**
 * An empty _id makes a new shop; any other _id changes that shop within the caller's company.
 */
export function saveShop({ db, company, account, now }: Context, { _id, ...form }: ShopFields): void {
  const fault = shopFault(form)
  if (fault) refuse(fault)
  // The name is taken out of the JSON because readers use the column; a second copy in data could
  // drift from it.
  const { name, ...fields } = form
  const values = { company, name, data: JSON.stringify(fields), now }
  if (!_id) {
    db.run(
      `insert into shop (id, company, name, maker, create_time, update_time, data)
       values (:id, :company, :name, :account, :now, :now, :data)`,
      { ...values, id: newId(), account },
    )
    return
  }
  // json_patch merges: keys that the form does not carry, such as styles and config, stay as they
  // are, while lists such as imgs are replaced whole. Writing data = :data instead would wipe
  // those two keys at each save.
  const changed = db.run(
    `update shop set name = :name, update_time = :now, data = json_patch(data, :data)
     where company = :company and id = :_id and deleted = 0`,
    { ...values, _id },
  )
  // No row changed means deleted, unknown or of another company; the caller gets the same answer
  // for all three.
  if (!changed) refuse('该门店已删除')
}

/**
 * The form's fields without those that have columns, plus styles and config, which saveShop never
 * writes; hence both may be absent.
 */
type Stored = Omit<ShopFields, '_id' | 'name'> & { styles?: Partial<ShopStyles>; config?: Partial<ShopConfig> }
const stored = ({ data }: Shop): Stored => JSON.parse(data)

/** How a shop takes orders. No page sets it, so every shop works without. */
export const configOf = (shop: Shop): ShopConfig => ({
  enableOrder: true,
  enableStock: false,
  deliverTypes: ['takeself', 'takeout', 'delivery'],
  notices: [],
  ...stored(shop).config,
})

type Asking = Pick<Context, 'db' | 'account' | 'operator'>

/**
 * A number, as it goes out in replies; openShops and readShop also use it as a truth value.
 */
const stateOf = ({ operator }: Pick<Asking, 'operator'>, { id }: Pick<Shop, 'id'>): number =>
  isOpenShop(operator.openShops, id) ? 1 : 0

/** One shop with its look and its ways. Until it is open only those who work there may see it. */
export function readShop(context: Asking, shopId: string) {
  const shop = findShop(context.db, shopId)
  const state = stateOf(context, shop)
  if (!state && !findMember(context.db, shop.company, context.account)) refuse('该店铺暂未营业', 'shop-closed')
  const data = stored(shop)
  // Order matters: id, name and state come after the stored data and win over it. The shop's
  // pictures serve as bgImages only if there are some, and a bgImages in the stored styles
  // replaces them.
  return {
    ...data,
    _id: shop.id,
    name: shop.name,
    state,
    styles: { ...(data.imgs?.length && { bgImages: data.imgs }), ...data.styles },
    config: configOf(shop),
  }
}

/** What an order keeps of its shop. */
export function shopParty(shop: Shop) {
  // The defaults cover stored JSON that lacks these keys, so an order gets an empty address and
  // location, not undefined.
  const { address = '', location = [] } = stored(shop)
  return { _id: shop.id, name: shop.name, address, location }
}

const rowOf = (context: Pick<Asking, 'operator'>, shop: Shop) => ({
  ...shopParty(shop),
  telephone: stored(shop).telephone ?? '',
  state: stateOf(context, shop),
})

/**
 * Ends inside a where clause, so both lists can add their conditions with "and".
 */
const SHOPS = 'select id, company, name, maker, create_time, update_time, data from shop where deleted = 0'

interface Paging {
  pageNo: number
  pageSize: number
}
/**
 * Pages count from 1: page 2 of size 10 gives rows 10 to 19 of the list. A page past the end is
 * empty.
 */
const pageOf = <T>(rows: T[], { pageNo, pageSize }: Paging): T[] =>
  rows.slice((pageNo - 1) * pageSize, pageNo * pageSize)

/**
 * Empty for an unknown shop, which openShops then treats as no limit to one company.
 */
const companyOf = (db: Database, shop: string): string =>
  db.one<{ company: string }>('select company from shop where id = :shop', { shop })?.company ?? ''

/** For buyers: the open shops of the trader whose shop they stand in, or of all. Favourites are those ordered from. */
export function openShops(context: Asking, standsIn: string, fav: boolean, paging: Paging) {
  const { db, account } = context
  const company = standsIn && companyOf(db, standsIn)
  // An empty :company switches the company condition off, as a false :fav does for favourites. The
  // test buyer <> '' keeps a caller without an account from matching orders that name no buyer.
  // Sorting by id as well gives shops of the same create_time a fixed order, so pages do not
  // overlap.
  const rows = db.all<Shop>(
    `${SHOPS} and (:company = '' or company = :company)
     and (:fav = 0 or id in (select shop from shop_order where buyer = :account and buyer <> ''))
     order by create_time desc, id desc`,
    { company, fav, account },
  )
  // Filter before paging: SQL does not know which shops are open. Were the page cut first, 3
  // closed shops among the first 10 would leave a page of 7.
  const open = rows.filter((shop) => stateOf(context, shop))
  return pageOf(open, paging).map((shop) => rowOf(context, shop))
}

/** For administrators: all shops of their company, whatever their state. */
export function ownShops(context: Asking, company: string, paging: Paging) {
  // Someone who is no member at all is refused here too, since the lookup then yields no isAdmin.
  if (!findMember(context.db, company, context.account)?.isAdmin) refuse('无操作权限', 'no-permission')
  const rows = context.db.all<Shop>(`${SHOPS} and company = :company order by create_time desc, id desc`, { company })
  return pageOf(rows, paging).map((shop) => rowOf(context, shop))
}
