/*
 * Binds the shared name actions to the unit table, with separate rights for editing and removing.
 */
import { nameActions } from '../../catalogue/actions.ts'

export const {
  list: listUnit,
  save: saveUnit,
  delete: deleteUnit,
  sort: sortUnit,
} = nameActions({ table: 'unit', what: '单位' }, { edit: 'goods-units-edit', remove: 'goods-units-delete' })
