import type { Context, MiddlewareHandler } from 'hono'

const MB = 1024 * 1024
/** What guests have sent and nobody has answered yet. It lies in memory, and there is no end of guests. */
const MOST_HELD = 64 * MB
/** Who fills all that one address may hold keeps nobody else out. */
const MOST_OF_ONE = MOST_HELD / 4
/** As much as a login needs. A connection costs about that anyway, so it comes in even where there is no more room. */
const SMALL = 4096

export const failed = (code: string, message: string) => ({ code, message, errCode: code, errMsg: message })

/** Lets a request in that has at most this size; else the guest hears the text. */
export type Gate = (most: number, tooBig?: string) => MiddlewareHandler

/** Takes in what guests send, as long as there is room for it. */
export function openGate(clientOf: (context: Context) => string): Gate {
  let all = 0
  const held = new Map<string, number>()
  /** Answers whether there was room. */
  function hold(address: string, size: number): boolean {
    const own = (held.get(address) ?? 0) + size
    if (own) held.set(address, own)
    else held.delete(address)
    all += size
    return own <= MOST_OF_ONE && all <= MOST_HELD
  }

  return (most, tooBig = '内容过大') =>
    async (context, next) => {
      const isTooBig = () => context.json(failed('bad-data', tooBig), 413)
      if (Number(context.req.header('content-length')) > most) return isTooBig()
      const address = clientOf(context)
      let parts: Uint8Array[] = []
      let size = 0
      let counted = 0
      let isFull = false
      try {
        for await (const part of context.req.raw.body ?? []) {
          // A phone hears an answer only once it has sent everything: the rest is read, and dropped.
          if (isFull) continue
          size += part.length
          if (size > most) return isTooBig()
          parts.push(part)
          const more = size - SMALL - counted
          if (more <= 0) continue
          counted += more
          isFull = !hold(address, more)
          if (!isFull) continue
          hold(address, -counted)
          parts = []
          counted = 0
        }
        if (isFull) return context.json(failed('busy', '服务器繁忙，请稍后再试'), 503)
        const body = Buffer.concat(parts)
        parts = []
        context.req.raw = new Request(context.req.raw, { body })
        return await next()
      } finally {
        hold(address, -counted)
      }
    }
}
