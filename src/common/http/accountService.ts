import { cloud, type CloudResult, type ObjectFailure } from '@/host'
import { common } from '../common'
import { errorRegistry } from './errorRegistry'
import { requestId } from './requestId'
import { markTold } from './told'
import { forPeople } from './transient'

export const CAPTCHA_REQUIRED = 'uni-id-captcha-required'

/** Tells the backend which phone was shown a captcha; good for one start of the app. */
const client = common.guid()

type Shown = 'toast' | 'alert' | 'nothing'

/** Tells the user of a failure; a session that has ended leads to the login, as everywhere. */
function report(failure: ObjectFailure, shown: Shown): void {
  if (shown === 'nothing') return
  markTold(failure)
  const { errCode, message } = failure
  const handler = errorRegistry.getError(errCode)
  if (handler) return handler({ code: errCode, message, data: {} })
  const text = forPeople(message)
  if (shown === 'alert' && errCode !== CAPTCHA_REQUIRED) void common.alert(text)
  else common.msg(text, 3000)
}

/**
 * Calls an operation of the account service. A repeat after a lost reply carries the same id, so a second tap signs
 * in instead of making another account. The captcha does not count, since a form that failed shows a new one.
 */
export async function account(method: string, argument: object = {}, shown: Shown = 'toast'): Promise<CloudResult> {
  const call = requestId(['uni-id-co', method, { ...argument, captcha: undefined }])
  try {
    const result = await cloud.object('uni-id-co', { requestId: call.id })[method]!({ ...argument, client })
    // A login has ended when the account is loaded too: until then the same form takes up the same session again.
    if (result.token) call.unanswered()
    // Reads leave alone what was lent to a lost registration.
    else call.answered(!method.startsWith('get'))
    return result
  } catch (error) {
    const failure = error as ObjectFailure
    if (failure.errCode) call.answered(false)
    else call.unanswered()
    report(failure, shown)
    throw failure
  }
}
