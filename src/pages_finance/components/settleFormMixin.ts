import { computed } from 'vue'
import { ordersApi } from '@/api/orders'
import { pagePermissionMixin } from '@/app/pagePermissionMixin'
import { isTradeKind } from '@/common/orders/kinds'
import type { PermissionCode } from '@/common/permissions'
import type { Orders, TradeKind } from '@/records/orders'
import type { BizType } from '@/records/settle'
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

  return { forceCheckLogin, compVoucherNumText, loadBizInfo, getBizOrders }
}

const PAGE = 100
/** As many as one document of money settles. */
const MOST = 500
/** Everything that is open with a party, the oldest first, whatever the year. */
export async function listOpenOrders(kind: TradeKind, bizId: string): Promise<Orders[]> {
  const found: Orders[] = []
  for (let pageNo = 1; found.length < MOST; pageNo++) {
    const query = {
      bizId,
      settleState: 'unsettle',
      viewMode: 'settle',
      dateSort: 'asc',
      pageNo,
      pageSize: PAGE,
    } as const
    const { data } = await ordersApi(kind).listOrders(query)
    found.push(...data.data)
    if (data.data.length < PAGE) break
  }
  return found
}
