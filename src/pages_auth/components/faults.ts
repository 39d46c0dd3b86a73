import { common } from '@/common/common'

type Check = [fault: string | false, field?: { focus(): void } | null]

/** Tells the first fault of a form and leads to its field; true when there was one. */
export function hasFault(...checks: Check[]): boolean {
  const first = checks.find(([fault]) => fault)
  if (!first) return false
  first[1]?.focus()
  common.msg(first[0] as string, 3000)
  return true
}
