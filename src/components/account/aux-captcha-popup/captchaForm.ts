import { ref } from 'vue'
import { CAPTCHA_REQUIRED } from '@/api/uni-id-co'
import type { ObjectFailure } from '@/host'

/**
 * Sends a form to the account service, one tap at a time. When a captcha has to come along, `asking` opens the popup
 * for it; its confirmation submits again.
 */
export function captchaForm(send: (captcha: string) => Promise<unknown>) {
  const captcha = ref('')
  const loading = ref(false)
  const asking = ref(false)

  async function submit() {
    if (loading.value) return
    loading.value = true
    try {
      await send(captcha.value)
    } catch (error) {
      // All other failures have been shown; what was typed stays.
      asking.value = (error as ObjectFailure).errCode === CAPTCHA_REQUIRED
    } finally {
      captcha.value = ''
      loading.value = false
    }
  }
  return { captcha, asking, loading, submit }
}
