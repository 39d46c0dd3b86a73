import { dictionary } from '../../dictionaries.ts'

export const {
  list: listUnit,
  save: saveUnit,
  delete: deleteUnit,
  sort: sortUnit,
} = dictionary({ table: 'unit', what: '单位', edit: 'goods-units-edit', remove: 'goods-units-delete' })
