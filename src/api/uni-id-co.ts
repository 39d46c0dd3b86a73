import { cloud, type CloudResult, type ObjectFailure } from '@/host'
import { requestId } from '@/common/http/requestId'

/**
 * Calls an operation of the account service; a failure is shown as a toast. A repeat after a lost reply carries
 * the same id, so a second tap signs in instead of making another account.
 */
async function account(method: string, argument?: object, showErrors = true): Promise<CloudResult> {
  const call = requestId(['uni-id-co', method, argument])
  try {
    const service = cloud.object('uni-id-co', { showErrors, requestId: call.id })
    const result = await service[method]!(argument)
    call.answered(true)
    return result
  } catch (failure) {
    if ((failure as ObjectFailure).errCode) call.answered(false)
    else call.unanswered()
    throw failure
  }
}

export interface PasswordLogin {
  username?: string
  mobile?: string
  password: string
  captcha: string
}

export const login = (form: PasswordLogin) => account('login', form)
export const logout = () => account('logout', undefined, false)
export const setPushCid = (pushClientId: string) => account('setPushCid', { pushClientId }, false)
