import { computed, ref } from 'vue'
import { ordersApi } from '@/api/orders'
import { common } from '@/common/common'
import { errorRegistry, type ApiReply } from '@/common/http'
import { saveOnce } from '@/common/once'
import { inTodaysBoxes } from '@/common/orders/lines'
import { guid } from '@/common/text'
import { messages, pages, usePage } from '@/host'
import type { OrdersData, OrdersLine } from '@/records/orders'
import type { GoodsRow } from '@/records/selected'
import type { Sheet } from './sheet'
import type { unfinishedMixin } from './unfinishedMixin'

// The form asks instead.
errorRegistry.register('saved-already', () => {})

type Resized = Pick<OrdersLine, 'goods_id' | 'goods_unit' | 'today_scale'>
type Refusal = ApiReply<{ id?: string; update_time?: number; units?: Resized[] }>

interface Page {
  unfinished: Pick<ReturnType<typeof unfinishedMixin>, 'letGoOfHeld' | 'finish'>
  /** Once its prices and its warehouse are known. */
  known(): Promise<unknown>
  /** What has to be mended first; "" when nothing has. */
  headFault(): string
  goodsFault(): string
  /** Whether it is known of all lines which goods they are, or that they are none. */
  settleNames(): Promise<boolean>
  /** The document as it is saved. */
  record(): OrdersData
}

/** Saves the document once, also when a part of it has changed elsewhere meanwhile, and leaves the form. */
export function savingMixin(sheet: Sheet, { unfinished, known, headFault, goodsFault, settleNames, record }: Page) {
  const { form, data: head, ordersId } = sheet
  const api = ordersApi(form.kind)
  const page = usePage()

  /** Boxes hold another count since they were priced here. Told by the request layer. */
  function resizeBoxes(units: readonly Resized[]): void {
    const lines = (sheet.table()?.getResultData() ?? []) as unknown as OrdersLine[]
    const sizeOf = ({ goods_id, goods_unit }: OrdersLine) =>
      units.find((one) => one.goods_id === goods_id && one.goods_unit === goods_unit)?.today_scale
    const resized = inTodaysBoxes(lines.map((line) => ({ ...line, today_scale: sizeOf(line) })))
    sheet.table()?.initData(resized as GoodsRow[], true)
    sheet.changed()
  }

  /** Whoever sends the form again now has read that it will be another document. */
  let isTold = false

  /**
   * An earlier try has got through though nobody heard of it: what was typed since is a change of that document. Where
   * somebody else has gone on with it, his is shown instead.
   */
  async function save(): Promise<ApiReply> {
    // Until then it keeps the id, so that whoever takes up its draft is told as well.
    if (isTold) Object.assign(head, { new_id: guid(), entry_id: guid() })
    isTold = false
    const data = record()
    try {
      return await api.saveOrders(data, ordersId.value)
    } catch (failure) {
      const { code, data: stored } = failure as Refusal
      if (code !== 'saved-already') {
        if (code === 'boxes-changed') resizeBoxes(stored?.units ?? [])
        // Its card may still offer what cannot be done any more.
        if (ordersId.value) page.opener.emit('refreshData')
        throw failure
      }
      const isOurs = !!stored?.update_time
      if (!isOurs) {
        isTold = true
        unfinished.letGoOfHeld()
      }
      const { confirmed } = await messages.ask({
        title: isOurs ? '该单据已保存过' : '该单据已由他人保存',
        content: isOurs
          ? '之后修改的内容还没有保存，是否更新到该单据？'
          : '为避免覆盖他人的内容，您的单据没有保存。请先查看已保存的单据；如需另开一单，请再次提交。',
        confirmText: isOurs ? '更新' : '查看单据',
      })
      if (!confirmed) throw failure
      if (isOurs) return api.saveOrders({ ...data, update_time: stored.update_time }, head.new_id)
      if (stored?.id) void pages.push(`${form.detail}?id=${stored.id}`)
      throw failure
    }
  }

  const { saving, once } = saveOnce()
  const waiting = ref(false)
  /** Waits for goods and prices that are on their way; answers whether somebody still wants the document to go on. */
  async function ready(isNamed?: () => Promise<boolean>): Promise<boolean> {
    if (waiting.value) return false
    waiting.value = true
    // Whoever taps on the form meanwhile, and not on a question over it, goes on with it: what he types or picks belongs to it.
    let isChanging = false
    const tapped = ({ target }: MouseEvent) =>
      void (isChanging ||= page.isFree() && !(target as Element).closest('.bottom-bar'))
    addEventListener('click', tapped, { capture: true })
    const isMeant = () => !isChanging && page.isFree()
    await known()
    await sheet.table()?.settled()
    const isReady = isMeant() && ((await isNamed?.()) ?? true)
    // The goods bring their prices.
    await sheet.table()?.settled()
    removeEventListener('click', tapped, { capture: true })
    waiting.value = false
    if (isChanging && page.isOpen()) common.msg('尚未保存，改好后请再试', 2000)
    return isReady && isMeant()
  }
  async function submit(): Promise<void> {
    // Nobody waits for goods to be told that the customer is missing.
    const first = headFault()
    if (first) return common.msg(first, 2000)
    if (!(await ready(settleNames))) return
    const fault = headFault() || goodsFault()
    if (fault) return common.msg(fault, 2000)
    void once(async () => {
      const { message } = await save()
      if (message) void common.alert(message)
      else common.msg('保存成功', 1500, false, 'success')
      unfinished.finish()
      if (page.query.referer === 'list') {
        page.opener.emit('refreshData')
        page.leave()
      } else setTimeout(() => page.isOpen() && pages.replace(form.list), 500)
    })
  }
  return { saving: computed(() => saving.value || waiting.value), ready, submit }
}
