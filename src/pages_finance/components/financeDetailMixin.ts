import { computed, reactive, ref } from 'vue'
import { common } from '@/common/common'
import { constant } from '@/common/constant'
import { toldByRequestLayer, type ApiReply } from '@/common/http'
import { isTransient } from '@/common/http/transient'
import { pagePermissionMixin } from '@/app/pagePermissionMixin'
import type { PermissionCode } from '@/common/permissions'
import { $hasPermission } from '@/app/authorize'
import { getKeyValue } from '@/common/text'
import { onLoad, pages, usePage } from '@/host'
import type { MoneyRecord, SettledOrders } from '@/records/settle'
import { askedSteps } from './asked'

/** One line of a document; `cents` is an amount, and the document's own amount stands out. */
export interface Fact {
  label: string
  text?: string
  cents?: number
  isTotal?: boolean
  open?(): unknown
}

interface Api<T> {
  getOrders(id: string): Promise<ApiReply<T>>
  approvedOrders(id: string): Promise<unknown>
  deleteOrders(id: string, state?: number): Promise<unknown>
}

/** What the pages of all money documents do: read one, approve it, delete it. */
export function financeDetailMixin<T extends MoneyRecord>(
  right: string,
  api: Api<T>,
  named = (record: T): T => record,
) {
  const own = (name: string) => `${right}-${name}` as PermissionCode
  const page = usePage()
  pagePermissionMixin(own('query'))
  const ordersId = page.query.id || page.query.ordersId || ''
  const detail = ref<T>()
  const failed = ref(false)

  async function fetchData() {
    failed.value = false
    const reply = await toldByRequestLayer(api.getOrders(ordersId))
    if (reply) detail.value = named(reply.data)
    failed.value = !detail.value
  }
  onLoad(fetchData)

  const asked = askedSteps()
  const step = (question: Parameters<typeof asked>[0], action: () => Promise<unknown>) =>
    asked(question, () =>
      action().catch((failure: ApiReply) => {
        // A colleague has gone on with it: page and list show how it stands, and one that was voided has no page.
        page.opener.emit('refreshData')
        if (!isTransient(failure.message)) {
          void api.getOrders(ordersId).then(({ data }) => (detail.value = named(data)), page.leave)
        }
        throw failure
      }),
    )
  async function approvedOrders() {
    const question = { title: '审核提示', content: '请仔细核对金额及明细项，是否通过？' }
    if (!(await step(question, () => api.approvedOrders(ordersId)))) return
    common.msg('单据已审核通过')
    page.opener.emit('refreshData')
    common.delay(500, fetchData)
  }

  async function deleteOrders() {
    if (!(await step('确定要删除该单据？', () => api.deleteOrders(ordersId, detail.value?.state)))) return
    common.msg('单据已删除')
    page.opener.emit('refreshData')
    page.leave()
  }

  /** Opens a document that this one names, by its kind or else by what settles it. */
  function toOrdersPage({ orders_type, orders_id, _id, settle_type }: SettledOrders) {
    const type = settle_type ?? detail.value?.settle_type
    const kind = orders_type || getKeyValue(constant.SETTLE_TYPES, type, 'value', 'refOrdersType')
    const url: string = getKeyValue(constant.ORDERS_TYPES, kind, 'type', 'detailUrl')
    if (url) void pages.push(`${url}?id=${orders_id || _id}`)
  }

  /** What the frame of the page shows and offers. */
  const frame = reactive({
    detail,
    failed,
    mayApprove: computed(() => detail.value?.state === 0 && $hasPermission(own('approve'))),
    mayDelete: $hasPermission(own('delete')),
    onRetry: fetchData,
    onApprove: approvedOrders,
    onRemove: deleteOrders,
  })
  return { ordersId, detail, frame, toOrdersPage }
}
