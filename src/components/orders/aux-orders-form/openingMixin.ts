import { ref } from 'vue'
import { ordersApi } from '@/api/orders'
import { ruleUser } from '@/app/authorize'
import { common } from '@/common/common'
import { toldByRequestLayer } from '@/common/http'
import { trades } from '@/common/orders/kinds'
import { freshLines, inTodaysBoxes, isResized, resizedText } from '@/common/orders/lines'
import { allows } from '@/common/orders/rules'
import { usePage } from '@/host'
import type { Orders } from '@/records/orders'
import type { GoodsRow } from '@/records/selected'
import { appStore } from '@/store'
import type { partyMixin } from './partyMixin'
import type { Sheet } from './sheet'
import type { sourceMixin } from './sourceMixin'
import type { unfinishedMixin } from './unfinishedMixin'

interface Parts {
  party: ReturnType<typeof partyMixin>
  source: ReturnType<typeof sourceMixin>
  unfinished: ReturnType<typeof unfinishedMixin>
}

const lockedReason = ({ state = 0 }: Orders): string =>
  state < 0 ? '该订单已作废。' : state > 1 ? '该订单已出入库或完成。' : '该订单已审核。'

/** What the address of the page asks for: a document to change, to copy, to take back or to make into another, or none. */
export function openingMixin(sheet: Sheet, { party, source, unfinished }: Parts) {
  const { form, ordersId, startedFrom } = sheet
  const { kind, settings: themeName } = form
  const page = usePage()
  /** Until the document has been read, a save would replace it by an empty one. */
  const state = ref<'ready' | 'loading' | 'failed'>('ready')

  /** What the document comes to has changed before anybody has typed. */
  async function tellResized({ orders_goods = [] }: Orders, advice = '价格已按此换算，请核对。'): Promise<void> {
    const texts = orders_goods.filter(isResized).map(resizedText)
    if (texts.length) await common.alert(`${[...new Set(texts)].join('；')}。${advice}`)
  }

  async function change(id: string): Promise<void> {
    const { data } = await ordersApi(kind).getOrders(id)
    ordersId.value = id
    source.keepOwnShare(data)
    // Its card showed it alive: saved again it would come back unasked.
    const isGone = (data.state ?? 0) < 0 && Number(page.query.state ?? -1) >= 0
    // What has moved or come back keeps its boxes, and their price.
    const isBound = data.has_moved || data.orders_goods?.some(({ refund_cnt }) => refund_cnt)
    sheet.put(isBound ? data : { ...data, orders_goods: inTodaysBoxes(data.orders_goods) })
    if (!isGone && allows(kind, 'edit', data, ruleUser)) {
      if (!isBound) await tellResized(data)
      return unfinished.offer(data.update_time)
    }
    // Its card still offers to change it.
    page.opener.emit('refreshData')
    await unfinished.refuseChange(lockedReason(data))
    page.leave()
  }

  async function copy(id: string): Promise<void> {
    const { data } = await ordersApi(kind).getOrders(id)
    startedFrom.value = `copy:${id}`
    const { update_time: _, ...copied } = data
    sheet.put({
      ...copied,
      ...(form.freshCopy && { orders_date: Date.now(), orders_no: '', create_uname: '' }),
      // They were read off the goods of that order.
      orders_identifys: [],
      orders_goods: freshLines(inTodaysBoxes(data.orders_goods)),
    })
    await tellResized(data)
    return unfinished.offer()
  }

  /** The lines of a purchase that is sold on, or of a sale whose goods are bought. */
  async function turn(other: 'sales' | 'purchase', id: string): Promise<void> {
    startedFrom.value = `${other}:${id}`
    const { data } = await ordersApi(other).getOrders(id)
    // What the one side has paid is no price for the other.
    const unpriced = freshLines(data.orders_goods).map((line) => (line.goods_id ? { ...line, goods_price: '' } : line))
    sheet.table()?.initData(unpriced as GoodsRow[], true)
    await party.takeProposedPrices()
    await tellResized(data, '请核对数量。')
    return unfinished.offer()
  }

  async function takeBack(id: string): Promise<void> {
    startedFrom.value = `refund:${id}`
    await source.loadSource(id)
    return unfinished.offer()
  }

  async function load(query = page.query): Promise<void> {
    const { id, type, srcId, storeId = '', supplierId = '' } = query
    const partyId = trades[kind].party === 'store' ? storeId : supplierId
    const found = id || srcId ? undefined : await unfinished.find()
    if (!page.isOpen()) return
    state.value = 'loading'
    const fill = async () => {
      if (themeName) await toldByRequestLayer(appStore.dispatch('theme/loadThemeData', { themeName }))
      if (found) unfinished.takeUp(found)
      else if (partyId) await party.loadParty(partyId)
      if (id && type === 'fromPurchase') await turn('purchase', id)
      else if (id && type === 'fromSales') await turn('sales', id)
      else if (id && type === 'copyAdd') await copy(id)
      else if (id) await change(id)
      else if (srcId) await takeBack(srcId)
      return true
    }
    state.value = (await toldByRequestLayer(fill())) ? 'ready' : 'failed'
  }

  return { state, load }
}
