import { z } from 'zod'
import type { CourierTrace } from '../../shared.ts'

const PATIENCE = 5000
const step = z.object({
  Action: z.coerce.number().int().min(0).max(7).catch(0),
  AcceptStation: z.string(),
  AcceptTime: z.string(),
})
const answer = z.object({
  state: z.coerce.number().int().min(0).max(6),
  location: z.string().default(''),
  traces: z.array(step).max(500),
})

/** Where a parcel is, as the service at the operator's address tells it; nothing while that has no usable answer. */
export async function askCourier(
  address: string,
  parcel: { code: string; number: string },
): Promise<Pick<CourierTrace, 'state' | 'location' | 'traces'> | undefined> {
  if (!address || !parcel.number) return undefined
  try {
    const reply = await fetch(address, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(parcel),
      signal: AbortSignal.timeout(PATIENCE),
    })
    if (!reply.ok) throw new Error(`answered ${reply.status}`)
    return answer.parse(await reply.json())
  } catch (error) {
    console.warn(`courierUrl 没有可用的结果：${error instanceof z.ZodError ? '格式不符' : (error as Error).message}`)
    return undefined
  }
}
