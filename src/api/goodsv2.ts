import { get, post, type ApiReply } from '@/common/http'
import type {
  CategoryPrices,
  Goods,
  GoodsBrand,
  GoodsCategory,
  GoodsData,
  GoodsProp,
  GoodsQuery,
  MeasureUnit,
} from '@/records/goods'

type PagedGoods = { data: Goods[]; total: number }

/** Made for `pageRequest`, which adds the fields of paging. */
export const listGoods = (query: GoodsQuery, options?: { hideLoading?: boolean }): Promise<ApiReply<PagedGoods>> =>
  get<PagedGoods>('goodsv2/index/listGoods', query, options)
/** With a customer also his prices, with a warehouse its stock. */
export const getGoods = (goodsId: string, of: { storeId?: string; warehouseId?: string } = {}) =>
  get<Goods>('goodsv2/index/getGoods', { goodsId, ...of })
/** Finds a goods by its own code or that of a price row; `spec` and `unit` are then those of the row. */
export const getGoodsByCode = (code: string, of: { storeId?: string; warehouseId?: string } = {}) =>
  get<Goods>('goodsv2/index/getGoodsByCode', { code, ...of })
/** Answers the id of a new goods; "" as id makes one. */
export const saveGoods = (data: GoodsData, goodsId: string, answers: GoodsAnswers = {}) =>
  post<string>('goodsv2/index/saveGoods', { goodsId, data, ...answers }, { saves: goodsId || 'new' })
/** What only whoever changes a goods can tell. */
export interface GoodsAnswers {
  /** The new base unit is no other name of the old one. */
  isOtherMeasure?: boolean
  /** Which values of the added specs all that is there has. */
  belongs?: string[]
  /** Another goods may keep a code that this one gets, too. */
  sharesCodes?: boolean
}
/** `isSure`: also while documents wait for it. */
export const deleteGoods = (goodsId: string, isSure = false) =>
  get('goodsv2/index/deleteGoods', { goodsId, ...(isSure && { isSure }) }, { writes: true })
export const starGoods = (goodsId: string, isStar: boolean) => post('goodsv2/index/starGoods', { goodsId, isStar })
export const topGoods = (goodsId: string, isTop: boolean) => post('goodsv2/index/topGoods', { goodsId, isTop })
export const batchUpdateGoodsPrices = (data: CategoryPrices) =>
  post('goodsv2/batch/batchUpdateGoodsPrices', { type: 'category', data })

export const listCategory = (query: { parentId?: string; all?: boolean; tree?: boolean; keyword?: string }) =>
  get<GoodsCategory[]>('goodsv2/category/listCategory', query)
export const saveCategory = (data: { name: string; pid: string }, id: string) =>
  post('goodsv2/category/saveCategory', { data, id })
export const deleteCategory = (id: string) => post('goodsv2/category/deleteCategory', { id })
export const sortCategory = (sortIds: string[]) => post('goodsv2/category/sortCategory', { sortIds })

export const listBrand = (query?: { keyword?: string }) => get<GoodsBrand[]>('goodsv2/brand/listBrand', query)
export const saveBrand = (data: { name: string }, id: string) => post('goodsv2/brand/saveBrand', { data, id })
export const deleteBrand = (id: string) => post('goodsv2/brand/deleteBrand', { id })
export const sortBrand = (sortIds: string[]) => post('goodsv2/brand/sortBrand', { sortIds })

export const listUnit = (query?: { keyword?: string }) => get<MeasureUnit[]>('goodsv2/units/listUnit', query)
export const saveUnit = (data: { name: string }, id: string) => post('goodsv2/units/saveUnit', { data, id })
export const deleteUnit = (id: string) => post('goodsv2/units/deleteUnit', { id })
export const sortUnit = (sortIds: string[]) => post('goodsv2/units/sortUnit', { sortIds })

export const listProps = () => get<GoodsProp[]>('goodsv2/props/listProps')
export const saveProps = (data: { pid: string; code?: string; name: string; values: string[] }, id: string) =>
  post('goodsv2/props/saveProps', { data, id })
export const deleteProps = (id: string) => post('goodsv2/props/deleteProps', { id })
