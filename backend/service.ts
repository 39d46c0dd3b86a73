import type { z } from 'zod'

/**
 * Asks a service whose address or account the operator has entered, under the name that it has in operator.json. Nothing
 * while that has no usable answer. Words of the fault stay out of the log: they may quote a key.
 */
export async function askService<T>(
  name: string,
  address: string | URL,
  request: RequestInit,
  answer: z.ZodType<T>,
  patience = 10_000,
): Promise<T | undefined> {
  const unusable = (reason: string) => void console.warn(`${name} 没有可用的结果：${reason}`)
  try {
    const reply = await fetch(address, { method: 'POST', ...request, signal: AbortSignal.timeout(patience) })
    if (!reply.ok) return unusable(`HTTP ${reply.status}`)
    return answer.parse(await reply.json())
  } catch (error) {
    const { name: kind, cause } = error as { name: string; cause?: { code?: string } }
    return unusable(cause?.code ?? kind)
  }
}
