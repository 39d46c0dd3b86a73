import { computed, reactive, ref, type Ref } from 'vue'
import { usePage } from '@/host'
import { getDateRange } from '@/common/dates'
import { toldByRequestLayer, type ApiReply } from '@/common/http'
import { log } from '@/common/log'
import { UNKNOWN } from '@/common/money'

export interface ReqPage {
  pageMode: string
  pageNo: number
  pageSize: number
  totalCount: number
  lastTime: number
  lastId: string
}

export type LoadMoreType = 'more' | 'loading' | 'nomore'
type Fetch = (params: any, options?: { hideLoading?: boolean }) => Promise<ApiReply>
type Mode = 'append' | 'refresh'

interface Hooks<T> {
  /** Reshapes rows before they are appended. */
  formatDatas?(rows: any[]): T[]
  /** Takes the place in the list from the last rows, after which the next request goes on. */
  parseScrollPageOptions?(rows: any[], reqPage: ReqPage): void
}

/** A named period is that of the moment in which a list is read from its start. */
const withDays = ({ period = '', ...params }: { period?: string }): object => ({ ...params, ...getDateRange(period) })

/** No request may ask for more. */
const MOST_ROWS = 100

/** Loads a list page by page: `refresh` starts again, `append` goes on. */
export function pageMixin<T = any>({
  formatDatas = (rows) => rows,
  parseScrollPageOptions = (rows, reqPage) => {
    const last = rows[rows.length - 1]
    reqPage.lastTime = last?.create_time ?? -1
    reqPage.lastId = last?._id ?? ''
  },
}: Hooks<T> = {}) {
  const page = usePage()
  const dataLoading = ref(false)
  /** The last request did not succeed. */
  const dataFailed = ref(false)
  const dataList = ref([]) as Ref<T[]>
  const loadMoreType = ref<LoadMoreType>('more')
  const reqPage = reactive<ReqPage>({
    pageMode: 'scroll',
    pageNo: 1,
    pageSize: 15,
    totalCount: 0,
    lastTime: -1,
    lastId: '',
  })
  interface Request {
    fetch: Fetch
    params: object
    /** The same with the days of a named period, which the further rows keep. */
    sent: object
    mode: Mode
  }
  let running: Request | undefined
  /** What the shown rows answer. */
  let shown: Request | undefined
  /** Something has changed while rows were on their way. */
  let isStale = false

  const isSame = (one: Request, other: Request): boolean =>
    one.fetch === other.fetch && one.mode === other.mode && JSON.stringify(one.params) === JSON.stringify(other.params)

  async function pageRequest(
    fetch: Fetch,
    params: object = {},
    mode: Mode = 'append',
    options: { hideLoading?: boolean } = {},
  ): Promise<void> {
    const request: Request = { fetch, params, sent: withDays(params), mode }
    // The next rows belong to those shown, whatever has been typed or chosen since.
    if (mode === 'append' && shown) Object.assign(request, { ...shown, mode })
    // With another filter the running answer is no longer wanted: this request takes its place.
    if (running && (mode === 'append' || isSame(running, request))) return page.endPullDown()
    if (mode === 'refresh') {
      shown = request
      loadMoreType.value = 'more'
      Object.assign(reqPage, { pageNo: 1, lastTime: -1, lastId: '', totalCount: 0 })
      dataList.value = []
    }
    if (loadMoreType.value === 'nomore') return
    running = request
    dataLoading.value = true
    dataFailed.value = false
    loadMoreType.value = 'loading'
    const sent = { ...reqPage, ...request.sent }
    try {
      const reply = await request.fetch(sent, { hideLoading: true, ...options })
      if (running !== request) return
      take(reply, sent.pageSize)
    } catch (error) {
      log('warn', 'list', error)
      if (running !== request) return
      loadMoreType.value = 'more'
      dataFailed.value = true
    }
    running = undefined
    dataLoading.value = false
    if (mode === 'refresh') page.endPullDown()
    if (isStale) void reread()
  }

  function take(reply: ApiReply, pageSize: number): void {
    const total = reply.totalCount ?? reply.data.total ?? 0
    if (total > 0) reqPage.totalCount = total
    const rows: any[] = Array.isArray(reply.data) ? reply.data : (reply.data.data ?? [])
    if (rows.length) {
      reqPage.pageNo++
      dataList.value.push(...formatDatas(rows))
      if (reqPage.pageMode === 'scroll') parseScrollPageOptions(rows, reqPage)
    }
    loadMoreType.value = rows.length < pageSize ? 'nomore' : 'more'
  }

  /** Reads the rows again where they stand: what was done on a page in front may have changed them. */
  async function reread(): Promise<void> {
    isStale = !!running
    if (!shown || running) return
    const { fetch, params } = shown
    shown.sent = withDays(params)
    const before = dataList.value
    const { length } = before
    if (!length || length > MOST_ROWS) return pageRequest(fetch, params, 'refresh')
    const pageSize = Math.max(length, reqPage.pageSize)
    const start = { ...reqPage, pageNo: 1, lastTime: -1, lastId: '', totalCount: 0, ...shown.sent, pageSize }
    const reply = await toldByRequestLayer(fetch(start, { hideLoading: true }))
    if (!reply || dataList.value !== before) return
    // More rows have come meanwhile, or are on their way.
    if (running || before.length !== length) return reread()
    dataList.value = []
    take(reply, pageSize)
    if (dataList.value.length === reqPage.totalCount) loadMoreType.value = 'nomore'
  }

  /** How many rows there are, once it is known. */
  const rowCount = computed(() => reqPage.totalCount || (loadMoreType.value === 'nomore' ? 0 : UNKNOWN))

  return { dataLoading, dataFailed, dataList, reqPage, rowCount, loadMoreType, pageRequest, reread }
}
