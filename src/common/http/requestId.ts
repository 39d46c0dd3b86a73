import { generateUUID } from '../text'

const LENT_FOR = 120_000

/** Ids of calls that nobody answered, by their content: a repeat by hand within two minutes takes the same id. */
const lent = new Map<string, { id: string; until: number }>()

/**
 * The id of one call, the same over all its retries. With it the backend answers a repeat with the stored reply
 * instead of making a second record.
 */
export function requestId(content: unknown): { id: string; unanswered(): void; answered(write: boolean): void } {
  const key = JSON.stringify(content)
  const open = lent.get(key)
  const id = open && open.until > Date.now() ? open.id : generateUUID()
  return {
    id,
    unanswered: () => void lent.set(key, { id, until: Date.now() + LENT_FOR }),
    answered(write) {
      // After another write a repeat is meant as a new one.
      if (write) lent.clear()
      else lent.delete(key)
    },
  }
}
