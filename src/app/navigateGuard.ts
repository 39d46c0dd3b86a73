/*
 * Each address is checked before it is pushed: excluded ones pass at once, others need a login
 * first and then a company. A refusal answers at once and leaves its question running on its own.
 * A push that fails as "not found" is led on to the error page with its message.
 */
import { pages } from '@/host'
import { appStore } from '@/store'
import { inAddress } from '@/common/common'
import { config } from '@/common/config'
import { confirm } from '@/common/confirm'
import { askForLogin } from '@/common/loginQuestion'

/**
 * Plain text is tried first and with its case; the expression ignores case, and an entry that is
 * no valid expression throws there.
 */
const matches = (patterns: string[], address: string): boolean =>
  patterns.some((pattern) => address.includes(pattern) || new RegExp(pattern, 'i').test(address))

async function askForCompany(): Promise<void> {
  const question = {
    title: '您未加入任何商户',
    content: ' 1.如果你是老板，可以注册商户后使用。\r\n 2.如果你是员工，请您的团队邀请你加入后使用。',
    confirmText: '去注册',
  }
  if (await confirm(question)) void pages.push(config.route.register)
}

/** Lets a page open only for those who may see it: outside the lists it takes a login, then a company. */
export function installNavigateGuard(): void {
  pages.beforePush((address) => {
    if (matches(config.user_auth_excludes, address)) return true
    if (!appStore.hasLogin) {
      void askForLogin('您当前未登录，请登录后使用！')
      return false
    }
    if (matches(config.tenant_auth_excludes, address) || appStore.companyId) return true
    void askForCompany()
    return false
  })
  pages.onPushFailed(({ message }) => {
    if (message.includes('is not found')) void pages.push(`${config.route.error}?errMsg=${inAddress(message)}`)
  })
}
