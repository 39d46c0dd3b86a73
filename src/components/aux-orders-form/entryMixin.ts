import { onBeforeUnmount, ref, type Ref } from 'vue'
import { common } from '@/common/common'
import { $hasPermission } from '@/common/plugin/authorize'
import { messages, onHide, onUnload } from '@/host'
import type { OrdersData, TradeKind } from '@/records/orders'
import { dropDraft, findDraft, keepDraft } from './drafts'
import type { OrdersFormTable } from './form'

interface Warehouses {
  initLoad(id?: string): Promise<unknown>
}
interface HeldOrders {
  open(kind: TradeKind, onPick: (held: { ordersId: string; data: OrdersData }) => unknown): unknown
  save(ordersId: string, kind: TradeKind, data: OrdersData, remark: string, onSaved: (id: string) => unknown): unknown
  delete(ordersId: string): unknown
}

/** What the page of a document does itself. */
interface Page {
  ordersId: Ref<string>
  getOrdersData(): OrdersData
  initOrdersData(data: OrdersData): void
  initFormData(): OrdersData
  warehouses(): Warehouses | null
  held(): HeldOrders | null
}

/** How long typing must have paused before the draft is written: the whole document goes to the storage. */
const QUIET = 400

/** What all document forms do beside their lines: holding, keeping a draft, and moving the goods at once. */
export function entryMixin({ kind, stock, askAfter }: OrdersFormTable, page: Page) {
  const stockChecked = ref(false)
  const targetWarehouseId = ref('')
  const targetWarehouseName = ref('')

  function changeStockChecked(on: boolean): void {
    stockChecked.value = on
    if (on) return void page.warehouses()?.initLoad(targetWarehouseId.value)
    targetWarehouseId.value = ''
    targetWarehouseName.value = ''
  }
  function warehouseSelecterSubmit({ name, value }: { name: string; value: string }): void {
    targetWarehouseId.value = value
    targetWarehouseName.value = name
  }
  /** A loaded document names the warehouse of its goods; whoever may not move them has no use for it. */
  function setTargetWarehouse(id = ''): void {
    if (!$hasPermission(stock.right)) return
    targetWarehouseId.value = id
    if (id) changeStockChecked(true)
  }

  /** The held document that this form was taken from, or was last held as. */
  const pendingOrdersId = ref('')

  function openPending(): void {
    common.vibrateShort()
    page.held()?.open(kind, ({ ordersId, data }) => {
      pendingOrdersId.value = ordersId
      // A change that was held goes on as that change; as a new document it would sell the goods twice.
      page.ordersId.value = data._id ?? ''
      page.initOrdersData(data)
    })
  }

  function initCreateOrders(): void {
    page.ordersId.value = ''
    pendingOrdersId.value = ''
    page.initOrdersData(page.initFormData())
  }

  async function askForNew(): Promise<void> {
    const question = { title: '提示', content: '是否要创建新订单', confirmText: '立即创建' }
    if ((await messages.ask(question)).confirmed) initCreateOrders()
    if (askAfter <= 1000) common.msg('长按按钮查看挂单记录', 3000)
  }
  let asking: ReturnType<typeof setTimeout> | undefined
  function savePending(): void {
    const data = { ...page.getOrdersData(), _id: page.ordersId.value }
    const party = data.store ?? data.supplier
    page.held()?.save(pendingOrdersId.value, kind, data, party?.name ?? '', (id) => {
      pendingOrdersId.value = id
      asking = setTimeout(askForNew, askAfter)
    })
  }
  const clearPendingOrders = (): void => {
    if (pendingOrdersId.value) void page.held()?.delete(pendingOrdersId.value)
  }

  let writing: ReturnType<typeof setTimeout> | undefined
  /** Nothing is written over a draft before its owner has said whether he wants it back. */
  let isAsked = true
  /** After a save there is nothing left to keep. */
  let isDone = false
  function writeNow(): void {
    if (writing === undefined) return
    clearTimeout(writing)
    writing = undefined
    if (isAsked && !isDone) keepDraft(kind, page.ordersId.value, page.getOrdersData())
  }
  function saveDataToLocal(): void {
    clearTimeout(writing)
    writing = setTimeout(writeNow, QUIET)
  }
  onHide(writeNow)
  onUnload(writeNow)
  addEventListener('pagehide', writeNow)
  onBeforeUnmount(() => {
    clearTimeout(asking)
    clearTimeout(writing)
    removeEventListener('pagehide', writeNow)
  })

  /** Offers what was entered last time. A draft of a document that has changed since is out of date. */
  async function loadDataFromLocal(version?: number): Promise<void> {
    const ordersId = page.ordersId.value
    const draft = findDraft(kind, ordersId)
    if (!draft) return
    if (ordersId && draft.update_time !== version) return dropDraft(kind, ordersId)
    isAsked = false
    const { confirmed } = await messages.ask({ title: '发现未完成订单', content: '是否加载该订单数据？' })
    isAsked = true
    if (confirmed) page.initOrdersData(draft)
    else if (ordersId) dropDraft(kind, ordersId)
  }
  function clearLocalData(): void {
    isDone = true
    dropDraft(kind, page.ordersId.value)
  }

  return {
    stockChecked,
    targetWarehouseId,
    targetWarehouseName,
    changeStockChecked,
    warehouseSelecterSubmit,
    setTargetWarehouse,
    openPending,
    savePending,
    clearPendingOrders,
    saveDataToLocal,
    loadDataFromLocal,
    clearLocalData,
  }
}
