import { cloud, events, pages, storage, type Failure } from '@/host'
import { common } from '../common'
import { config } from '../config'
import { log } from '../log'
import { askForLogin } from '../loginQuestion'
import { SESSION_KEYS } from '../sessionKeys'
import { markTold } from './told'
import { countWrite } from './changes'
import { errorRegistry } from './errorRegistry'
import { requestId } from './requestId'
import { forPeople, isTransient } from './transient'

export { errorRegistry } from './errorRegistry'
export { toldByRequestLayer } from './told'

/** Heard in the whole app when the user is no member of his company any more. */
export const COMPANY_LOST = 'company-lost'
/** Heard when the backend refuses what the phone had offered: the user's rights are others by now. */
export const RIGHTS_REFUSED = 'rights-refused'
/** Heard with every answer that tells the mark of the user's rights, and of which company. */
export const RIGHTS_TOLD = 'rights-told'

export interface ApiReply<T = any> {
  code: number | string
  message: string
  data: T
  totalCount?: number
  [field: string]: unknown
}

export interface RequestOptions {
  /** The backend action. */
  url: string
  /** A record, or the bare id of one. */
  params?: object | string
  data?: object | string
  /** Name of the cloud function. */
  target?: string
  retry?: number
  method?: 'get' | 'post'
  hideLoading?: boolean
  /** Changes something, although it travels as a get. */
  writes?: boolean
  /**
   * The record that a form saves, or "new". After a lost reply the same form, changed since, goes on from what got
   * through, and makes no second record unasked.
   */
  saves?: string
  /** The ordering shop that is meant: two tabs may show two. */
  shop?: string
  /** Whoever has given up what he asked for hears of no failure. */
  until?: AbortSignal
}

type CallOptions = Omit<RequestOptions, 'url' | 'params' | 'data' | 'method'>

const codeOf = (failure: any) => failure?.code ?? failure?.errCode ?? ''
const messageOf = (failure: any): string => failure?.message ?? failure?.errmsg ?? failure?.msg ?? ''

function isRetryableError(failure: unknown): boolean {
  const code = codeOf(failure)
  if (errorRegistry.getError(code)) return false
  return isTransient(`${messageOf(failure)}\n${code}`)
}

function normalise(result: Record<string, any> | undefined): ApiReply {
  if (!result) throw { code: '', message: '服务器没有返回数据' }
  result.code = result.code ?? result.errCode ?? 0
  result.message = result.message ?? result.errmsg ?? result.msg ?? ''
  result.data = result.data ?? {}
  return result as ApiReply
}

/** Tells the user of a failure, so that callers need not. */
function report(failure: ApiReply, target: string, options: RequestOptions): void {
  markTold(failure)
  if (codeOf(failure) === 'no-permission') events.emit(RIGHTS_REFUSED)
  const handler = errorRegistry.getError(failure.code)
  if (handler) return handler(failure)
  if (config.debug) {
    log('log', 'request catch', failure)
    return void common.alert(JSON.stringify(failure))
  }
  log('error', failure, { target, params: options.params ?? options.data, options })
  let text = messageOf(failure) || String(codeOf(failure))
  if (text.includes('maxMemoryUsage')) text = '网络不稳定，请重试一下'
  setTimeout(() => options.until?.aborted || common.msg(forPeople(text), 3000), 500)
}

/** Calls a backend action: one envelope, one id and one company over all retries. */
export async function request(options: RequestOptions): Promise<ApiReply> {
  const { target = '', retry = 3 } = options
  const budget = typeof retry === 'number' && retry > 0 ? retry : 0
  const { params, data } = options
  const envelope = {
    action: options.url,
    data: params && Object.keys(params).length ? params : (data ?? params),
    companyId: storage.get<string>(SESSION_KEYS.company),
    ...(options.shop && { spsId: options.shop }),
  }
  const call = requestId([target, envelope], options.saves && `${envelope.companyId} ${options.url} ${options.saves}`)
  let answered = false

  async function attempt(number: number): Promise<ApiReply> {
    pages.barLoading(true)
    answered = false
    try {
      const { result, rights } = await cloud.call(target, envelope, { requestId: call.id, earlier: call.earlier })
      answered = true
      if (rights) events.emit(RIGHTS_TOLD, { rights, company: envelope.companyId })
      if (config.debug) log('log', `${target}/${options.url}`, result)
      const reply = normalise(result)
      if (reply.code !== 0 && reply.code !== '') throw reply
      const writes = options.writes ?? options.method === 'post'
      call.answered(writes)
      if (writes) countWrite()
      return reply
    } catch (failure) {
      if (number < budget && isRetryableError(failure)) {
        const wait = 1000 * 2 ** number
        log('warn', `[请求重试] ${options.url} 第 ${number + 1}/${budget} 次重试，等待 ${wait}ms`)
        await common.promiseDelay(wait)
        return await attempt(number + 1)
      }
      if (answered) call.answered(false, codeOf(failure) === 'saved-earlier')
      else call.unanswered()
      report(failure as ApiReply, target, options)
      throw failure
    } finally {
      pages.barLoading(false)
    }
  }
  return attempt(0)
}

const wrapper =
  (method: 'get' | 'post', field: 'params' | 'data') =>
  <T = any>(url: string, values?: object | string, options: CallOptions = {}): Promise<ApiReply<T>> =>
    request({ ...options, url, [field]: values, method, target: options.target ?? config.cloud.main })

/** Both travel the same way; the words only say what an action is meant for. */
export const get = wrapper('get', 'params')
export const post = wrapper('post', 'data')

// A page that loads three things fails three times: one question is enough.
const asking = new Set<unknown>()
function alertOnce(failure: Failure, then?: () => void): void {
  if (asking.has(failure.code)) return
  asking.add(failure.code)
  void common.alert(failure.message, then).finally(() => asking.delete(failure.code))
}

// A toast is gone before a hasty second tap has saved the same once more.
errorRegistry.register(['system-service-upgrade', 'saved-earlier'], (failure) => alertOnce(failure))
errorRegistry.register(
  ['uni-id-token-expired', 'uni-id-check-token-failed'],
  (failure) => void askForLogin({ title: '提示', content: failure.message, showCancel: false }, 0),
)
errorRegistry.register('uni-id-company-auth-failed', (failure) => alertOnce(failure, () => events.emit(COMPANY_LOST)))
