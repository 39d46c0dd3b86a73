/*
 * Builds the brand actions from the generic name list, with separate rights for editing and
 * removing.
 */
import { nameActions } from '../../catalogue/actions.ts'

export const {
  list: listBrand,
  save: saveBrand,
  delete: deleteBrand,
  sort: sortBrand,
} = nameActions({ table: 'brand', what: '品牌' }, { edit: 'goods-brand-edit', remove: 'goods-brand-delete' })
