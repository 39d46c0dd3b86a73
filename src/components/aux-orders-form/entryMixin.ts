import { onBeforeUnmount, onMounted, ref, type Ref } from 'vue'
import { common } from '@/common/common'
import { $hasPermission } from '@/common/plugin/authorize'
import { messages, onHide, onUnload } from '@/host'
import type { OrdersData, TradeKind } from '@/records/orders'
import { appStore } from '@/store'
import { openDrafts } from './drafts'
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
  /** What a new document was started from, if not from nothing. */
  startedFrom: Ref<string>
  getOrdersData(): OrdersData
  initOrdersData(data: OrdersData): void
  initFormData(): OrdersData
  warehouses(): Warehouses | null
  held(): HeldOrders | null
}

/** How long typing must have paused before the draft is written: the whole document goes to the storage. */
const QUIET = 400

/** What all document forms do beside their lines: holding, keeping a draft, and moving the goods at once. */
export function entryMixin({ kind, party: words, stock, askAfter }: OrdersFormTable, page: Page) {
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
  /** A held document may name the warehouse of its goods; whoever may not move them has no use for it. */
  function setTargetWarehouse(id = ''): void {
    if (!$hasPermission(stock.right)) return
    targetWarehouseId.value = id
    if (id) changeStockChecked(true)
  }

  /** Kept here, since a slow save may end when the page has gone. */
  let held: HeldOrders | null = null
  onMounted(() => void (held = page.held()))
  /** The held document that this form was taken from, or was last held as. */
  const pendingOrdersId = ref('')
  const origin = () => page.ordersId.value || page.startedFrom.value
  const drafts = openDrafts(kind)

  function openPending(): void {
    common.vibrateShort()
    held?.open(kind, async ({ ordersId, data }) => {
      const question = { title: '提示', content: '当前商品清单将被该挂单替换，是否继续？', confirmText: '继续' }
      if (page.getOrdersData().orders_goods?.length && !(await messages.ask(question)).confirmed) return
      pendingOrdersId.value = ordersId
      // A change that was held goes on as that change; as a new document it would sell the goods twice.
      page.ordersId.value = data._id ?? ''
      page.startedFrom.value = ''
      page.initOrdersData(data)
    })
  }

  function initCreateOrders(): void {
    page.ordersId.value = ''
    page.startedFrom.value = ''
    pendingOrdersId.value = ''
    page.initOrdersData(page.initFormData())
  }

  async function askForNew(): Promise<void> {
    const question = { title: '提示', content: '是否要创建新订单', confirmText: '立即创建' }
    if ((await messages.ask(question)).confirmed) initCreateOrders()
    if (askAfter <= 1000) common.msg('长按按钮查看挂单记录', 3000)
  }
  let asking: ReturnType<typeof setTimeout> | undefined
  let isGone = false
  let writing: ReturnType<typeof setTimeout> | undefined
  function savePending(): void {
    const data = { ...page.getOrdersData(), _id: page.ordersId.value }
    const party = data.store ?? data.supplier
    // The list of held documents has no other name for them: without a party it is the card's own text.
    const remark = party?.name || (words.badge ? words.choose : '')
    // Known before the answer, which may be lost: held again it is the same one, and it goes when the document is saved.
    pendingOrdersId.value ||= data.new_id!
    saveDataToLocal()
    held?.save(pendingOrdersId.value, kind, data, remark, (id) => {
      pendingOrdersId.value = id
      // What is held is not unfinished as well: it would be sold twice.
      clearTimeout(writing)
      writing = undefined
      drafts.drop(origin())
      // On a slow line the answer comes when another page is open already, which must not be asked.
      if (!isGone) asking = setTimeout(askForNew, askAfter)
    })
  }
  const clearPendingOrders = (): void => {
    if (pendingOrdersId.value) void held?.delete(pendingOrdersId.value)
  }

  /** A form that was open when the company changed leaves nothing to the next one. */
  const company = appStore.companyId
  /** Nothing is written over a draft before its owner has said whether he wants it back. */
  let isAsked = true
  /** After a save there is nothing left to keep. */
  let isDone = false
  /** A document that was only looked at is not unfinished. */
  let isTouched = false
  const touch = () => void (isTouched = true)
  const touches = ['pointerdown', 'keydown', 'input']
  for (const event of touches) addEventListener(event, touch, { capture: true, passive: true })
  function writeNow(): void {
    if (writing === undefined) return
    clearTimeout(writing)
    writing = undefined
    if (!isAsked || isDone || appStore.companyId !== company) return
    drafts.keep(origin(), {
      ordersId: page.ordersId.value,
      held: pendingOrdersId.value,
      data: page.getOrdersData(),
    })
  }
  function saveDataToLocal(): void {
    if (!isTouched) return
    clearTimeout(writing)
    writing = setTimeout(writeNow, QUIET)
  }
  onHide(writeNow)
  onUnload(writeNow)
  addEventListener('pagehide', writeNow)
  onBeforeUnmount(() => {
    isGone = true
    gone.abort()
    clearTimeout(asking)
    clearTimeout(writing)
    drafts.close()
    removeEventListener('pagehide', writeNow)
    for (const event of touches) removeEventListener(event, touch, { capture: true })
  })

  /** A question that waits behind another must not outlive the form. */
  const gone = new AbortController()

  /** Offers what was entered last time, also over a document that has been changed since: its owner decides. */
  async function loadDataFromLocal(version?: number): Promise<void> {
    const ordersId = page.ordersId.value
    const draft = await drafts.find(origin())
    if (!draft) return
    const isOverdue = ordersId && draft.data.update_time !== version
    const content = isOverdue
      ? '该订单之后已有修改，加载后保存将以您未完成的内容为准。是否加载？'
      : '是否加载该订单数据？'
    isAsked = false
    const { confirmed } = await messages.ask({ title: '发现未完成订单', content, signal: gone.signal })
    isAsked = true
    if (confirmed) {
      pendingOrdersId.value = draft.held ?? ''
      page.initOrdersData({ ...draft.data, update_time: version })
    } else if (origin()) drafts.drop(origin())
  }
  function clearLocalData(): void {
    isDone = true
    drafts.drop(origin())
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
