import { get, post } from '@/common/http'
import type { Shop, ShopCategory, ShopForm, ShopGoods, ShopOrders, ShopOrdersForm, ShopRow } from '@/records/shop'

/** The ordering shops have a cloud function of their own. */
const shops = { target: 'ziruzu' }
const inShop = (shop: string) => ({ ...shops, shop })

export interface ShopsQuery {
  keyword?: string
  tag?: string
  location?: string
  pageNo?: number
  pageSize?: number
  fav?: boolean
  /** "manage": the company's own shops, for its administrators. */
  scope?: 'manage'
}

export interface ShopGoodsQuery {
  cid?: string
  keyword?: string
  pageNo?: number
  pageSize?: number
  sidx?: string
  sord?: string
  showStock?: boolean
  /** The best-selling goods, alone. */
  hot?: true
  /** These goods, with all their prices. */
  ids?: string[]
}

export const listShop = (query: ShopsQuery) => get<ShopRow[]>('shop/listShop', query, shops)
/** The shops of the trader in whose shop the buyer stands; without one all that are open. */
export const listShopsAround = (shop: string, query: ShopsQuery) => get<ShopRow[]>('shop/listShop', query, inShop(shop))
export const getShop = (shopId: string) => get<Shop>('shop/getShop', { shopId }, shops)
export const saveShop = (shop: ShopForm) => post('shop/saveShop', shop, { ...shops, saves: shop._id || 'new' })
export const deleteShop = (shopId: string) => post('shop/deleteShop', shopId, shops)

export const listShopGoods = (shop: string, query: ShopGoodsQuery) =>
  get<ShopGoods[]>('goods/listGoods', query, inShop(shop))
export const getShopGoods = (shop: string, goodsId: string) =>
  get<ShopGoods>('goods/getGoods', { goodsId }, inShop(shop))
export const listShopCategorys = (shop: string) => get<ShopCategory[]>('goods/listCategorys', {}, inShop(shop))

/** Answers the id of the order; when an earlier try with its number had arrived, that one's, and a message. */
export const createShopOrders = (shop: string, orders: ShopOrdersForm) =>
  get<string>('orders/createOrders', orders, { ...inShop(shop), writes: true })
export const listShopOrders = (query: { state: string | [] }) => get<ShopOrders[]>('orders/listOrders', query, shops)
export const getShopOrders = (ordersId: string) => get<ShopOrders>('orders/getOrders', ordersId, shops)
export const listCoupon = (query: { state: number | [] }) => get<never[]>('mine/listCoupon', query, shops)
