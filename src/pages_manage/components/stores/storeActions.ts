/*
 * Builds the action sheet of one customer, leaving out what the user may not do or what the
 * customer has no data for. Most entries open another page with the customer's id in its address.
 * Pinning and deleting send their request here and then call back to the page, while editing is
 * left to the page altogether. Nothing runs before an entry is chosen, as each holds its work in
 * run.
 */
import { deleteStore, setStoreTop } from '@/api/storev2'
import { common } from '@/common/common'
import { confirm } from '@/common/confirm'
import { $hasPermission } from '@/app/authorize'
import { mayDeleteStore, mayEditStore } from '@/app/storeRights'
import { routes } from '@/common/routes'
import { device, pages, place, type Failure } from '@/host'
import type { ActionSheetItem } from '@/components/kit/au-action-sheet/au-action-sheet.vue'
import type { Store } from '@/records/store'

/** What the page does after a customer was changed here. */
interface Answers {
  refresh(): unknown
  removed(store: Store): void
  edit(store: Store): unknown
}

/**
 * Does nothing for a customer without a location. A failure without a message is shown as JSON
 * rather than as an empty alert.
 */
const showOnMap = ({ location }: Store) =>
  location && place.show(location).catch((failure: Failure) => common.alert(failure.message || JSON.stringify(failure)))

async function pin({ _id, is_top }: Store, refresh: Answers['refresh']) {
  // Sends the opposite of the state the customer had when the sheet was built: a pinned one is
  // released, any other is pinned.
  await setStoreTop(_id, !is_top)
  // The list is loaded again before success is told, so the message appears over the new order.
  await refresh()
  common.msg('操作成功')
}

const danger = { confirmColour: 'var(--ui-alarm)' }
async function remove(store: Store, removed: Answers['removed']) {
  if (!(await confirm({ ...danger, title: '危险操作', content: '删除后不可恢复，确认删除该客户？' }))) return
  await deleteStore(store._id)
  // Comes after the request, so a rejected deletion neither takes the customer off the page nor
  // reports success.
  removed(store)
  common.msg('操作成功')
}

/** Everything that can be begun with a customer from the list. */
export function storeActions(store: Store, { refresh, removed, edit }: Answers): ActionSheetItem[] {
  const { _id, telephone, location, is_top } = store
  // Returns a function, so that the page is pushed when the entry is tapped and not while the
  // sheet is being built.
  const open = (address: string) => () => pages.push(address)
  // Encoded because the braces and quotes of JSON would not survive as they are in a query string.
  const filters = encodeURIComponent(JSON.stringify({ storeId: _id, viewMode: 'settle' }))
  const actions: (ActionSheetItem | false)[] = [
    $hasPermission('sales-orders-create') && {
      text: '销售开单',
      icon: 'sales-order',
      run: open(`${routes.sales.ordersCreate}?storeId=${_id}`),
    },
    $hasPermission('sales-orders-query') && {
      text: '销售记录',
      icon: 'sales-order-list',
      run: open(`${routes.sales.ordersList}?filters=${filters}`),
    },
    $hasPermission('receipt-orders-create') && {
      text: '收 款',
      icon: 'receipt',
      run: open(`${routes.finance.receiptCreate}?bizType=1&bizId=${_id}&settleType=30`),
    },
    { text: '拍照打卡', icon: 'visit-checkin', isNew: true, run: open(`${routes.store.visit}?storeId=${_id}`) },
    !!telephone && { text: '拨打电话', icon: 'phone', run: () => device.call(telephone) },
    !!location && { text: '打开地图', icon: 'customer-map', run: () => showOnMap(store) },
    $hasPermission('store-bill') && {
      text: '对账单',
      icon: 'statement',
      run: open(`${routes.store.bill}?storeId=${_id}`),
    },
    $hasPermission('store-edit') && {
      text: is_top ? '取消置顶' : '置 顶',
      icon: is_top ? 'pin' : 'top',
      run: () => pin(store, refresh),
    },
    mayEditStore(store) && { text: '编 辑', icon: 'edit', run: () => edit(store) },
    mayDeleteStore(store) && {
      text: '删 除',
      icon: 'delete',
      color: 'var(--ui-alarm)',
      run: () => remove(store, removed),
    },
  ]
  // Conditions that failed left false in the list; the sheet gets real entries only.
  return actions.filter((action) => !!action)
}
