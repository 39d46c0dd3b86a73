import { ref } from 'vue'
import { common } from '@/common/common'
import { onLoad, pages, usePage, type CloudResult } from '@/host'
import { appStore } from '@/store'
import { accountConfig } from './config'

/** What login and registration share: the page to return to, the consent, and the last step of every success. */
export function loginPageMixin() {
  const page = usePage()
  const uniIdRedirectUrl = ref('')
  const needAgreements = ref(true)
  const agree = ref(false)
  onLoad((query) => (uniIdRedirectUrl.value = query.uniIdRedirectUrl ?? ''))

  const loginSuccess = (reply: CloudResult) =>
    appStore.dispatch('user/loginSuccess', {
      ...reply,
      uniIdRedirectUrl: uniIdRedirectUrl.value,
      isAwaited: page.isOpen,
    })

  /** Another page on the way to the login, which then returns to the same place. */
  const address = (path: string, query: Record<string, string> = {}) =>
    path + common.getParams({ ...query, ...(uniIdRedirectUrl.value && { uniIdRedirectUrl: uniIdRedirectUrl.value }) })
  const toPage = (path: string, query?: Record<string, string>) => pages.push(address(path, query))
  const replaceBy = (path: string) => pages.replace(address(path))

  return { config: accountConfig, uniIdRedirectUrl, needAgreements, agree, loginSuccess, toPage, replaceBy }
}
