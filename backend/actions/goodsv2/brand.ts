import { dictionary } from '../../dictionaries.ts'

export const {
  list: listBrand,
  save: saveBrand,
  delete: deleteBrand,
  sort: sortBrand,
} = dictionary({ table: 'brand', what: '品牌', edit: 'goods-brand-edit', remove: 'goods-brand-delete' })
