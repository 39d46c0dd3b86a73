import type { Cloud, CloudResult, Failure } from './contract'
import { messages } from './messages/state'

export interface ObjectFailure extends Failure {
  errCode: string | number
  errMsg: string
}

export interface ObjectOptions {
  /** Shows a failure as a toast, so that pages need not. */
  showErrors?: boolean
  requestId?: string
}

type Methods = Record<string, (argument?: unknown) => Promise<CloudResult>>

/** A cloud object: each method travels as `{action, data}` to the function of that name. */
export function cloudObject(
  call: Cloud['call'],
  name: string,
  { showErrors = false, requestId }: ObjectOptions = {},
): Methods {
  async function invoke(action: string, data?: unknown): Promise<CloudResult> {
    const companyId = (data as { companyId?: string } | undefined)?.companyId ?? ''
    const { result } = await call(name, { action, data, companyId }, { requestId })
    const errCode = result.errCode || result.code
    if (!errCode) return result
    const errMsg: string = result.errMsg || result.message || String(errCode)
    throw { errCode, errMsg, message: errMsg } satisfies ObjectFailure
  }
  return new Proxy({} as Methods, {
    get: (_, action: string) => async (data?: unknown) => {
      try {
        return await invoke(action, data)
      } catch (failure) {
        if (showErrors) messages.toast((failure as Failure).message, { duration: 3000 })
        throw failure
      }
    },
  })
}
