import { generateUUID } from '../text'

const LENT_FOR = 120_000

interface RequestId {
  id: string
  earlier: string[]
  unanswered(): void
  answered(write: boolean): void
}

/** Ids of calls that nobody answered, by their content: a repeat by hand within two minutes takes the same id. */
const lent = new Map<string, { id: string; until: number }>()

/** The last ids of such calls that make a record, by what they make. */
const unheard = new Map<string, string[]>()
const MOST_UNHEARD = 5

/**
 * The id of one call, the same over all its retries. With it the backend answers a repeat with the stored reply
 * instead of making a second record. A call that `makes` something also names the earlier ones that nobody answered:
 * the form may have been changed since.
 */
export function requestId(content: unknown, makes = ''): RequestId {
  const key = JSON.stringify(content)
  const open = lent.get(key)
  const id = open && open.until > Date.now() ? open.id : generateUUID()
  const earlier = (unheard.get(makes) ?? []).filter((other) => other !== id)
  return {
    id,
    earlier,
    unanswered() {
      lent.set(key, { id, until: Date.now() + LENT_FOR })
      if (makes) unheard.set(makes, [...earlier, id].slice(-MOST_UNHEARD))
    },
    answered(write) {
      unheard.delete(makes)
      // After another write a repeat is meant as a new one.
      if (write) lent.clear()
      else lent.delete(key)
    },
  }
}
