/*
 * Builds the action sheet for one group of customers from what its kind allows. Each action either
 * sends its request here, after a question where customers or the group would be lost, or hands
 * over to the page through the answers. The page then reloads or drops the group.
 */
import { common } from '@/common/common'
import { confirm } from '@/common/confirm'
import { $hasAdmin, $hasPermission } from '@/app/authorize'
import { routes } from '@/common/routes'
import { pages } from '@/host'
import type { ActionSheetItem } from '@/components/kit/au-action-sheet/au-action-sheet.vue'
import type { StoreGroup } from '@/records/store'
import type { GroupKind } from './groups'

interface Answers {
  refresh(): unknown
  removed(group: StoreGroup): void
  rename(group: StoreGroup): unknown
  transfer(group: StoreGroup): unknown
  openMap(group: StoreGroup): unknown
}

const danger = { confirmColour: 'var(--ui-alarm)' }

/**
 * Shared by adding and clearing, which leave the group in place but change its customers.
 */
async function done(refresh: Answers['refresh']) {
  common.msg('操作成功')
  await refresh()
}

/** What can be done with a whole category, tag, route or member. */
export function groupActions(kind: GroupKind, group: StoreGroup, answers: Answers): ActionSheetItem[] {
  const { what, edit, onMap } = kind
  const { _id } = group

  // Opens the list of customers for multiple selection and waits for its selectOk. `edit!` holds
  // here and below because these actions are offered only for kinds that have edit.
  const addStores = () =>
    pages.push(`${routes.store.list}?select=multiple`, {
      async selectOk(stores: StoreGroup[]) {
        // An empty list would take everybody out of the group.
        if (!stores.length) return
        await edit!.fill(
          _id,
          stores.map((store) => store._id),
        )
        await done(answers.refresh)
      },
    })

  async function clear() {
    if (!(await confirm({ ...danger, title: '提示', content: `确认清除该${what}所有客户？` }))) return
    // Filling with an empty list is what empties the group, the very case that addStores keeps
    // out.
    await edit!.fill(_id, [])
    await done(answers.refresh)
  }

  async function remove() {
    if (!(await confirm({ ...danger, title: `删除${what}`, content: `删除后不可恢复，确认删除该${what}？` }))) return
    await edit!.remove(_id)
    // Reached only when the request went through; a rejected one leaves the group on the page.
    answers.removed(group)
    common.msg('操作成功')
  }

  // Members have no edit, so their sheet holds the map and, for administrators, the transfer.
  const actions: (ActionSheetItem | false | undefined)[] = [
    onMap && { text: '地图展示', icon: 'customer-map', run: () => answers.openMap(group) },
    edit && { text: '添加客户', icon: 'supplier-add', run: addStores },
    edit && { text: '清除客户', icon: 'reset', run: clear },
    edit && $hasPermission(edit.rename) && { text: '编 辑', icon: 'edit', run: () => answers.rename(group) },
    edit && $hasPermission(edit.delete) && { text: '删 除', icon: 'delete', color: 'var(--ui-alarm)', run: remove },
    !edit && $hasAdmin() && { text: '客户迁移', icon: 'switch', run: () => answers.transfer(group) },
  ]
  return actions.filter((action) => !!action)
}
