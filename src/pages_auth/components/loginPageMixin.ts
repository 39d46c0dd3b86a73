import { ref } from 'vue'
import { onLoad, type CloudResult } from '@/host'
import { appStore } from '@/store'
import { accountConfig } from './config'

/** What login and registration share: the page to return to, the consent, and the last step of every success. */
export function loginPageMixin() {
  const uniIdRedirectUrl = ref('')
  const needAgreements = ref(true)
  const agree = ref(false)
  onLoad((query) => (uniIdRedirectUrl.value = query.uniIdRedirectUrl ?? ''))

  const loginSuccess = (reply: CloudResult) =>
    appStore.dispatch('user/loginSuccess', { ...reply, uniIdRedirectUrl: uniIdRedirectUrl.value })

  return { config: accountConfig, uniIdRedirectUrl, needAgreements, agree, loginSuccess }
}
