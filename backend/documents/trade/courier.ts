import { z } from 'zod'
import { askService } from '../../service.ts'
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
  const headers = { 'content-type': 'application/json' }
  return askService('courierUrl', address, { headers, body: JSON.stringify(parcel) }, answer, PATIENCE)
}
