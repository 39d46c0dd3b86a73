import { ref } from 'vue'
import { common } from '@/common/common'
import { confirm } from '@/common/confirm'
import { toldByRequestLayer, type ApiReply } from '@/common/http'
import { pageMixin } from '@/app/pageMixin'
import { pagePermissionMixin } from '@/app/pagePermissionMixin'
import type { PermissionCode } from '@/common/permissions'
import { onLoad, onPullDown, onReachBottom, pages, usePage } from '@/host'
import { appStore } from '@/store'

interface WarehouseList {
  /** "stock-transfer" or "stock-invetak" */
  right: 'stock-transfer' | 'stock-invetak'
  tabs: readonly { name: string; states: readonly number[] }[]
  list(query: { states: readonly number[] }, options?: { hideLoading?: boolean }): Promise<ApiReply>
  remove(ordersId: string, state?: number): Promise<unknown>
}

/** What the lists of transfers and stock-takings do alike. */
export function warehouseListMixin<Order extends { _id: string; state?: number }>({
  right,
  tabs,
  list,
  remove,
}: WarehouseList) {
  const page = usePage()
  pagePermissionMixin([`${right}-query` as PermissionCode, right])
  const paged = pageMixin<Order>()
  const tab = ref(0)

  function load(mode: 'refresh' | 'append' = 'refresh') {
    if (!appStore.hasLogin) return page.endPullDown()
    if (mode === 'refresh') page.scrollTo(0)
    return paged.pageRequest(list, { states: tabs[tab.value]!.states }, mode)
  }
  onLoad(() => void load())
  onPullDown(() => void load())
  onReachBottom(() => void load('append'))

  /** The order that is being changed. A second tap, also a slow one, must not take it the next step that stands there then. */
  const busy = ref('')
  async function run(order: Order, action: (ordersId: string) => Promise<unknown>, done = '操作成功'): Promise<void> {
    if (busy.value) return
    busy.value = order._id
    const isDone = await toldByRequestLayer(action(order._id).then(() => true))
    if (isDone) {
      common.msg(done, 1500, false, 'success')
      await common.promiseDelay(500)
    }
    // A colleague may have taken a step that is refused.
    if (page.isOpen()) await load()
    if (isDone) await common.promiseDelay(1000)
    busy.value = ''
  }

  async function voidOrder(order: Order): Promise<void> {
    if (await confirm('确定要删除该订单？')) await run(order, (id) => remove(id, order.state))
  }
  const create = () => pages.push('./orders-create', { refreshData: () => load() })

  return { ...paged, tab, load, busy, run, voidOrder, create }
}
