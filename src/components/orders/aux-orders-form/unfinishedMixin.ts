import { onBeforeUnmount, onMounted } from 'vue'
import { savePending as hold } from '@/api/salesv2'
import { common } from '@/common/common'
import type { Draft } from '@/common/drafts'
import { toldByRequestLayer } from '@/common/http'
import { draftMixin } from '@/app/draftMixin'
import { messages } from '@/host'
import type { OrdersData, TradeKind } from '@/records/orders'
import { walkIn } from './record'
import type { Sheet } from './sheet'

/** A held document, and which version of it was taken up. */
interface Held {
  ordersId: string
  heldAt?: number
}
interface HeldOrders {
  open(kind: TradeKind, onPick: (held: Held & { data: OrdersData }) => unknown): unknown
  save(held: Held, kind: TradeKind, data: OrdersData, remark: string, onSaved: (id: string) => unknown): unknown
  delete(held: Held): unknown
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

/** A document that is not saved yet: held for later, or kept as a draft until its form is opened again. */
export function unfinishedMixin(sheet: Sheet, heldOrders: () => HeldOrders | null) {
  const { form, ordersId, startedFrom } = sheet
  const { kind, party: words } = form

  /** Kept here, since a slow save may end when the page has gone. */
  let held: HeldOrders | null = null
  onMounted(() => void (held = heldOrders()))
  /** The held document that this form was taken from, or was last held as. */
  let pending: Held = { ordersId: '' }
  const origin = () => ordersId.value || startedFrom.value
  const draft = draftMixin<OrdersData>({
    kind,
    origin,
    read: () => ({
      ordersId: ordersId.value,
      held: pending.ordersId,
      heldAt: pending.heldAt,
      data: sheet.read(),
    }),
  })
  /** The lines of the held document that was taken up: as long as they stand like that, nothing is lost. */
  let heldLines = ''

  function openPending(): void {
    common.vibrateShort()
    held?.open(kind, async ({ ordersId: heldId, heldAt, data }) => {
      const question = { title: '提示', content: '当前商品清单将被该挂单替换，是否继续？', confirmText: '继续' }
      const present = sheet.read()
      const isNew = !!present.orders_goods?.length && linesOf(present) !== heldLines
      if (isNew && !(await messages.ask(question)).confirmed) return
      heldLines = linesOf(data)
      pending = { ordersId: heldId, heldAt }
      // A change that was held goes on as that change; as a new document it would sell the goods twice.
      ordersId.value = data._id ?? ''
      startedFrom.value = ''
      // Another phone may have taken it up, too.
      sheet.put({ ...data, entry_id: '' })
    })
  }

  function initCreateOrders(): void {
    ordersId.value = ''
    startedFrom.value = ''
    pending = { ordersId: '' }
    sheet.startNext()
  }

  let hinting: ReturnType<typeof setTimeout> | undefined
  let isGone = false
  // The list of held documents has no other name for them: without a party it is the card's own text.
  const nameOf = (data: OrdersData): string =>
    partyOf(data)?.name || (words.walkIn ? walkIn.store.name : words.badge ? words.choose : '')
  function savePending(): void {
    const data = { ...sheet.read(), _id: ordersId.value }
    // Known before the answer, which may be lost: held again it is the same one, and it goes when the document is saved.
    pending.ordersId ||= data.new_id!
    keep()
    held?.save(pending, kind, data, nameOf(data), () => {
      // What is held is not unfinished as well: it would be sold twice.
      draft.drop()
      if (isGone) return
      initCreateOrders()
      hinting = setTimeout(() => common.msg('长按按钮查看挂单记录', 3000), HINT)
    })
  }

  const keep = draft.saveSoon
  onBeforeUnmount(() => {
    isGone = true
    clearTimeout(hinting)
  })

  function takeUp(found: Draft<OrdersData>, version?: number): void {
    pending = { ordersId: found.held ?? '', heldAt: found.heldAt }
    sheet.put({ ...found.data, update_time: version })
  }

  /** A colleague has gone on with the document: says so, and that nothing is left of what was changed here. */
  async function refuseChange(reason: string): Promise<void> {
    const found = await draft.find()
    const content = found ? `${reason}刚才未保存的修改已放弃。` : reason
    await draft.ask({ title: '订单已不能修改', content })
    if (found) draft.drop()
  }

  /** Offers what was entered last time, also over a document that has been changed since: its owner decides. */
  async function offer(version?: number): Promise<void> {
    const found = await draft.find()
    if (!found) return
    const isOverdue = ordersId.value && found.data.update_time !== version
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
  async function find(): Promise<Draft<OrdersData> | undefined> {
    const found = await draft.find()
    if (!found) return undefined
    const name = partyOf(found.data)?.name
    const count = found.data.orders_goods?.length ?? 0
    const content = `${name ? `“${name}”的` : ''}订单还未提交（${count}种商品），是否继续？\n取消后转入挂单记录。`
    const { confirmed, isGone } = await draft.ask({ title: '发现未完成订单', content })
    if (confirmed) return found
    if (isGone) draft.setAside(found).giveBack()
    else void putAside(found)
    return undefined
  }
  /** The next document is entered meanwhile, and has a draft of its own. */
  async function putAside(found: Draft<OrdersData>): Promise<void> {
    const { data, heldAt } = found
    // Its answer may be lost: what is taken up again then is this held one.
    const id = found.held || data.new_id!
    const aside = draft.setAside({ ...found, held: id })
    const reply = await toldByRequestLayer(hold({ ordersType: kind, data, remark: nameOf(data) }, id, heldAt))
    if (reply) aside.drop()
    else aside.giveBack()
  }
  /** The document has been saved. */
  function finish(): void {
    draft.finish()
    if (pending.ordersId) void held?.delete(pending)
  }
  /**
   * What was taken up has been sold by somebody else: what stands here is a document of its own. The held one goes with
   * it, but only as it was taken up.
   */
  function letGoOfHeld(): void {
    if (!pending.heldAt) pending = { ordersId: '' }
  }

  return {
    openPending,
    savePending,
    keep,
    find,
    takeUp,
    offer,
    refuseChange,
    finish,
    letGoOfHeld,
  }
}
