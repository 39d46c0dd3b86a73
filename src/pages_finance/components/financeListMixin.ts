import { common } from '@/common/common'
import type { ApiReply } from '@/common/http'
import { pageMixin } from '@/app/pageMixin'
import { pagePermissionMixin } from '@/app/pagePermissionMixin'
import type { PermissionCode } from '@/common/permissions'
import { onPullDown, onReachBottom, usePage } from '@/host'
import type { MoneyRecord } from '@/records/settle'
import { appStore } from '@/store'
import { askedSteps } from './asked'
import { ownNames } from './names'

type Action = () => Promise<unknown>
interface Request {
  fetch(query: object, options?: { hideLoading?: boolean }): Promise<ApiReply>
  query: object
}

/** What all lists of money documents do: load page by page, and ask before a document is approved or voided. */
export function financeListMixin<T extends MoneyRecord>(permission: PermissionCode, request: () => Request) {
  const page = usePage()
  pagePermissionMixin(permission)
  const { dataList, dataLoading, dataFailed, loadMoreType, pageRequest } = pageMixin<T>({
    formatDatas: (rows) => rows.map(ownNames) as T[],
  })

  let filter = ''
  async function fetchDataList(mode: 'append' | 'refresh' = 'append') {
    if (!appStore.hasLogin) return page.endPullDown()
    const { fetch, query } = request()
    // Another filter shows its first rows; the same list read again keeps its place.
    const wanted = JSON.stringify(query)
    if (mode === 'refresh' && wanted !== filter) page.scrollTo(0)
    filter = wanted
    await pageRequest(fetch, query, mode)
  }
  const refresh = () => fetchDataList('refresh')
  onPullDown(refresh)
  onReachBottom(() => fetchDataList())

  const asked = askedSteps()
  async function runAsked(question: Parameters<typeof asked>[0], action: Action, then?: () => unknown) {
    const step = () =>
      action().catch((failure) => {
        // A colleague has gone on with it.
        common.delay(500, refresh)
        throw failure
      })
    if (!(await asked(question, step))) return
    common.msg('操作完成')
    if (then) common.delay(500, then)
  }

  return {
    dataList,
    dataLoading,
    dataFailed,
    loadMoreType,
    refresh,
    showApprovedModal: (action: Action) =>
      runAsked({ title: '审核提示', content: '请仔细核对单据信息，是否通过审核？' }, action, refresh),
    showChargeoffModal: (action: Action) =>
      runAsked(
        { title: '核销提示', content: '将自动核销该业务方单据，是核销？', confirmText: '立即核销' },
        action,
        refresh,
      ),
    /** The row goes at once, the others stay where they are. */
    showDeleteModal: (id: string, action: Action) =>
      runAsked('确定要作废该单据？', async () => {
        await action()
        dataList.value = dataList.value.filter(({ _id }) => _id !== id)
      }),
  }
}
