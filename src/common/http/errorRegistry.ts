import type { ApiReply } from './index'

type Handler = (failure: ApiReply) => void

const handlers = new Map<string, Handler>()

/** What happens on a failure with a known code, instead of a toast. */
export const errorRegistry = {
  register(codes: string | string[], handler: Handler): void {
    for (const code of [codes].flat()) handlers.set(code, handler)
  },
  getError: (code: unknown): Handler | undefined => handlers.get(code as string),
}
