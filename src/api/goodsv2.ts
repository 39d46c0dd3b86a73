import { get, post } from '@/common/http'
import type { GoodsBrand, GoodsCategory, GoodsProp, MeasureUnit } from '@/records/goods'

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
