import { onBeforeUnmount, onMounted, ref, type Ref } from 'vue'
import { savePending as hold } from '@/api/salesv2'
import { common } from '@/common/common'
import type { Draft } from '@/common/drafts'
import { log } from '@/common/log'
import { draftMixin } from '@/app/draftMixin'
import { $hasPermission } from '@/app/authorize'
import { messages } from '@/host'
import type { OrdersData, TradeKind } from '@/records/orders'
import type { OrdersFormTable } from './form'

/** A held document, and which version of it was taken up. */
interface Held {
  ordersId: string
  heldAt?: number
}
interface Warehouses {
  initLoad(id?: string): Promise<unknown>
}
interface HeldOrders {
  open(kind: TradeKind, onPick: (held: Held & { data: OrdersData }) => unknown): unknown
  save(held: Held, kind: TradeKind, data: OrdersData, remark: string, onSaved: (id: string) => unknown): unknown
  delete(held: Held): unknown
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

const HINT = 1500
const partyOf = ({ store, supplier }: OrdersData) => store ?? supplier

/** What the lines of a document say, whatever else has been worked out for them. */
const linesOf = ({ orders_goods = [] }: OrdersData): string =>
  JSON.stringify(
    orders_goods.map((line) => [
      ...[line.goods_id, line.goods_name, line.goods_spec, line.goods_unit, line.remark].map((text) => text || ''),
      ...[line.goods_cnt, line.goods_price, line.total_money].map((figure) => Number(figure) || 0),
    ]),
  )

/** What all document forms do beside their lines: holding, keeping a draft, and moving the goods at once. */
export function entryMixin({ kind, party: words, stock }: OrdersFormTable, page: Page) {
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
  let pending: Held = { ordersId: '' }
  const origin = () => page.ordersId.value || page.startedFrom.value
  const draft = draftMixin<OrdersData>({
    kind,
    origin,
    read: () => ({
      ordersId: page.ordersId.value,
      held: pending.ordersId,
      heldAt: pending.heldAt,
      data: page.getOrdersData(),
    }),
  })
  /** The lines of the held document that was taken up: as long as they stand like that, nothing is lost. */
  let heldLines = ''

  function openPending(): void {
    common.vibrateShort()
    held?.open(kind, async ({ ordersId, heldAt, data }) => {
      const question = { title: '提示', content: '当前商品清单将被该挂单替换，是否继续？', confirmText: '继续' }
      const present = page.getOrdersData()
      const isNew = !!present.orders_goods?.length && linesOf(present) !== heldLines
      if (isNew && !(await messages.ask(question)).confirmed) return
      heldLines = linesOf(data)
      pending = { ordersId, heldAt }
      // A change that was held goes on as that change; as a new document it would sell the goods twice.
      page.ordersId.value = data._id ?? ''
      page.startedFrom.value = ''
      // Another phone may have taken it up, too.
      page.initOrdersData({ ...data, entry_id: '' })
    })
  }

  function initCreateOrders(): void {
    page.ordersId.value = ''
    page.startedFrom.value = ''
    pending = { ordersId: '' }
    page.initOrdersData(page.initFormData())
    // The goods of the next one go the same way, from the warehouse that the form starts with.
    changeStockChecked(stockChecked.value)
  }

  let hinting: ReturnType<typeof setTimeout> | undefined
  let isGone = false
  // The list of held documents has no other name for them: without a party it is the card's own text.
  const nameOf = (data: OrdersData): string => partyOf(data)?.name || (words.badge ? words.choose : '')
  function savePending(): void {
    const data = { ...page.getOrdersData(), _id: page.ordersId.value }
    // Known before the answer, which may be lost: held again it is the same one, and it goes when the document is saved.
    pending.ordersId ||= data.new_id!
    saveDataToLocal()
    held?.save(pending, kind, data, nameOf(data), () => {
      // What is held is not unfinished as well: it would be sold twice.
      draft.drop()
      if (isGone) return
      initCreateOrders()
      hinting = setTimeout(() => common.msg('长按按钮查看挂单记录', 3000), HINT)
    })
  }
  const clearPendingOrders = (): void => {
    if (pending.ordersId) void held?.delete(pending)
  }

  const saveDataToLocal = draft.saveSoon
  onBeforeUnmount(() => {
    isGone = true
    clearTimeout(hinting)
  })

  function takeUp(found: Draft<OrdersData>, version?: number): void {
    pending = { ordersId: found.held ?? '', heldAt: found.heldAt }
    page.initOrdersData({ ...found.data, update_time: version })
  }

  /** A colleague has gone on with the document: says so, and that nothing is left of what was changed here. */
  async function refuseChange(reason: string): Promise<void> {
    const found = await draft.find()
    const content = found ? `${reason}刚才未保存的修改已放弃。` : reason
    await draft.ask({ title: '订单已不能修改', content })
    if (found) draft.drop()
  }

  /** Offers what was entered last time, also over a document that has been changed since: its owner decides. */
  async function loadDataFromLocal(version?: number): Promise<void> {
    const found = await draft.find()
    if (!found) return
    const isOverdue = page.ordersId.value && found.data.update_time !== version
    const content = isOverdue
      ? '该订单之后已有修改，加载后保存将以您未完成的内容为准。是否加载？'
      : '是否加载该订单数据？'
    const { confirmed } = await draft.ask({ title: '发现未完成订单', content })
    if (confirmed) takeUp(found, version)
    else draft.drop()
  }

  /**
   * What is unfinished of a new document, asked about before anything else is opened: the goods of one customer must not
   * come over those of another. Who goes on with something else finds it among the held ones.
   */
  async function findUnfinished(): Promise<Draft<OrdersData> | undefined> {
    const found = await draft.find()
    if (!found) return undefined
    const name = partyOf(found.data)?.name
    const count = found.data.orders_goods?.length ?? 0
    const content = `${name ? `“${name}”的` : ''}订单还未提交（${count}种商品），是否继续？\n取消后转入挂单记录。`
    const { confirmed, isGone } = await draft.ask({ title: '发现未完成订单', content })
    if (confirmed) return found
    if (isGone) draft.giveBack()
    else await putAside(found)
    return undefined
  }
  async function putAside({ held: known = '', heldAt, data }: Draft<OrdersData>): Promise<void> {
    try {
      await hold({ ordersType: kind, data, remark: nameOf(data) }, known || data.new_id!, heldAt)
      draft.drop()
    } catch (error) {
      log('info', 'held order', error) // told by the request layer
      draft.giveBack()
    }
  }
  const clearLocalData = draft.finish
  /**
   * What was taken up has been sold by somebody else: what stands here is a document of its own. The held one goes with
   * it, but only as it was taken up.
   */
  function letGoOfHeld(): void {
    if (!pending.heldAt) pending = { ordersId: '' }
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
    findUnfinished,
    takeUp,
    loadDataFromLocal,
    refuseChange,
    clearLocalData,
    letGoOfHeld,
  }
}
