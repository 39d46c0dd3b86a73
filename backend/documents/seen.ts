import { z } from 'zod'
import { id, object } from '../input.ts'
import { refuse } from '../refuse.ts'

/** A document as it was seen: nobody voids what a colleague has approved since. */
export const seen = object({ ordersId: id, state: z.number().int().optional() })
export function checkSeen(no: string, now: number, state = now): void {
  if (state !== now) refuse(`单据${no}的状态已变更，请刷新后重试`)
}
