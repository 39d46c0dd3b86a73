import { defineStore } from 'pinia'
import { ref } from 'vue'
import * as account from '@/api/uni-id-co'
import * as api from '@/api/user'
import { common } from '@/common/common'
import { clearDrafts } from '@/common/drafts'
import { log } from '@/common/log'
import { initPush } from '@/common/msgPush/init'
import { newestOnly } from '@/common/once'
import { SESSION_KEYS } from '@/common/sessionKeys'
import { cloud, events, messages, pages, place, storage, type Failure } from '@/host'
import type { CompanyInfo, UserInfo, UserLocation } from '@/records/session'
import { sameSession } from '../session'
import { useApp } from './app'
import { routes } from '@/common/routes'

const LOCATION_LIFETIME = 60_000

interface Change<T> {
  data?: Partial<T>
  /** Replaces the record instead of laying the data over it. */
  cover?: boolean
}

interface LoginSuccess {
  showToast?: boolean
  toastText?: string
  autoBack?: boolean
  uniIdRedirectUrl?: string
  /** Whether the login page is still there when the account has been loaded. */
  isAwaited?: () => boolean
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

function locationProblem(text: string): string {
  if (/denied|Permission/.test(text)) return '您拒绝了位置权限，请在浏览器设置中允许访问位置信息'
  if (text.includes('timeout')) return '定位超时，请检查网络或GPS信号'
  if (text.includes('unavailable')) return '无法获取位置，请检查是否开启GPS定位'
  return '获取定位失败'
}

export const useUser = defineStore('user', () => {
  const userInfo = ref<Partial<UserInfo>>(storage.get(SESSION_KEYS.user) || {})
  const hasLogin = ref(Object.keys(userInfo.value).length > 0 && cloud.session().expires > Date.now())
  const companyId = ref<string>(storage.get(SESSION_KEYS.company))
  const companyInfo = ref<Partial<CompanyInfo>>(storage.get(SESSION_KEYS.companyInfo) || {})
  const userLocation = ref<UserLocation>({ expire: 0, longitude: '', latitude: '', locaname: '', address: '' })

  function setUserInfo({ data = {}, cover = false }: Change<UserInfo> = {}) {
    userInfo.value = cover ? data : { ...userInfo.value, ...data }
    hasLogin.value = Object.keys(userInfo.value).length > 0
    storage.set(SESSION_KEYS.user, userInfo.value)
  }
  function setCompanyInfo({ data = {}, cover = false }: Change<CompanyInfo> = {}) {
    companyInfo.value = cover ? data : { ...companyInfo.value, ...data }
    companyId.value = companyInfo.value._id || ''
    storage.set(SESSION_KEYS.company, companyId.value)
    storage.set(SESSION_KEYS.companyInfo, companyInfo.value)
    useApp().setAppMode(data.app_mode || 'stock')
  }
  function setLocation({ longitude, latitude, locaname, address }: Omit<UserLocation, 'expire'>) {
    userLocation.value = { expire: Date.now() + LOCATION_LIFETIME, longitude, latitude, locaname, address }
    storage.set('__MAP_USER_LOCATION', userLocation.value)
  }

  // Of two loads or switches that overlap, the newest wins.
  const begin = newestOnly()

  /** Loads account and company after a login. Another account takes nothing over from the one before it. */
  async function loadLoginUserInfo(): Promise<boolean> {
    const isNewest = begin()
    try {
      const reply = (await api.getUserLoginInfo()).data
      const user: Partial<UserInfo> = reply.userInfo ?? {}
      const company: Partial<CompanyInfo> = reply.companyInfo ?? {}
      if (!isNewest()) return false
      const cover = userInfo.value._id !== user._id || companyId.value !== (company._id ?? '')
      if (cover) await useApp().clearAll()
      if (userInfo.value._id !== user._id) clearDrafts()
      setUserInfo({ data: user, cover })
      setCompanyInfo({ data: company, cover })
      return true
    } catch (error) {
      log('error', 'login user', error)
      if (isNewest()) {
        setUserInfo({ cover: true })
        setCompanyInfo({ cover: true })
      }
      return false
    }
  }

  async function updateCompanyInfo(isQuiet = false) {
    const current = sameSession()
    const { data } = await api.getUserCompany(companyId.value, false, isQuiet)
    if (current()) setCompanyInfo({ data })
    return true
  }

  /** Without data reads the account afresh, with data changes it. */
  async function updateUserInfo(data?: Partial<UserInfo>) {
    const current = sameSession()
    if (!data) {
      const loaded = (await api.getUserInfo()).data
      if (current()) setUserInfo({ data: loaded })
      return
    }
    const { updated } = (await api.updateUserInfo(data)).data
    if (!updated || !current()) return
    common.msg('更新成功', 3000)
    setUserInfo({ data })
  }

  /**
   * Asks for the new company first: when that fails, the caches of the present one are still there. Nobody may go
   * on meanwhile, or what he types would be saved in another company than the one that he sees.
   */
  async function switchCompany(id: string) {
    const isNewest = begin()
    messages.loading('正在切换', true)
    const { data } = await api.getUserCompany(id, true).finally(messages.endLoading)
    if (!isNewest()) return companyInfo.value
    if (id !== companyId.value) await useApp().clearAll()
    setCompanyInfo({ data, cover: true })
    return companyInfo.value
  }

  async function loadLocation(): Promise<UserLocation> {
    if (userLocation.value.expire > Date.now()) return userLocation.value
    try {
      const { longitude, latitude, name = '', address = '' } = await place.current()
      setLocation({ longitude, latitude, locaname: name, address })
      return userLocation.value
    } catch (error) {
      log('error', 'location', error)
      throw new Error(locationProblem((error as Failure).message ?? ''), { cause: error })
    }
  }

  async function logout() {
    // The call takes the token along as it starts; nobody has to wait for its answer.
    if (cloud.session().expires > Date.now()) account.logout().catch((error) => log('warn', 'logout', error))
    begin()
    before = undefined
    setUserInfo({ cover: true })
    setCompanyInfo({ cover: true })
    cloud.forget()
    for (const key of Object.values(SESSION_KEYS)) storage.remove(key)
    events.emit('uni-id-pages-logout')
    clearDrafts()
    await useApp().clearAll()
  }

  async function loginBack({ uniIdRedirectUrl = '' }: { uniIdRedirectUrl?: string } = {}) {
    if (!uniIdRedirectUrl) return pages.relaunch(routes.app.home)
    await common.foldLogin()
    const below = pages.stack().at(-2)
    // The page that asked for the login is there: a second one would lie over it.
    if (below && `/${below.route}${common.getParams(below.query)}` === uniIdRedirectUrl) return pages.back()
    try {
      await pages.replace(uniIdRedirectUrl)
    } catch (noPage) {
      await pages.openTab(uniIdRedirectUrl).catch((noTab) => {
        log('error', 'login back', noPage, noTab)
        return pages.relaunch(routes.app.home)
      })
    }
  }

  const person = () => ({ user: userInfo.value._id, company: companyId.value })
  /** Who the pages below the login belong to; kept until a login has loaded its account. */
  let before: ReturnType<typeof person> | undefined

  /** Whoever signs in again finds his page as he left it. Nobody may find the pages of another. */
  async function goOn({ user, company }: ReturnType<typeof person>, address: string, isAwaited: boolean) {
    const isSame = user === userInfo.value._id && company === companyId.value
    const isOther = !!user && !isSame
    if (isOther) {
      await pages.relaunch(routes.app.home)
      // An order form writes its draft once more as it goes.
      if (user !== userInfo.value._id) clearDrafts()
    }
    if (!isAwaited || (isOther && !address)) return
    await (isSame && !address ? common.leaveLogin() : loginBack({ uniIdRedirectUrl: address }))
  }

  async function loginSuccess({
    showToast = true,
    toastText = '登录成功',
    autoBack = true,
    uniIdRedirectUrl = '',
    isAwaited = () => true,
  }: LoginSuccess = {}) {
    const address = uniIdRedirectUrl || decoded(storage.get('uniIdRedirectUrl'))
    storage.remove('uniIdRedirectUrl')
    if (showToast) common.msg(toastText, 3000)
    before ??= person()
    if (!(await loadLoginUserInfo())) return
    const asker = before
    before = undefined
    initPush(account.setPushCid)
    events.emit('uni-id-pages-login-success')
    if (!userInfo.value.nickname && !userInfo.value.avatar) storage.set('app-userinfo-needset', true)
    if (autoBack) await goOn(asker, address, isAwaited())
  }

  return {
    userInfo,
    hasLogin,
    companyId,
    companyInfo,
    userLocation,
    setUserInfo,
    setCompanyInfo,
    setLocation,
    loadLoginUserInfo,
    updateCompanyInfo,
    updateUserInfo,
    switchCompany,
    loadLocation,
    logout,
    loginBack,
    loginSuccess,
  }
})
