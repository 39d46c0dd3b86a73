import { computed, ref } from 'vue'
import { ordersApi, type OrdersQuery } from '@/api/orders'
import { pagePermissionMixin } from '@/app/pagePermissionMixin'
import { toldByRequestLayer } from '@/common/http'
import { COUNTED_STATES, isTradeKind } from '@/common/orders/kinds'
import type { PermissionCode } from '@/common/permissions'
import type { Orders, TradeKind } from '@/records/orders'
import type { BizType, SettleOrdersItem } from '@/records/settle'
import { allRows } from './allRows'
import { partyKind } from './parties'

interface FormData {
  biz_id: string
  biz_type: number
  biz_name: string
  vouchers: string[]
}

export type LoadedOrders = Orders & { orders_type: TradeKind }

/** What the forms of money have alike: who may open them, and whom and what other pages open them with. */
export function settleFormMixin(permission: PermissionCode, formData: FormData) {
  const { forceCheckLogin } = pagePermissionMixin(permission)
  const compVoucherNumText = computed(() => `${formData.vouchers.length}/4`)

  /** The party of the page that leads here can't be chosen by hand: without it, nothing could be saved. */
  const state = ref<'ready' | 'failed'>('ready')
  async function fill(reads: readonly unknown[]): Promise<void> {
    state.value = 'ready'
    if (!(await toldByRequestLayer(Promise.all(reads)))) state.value = 'failed'
  }

  async function loadBizInfo(biz_id: string, type: string | number): Promise<void> {
    const kind = partyKind(type)
    if (!kind) return
    const { data } = await kind.load(biz_id)
    Object.assign(formData, { biz_id, biz_type: kind.value satisfies BizType, biz_name: data.name })
  }

  async function getBizOrders(id: string, kind: string): Promise<LoadedOrders[]> {
    if (!isTradeKind(kind)) return []
    const { data } = await ordersApi(kind).getOrders(id)
    return [{ orders_type: kind, ...data }]
  }

  return { forceCheckLogin, compVoucherNumText, state, fill, loadBizInfo, getBizOrders }
}

/** As many as one document of money settles. */
const MOST = 500
async function listAll(kind: TradeKind, query: OrdersQuery): Promise<LoadedOrders[]> {
  const found = await allRows(ordersApi(kind).listOrders, query, MOST)
  return found.map((orders) => ({ ...orders, orders_type: kind }))
}

/** Everything that is open with a party, the oldest first, whatever the year. */
export const listOpenOrders = (kind: TradeKind, bizId: string) =>
  listAll(kind, { bizId, settleState: 'unsettle', dateSort: 'asc' })

/** Documents of a party that a form has chosen as they stand now; those that were voided or taken back are missing. */
export async function readAgain(rows: readonly SettleOrdersItem[], bizId: string): Promise<LoadedOrders[]> {
  const kinds = [...new Set(rows.map(({ orders_type }) => orders_type))]
  const idsOf = (kind: TradeKind) =>
    rows.filter(({ orders_type }) => orders_type === kind).map(({ orders_id }) => orders_id)
  const found = kinds.map((kind) => listAll(kind, { bizId, ids: idsOf(kind), state: COUNTED_STATES }))
  return (await Promise.all(found)).flat()
}
