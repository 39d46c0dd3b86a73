import { device, messages, pages, storage, updates, type DeviceInfo, type Listener } from '@/host'
import { config } from './config'
import { formatDate, getDateRange, getIntervals, getResidueTime } from './dates'
import { earthDistance, formatDistance } from './distance'
import { cent2yuan, formatPrice, toBigMoney, toFixed, yuan2cent } from './money'
import { routes } from './routes'
import {
  generateUUID,
  getFileName,
  getFileSuffix,
  getKeyValue,
  getParams,
  getTypeName,
  guid,
  randomStr,
  secrecyNumbers,
  toCartesian,
  toUrlParam,
  trim,
} from './text'
import { debounce, throttle } from './timers'

export { cent2yuan, mapMoneyFields, toFixed } from './money'

/** Keeps a text in one piece inside an address, and leaves ordinary texts as they look. */
const inAddress = (text: unknown): string => String(text ?? '').replace(/[%&#]/g, encodeURIComponent)

const LOGIN_PAGES: string[] = [routes.account.login, routes.account.loginBySms, routes.account.loginCode]
/** How many pages have been opened since the login, with its own; 0 without one. */
function loginPages(): number {
  const open = pages.stack()
  const login = open.findIndex(({ route }) => LOGIN_PAGES.includes(`/${route}`))
  return login < 0 ? 0 : open.length - login
}

const ENV = '__env'
const freshEnv = (): DeviceInfo => device.info()

/** Opens the app's page in the phone's store; where there is none, the download page that the operator names. */
async function toAppMarket(download: { android?: string; ios?: string } = config.download): Promise<void> {
  const { osName } = common.getEnv()
  const links: Record<string, (string | undefined)[]> = {
    android: [config.android.appId && `market://details?id=${config.android.appId}`, download.android],
    ios: [config.ios.appId && `itms-apps://itunes.apple.com/app/id${config.ios.appId}`, download.ios],
  }
  if (!links[osName]) console.info('Unsupported platform')
  const known = (links[osName] ?? []).filter((link) => !!link)
  if (!known.length) return common.msg('暂未设置')
  for (const link of known) {
    try {
      return await device.openOutside(link!)
    } catch (error) {
      console.warn('app market', error)
    }
  }
}

const isListener = (entry: [string, unknown]): entry is [string, Listener] => typeof entry[1] === 'function'

/** What every page needs again and again: messages, dates, money, texts, timers and the standard pages. */
export const common = {
  /** Answers whether there is a newer version; the phone has then offered it already. */
  checkUpdateVersion: (_flag = false): Promise<boolean | void> =>
    updates.check().catch((error) => console.warn('update check', error)),
  formatDate,
  getResidueTime,
  getDateRange,
  getIntervals,
  /** Blocks the whole app for that long. */
  sleep(ms = 500): void {
    const end = Date.now() + ms
    while (Date.now() < end);
  },
  delay: (ms = 500, run: () => unknown): void => void setTimeout(run, ms),
  promiseDelay: (ms: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms)),
  timeout: (run: () => unknown, ms = 1000): void => void setTimeout(run, ms),
  yuan2cent,
  cent2yuan,
  formatPrice,
  toBigMoney,
  toFixed,
  getTypeName,
  getKeyValue,
  getParams,
  toUrlParam,
  secrecyNumbers,
  guid,
  generateUUID,
  randomStr,
  msg(text: string, duration = 1500, mask = false, icon: 'none' | 'success' | 'error' = 'none'): void {
    if (text) messages.toast(text, { duration, mask, icon })
  },
  async alert(content: string, onConfirm?: () => unknown, { confirmText = '确认' } = {}): Promise<void> {
    const { confirmed } = await messages.ask({ title: '提示', content, confirmText, showCancel: false })
    if (confirmed) onConfirm?.()
  },
  vibrateShort(): void {
    if (common.getEnv().osName !== 'android') return
    device.vibrate().catch(() => console.info('当前环境不支持短振动'))
  },
  debounce,
  throttle,
  trim,
  registerEnv(callback: (env: DeviceInfo) => void = () => {}): void {
    setTimeout(() => {
      const env = freshEnv()
      config.rootStyle = { '--safe-area-inset-bottom': `${env.safeArea?.bottom ?? 0}px` }
      storage.set(ENV, env)
      callback(env)
    }, 1000)
  },
  getEnv: (): DeviceInfo => storage.get<DeviceInfo | ''>(ENV) || freshEnv(),
  isApp(name = 'ios'): boolean {
    const wanted = name.toLowerCase()
    return ['ios', 'android', 'harmonyos'].includes(wanted) && common.getEnv().osName === wanted
  },
  log(...values: unknown[]): void {
    if (config.debug) console.info(...values)
  },
  back(): void {
    if (pages.stack().length > 1) void pages.back()
    else common.toHome()
  },
  toLogin({ uniIdRedirectUrl = '' }: { uniIdRedirectUrl?: string } = {}): void {
    // An address left by a login that was broken off must not catch the next one.
    if (!uniIdRedirectUrl) storage.remove('uniIdRedirectUrl')
    else storage.set('uniIdRedirectUrl', uniIdRedirectUrl)
    if (LOGIN_PAGES.includes(`/${pages.stack().at(-1)?.route}`)) return
    const query = uniIdRedirectUrl && `?uniIdRedirectUrl=${inAddress(uniIdRedirectUrl)}`
    void pages.push(routes.account.login + query)
  },
  /** Back to the page that the login was asked for on. */
  async leaveLogin(): Promise<void> {
    const login = loginPages()
    await (login && login < pages.stack().length ? pages.back(login) : pages.relaunch(config.route.home))
  },
  /** Back to the first page of the login, which another is to replace: nobody comes back to a login that is done. */
  async foldLogin(): Promise<void> {
    const login = loginPages()
    if (login > 1) await pages.back(login - 1)
  },
  toHome: (): void => void pages.openTab(config.route.home),
  toCompany(options: { action?: string } & Record<string, unknown> = {}): void {
    if (options.action === 'register') void pages.push(config.route.register)
    else void pages.push(routes.company.info + getParams(options))
  },
  /** Listeners among the options hear what the new page tells its opener. */
  toPage: (url: string, options: Record<string, any> = {}): void =>
    void pages.push(url, Object.fromEntries(Object.entries(options.events ?? options).filter(isListener))),
  toWebPage({ title = '', url, cacheUrl }: { title?: string; url?: string; cacheUrl?: string }): void {
    let address = routes.app.webview + '?title=' + inAddress(title)
    if (url) {
      address += '&url=' + inAddress(url)
    } else if (cacheUrl) {
      storage.set('__CACHE_URL', cacheUrl)
      address += '&cache=true'
    }
    void pages.push(address)
  },
  toErrorPage: ({ errMsg = '' }: { errMsg?: string }): void =>
    void pages.replace(`${config.route.error}?errMsg=${inAddress(errMsg)}`),
  toAppMarket,
  toCartesian,
  getFileName,
  getFileSuffix,
  earthDistance,
  formatDistance,
}

export { inAddress }
