/*
 * Turns whatever property is read into a function that makes a cloud call, and an answer that
 * carries an error code into a rejection.
 */
import type { Cloud, CloudResult, Failure } from './contract'

export interface ObjectFailure extends Failure {
  errCode: string | number
  errMsg: string
}

type Methods = Record<string, (argument?: unknown) => Promise<CloudResult>>

/** A cloud object: each method travels as `{action, data}` to the function of that name. */
export function cloudObject(call: Cloud['call'], name: string, options: { requestId?: string } = {}): Methods {
  async function invoke(action: string, data?: unknown): Promise<CloudResult> {
    const companyId = (data as { companyId?: string } | undefined)?.companyId ?? ''
    const { result } = await call(name, { action, data, companyId }, options)
    // 0 and "" count as success; `{ code: 5 }` alone rejects with the message "5".
    const errCode = result.errCode || result.code
    if (!errCode) return result
    const errMsg: string = result.errMsg || result.message || String(errCode)
    throw { errCode, errMsg, message: errMsg } satisfies ObjectFailure
  }
  // `then` is answered too, so awaiting the object itself would send a call of that name.
  return new Proxy({} as Methods, { get: (_, action: string) => (data?: unknown) => invoke(action, data) })
}
