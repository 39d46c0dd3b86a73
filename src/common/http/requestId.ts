import { generateUUID } from '../text'

const LENT_FOR = 120_000

interface RequestId {
  id: string
  earlier: string[]
  unanswered(): void
  answered(write: boolean, isTold?: boolean): void
}

/** Ids of calls that nobody answered, by their content: a repeat by hand within two minutes takes the same id. */
const lent = new Map<string, { id: string; until: number }>()

/** The last ids of such calls that save a form, by what they save. */
const unheard = new Map<string, string[]>()
const MOST_UNHEARD = 5

/**
 * The id of one call, the same over all its retries. With it the backend answers a repeat with the stored reply
 * instead of making a second record. A call that `saves` a form also names the earlier ones that nobody answered:
 * the form may have been changed since.
 */
export function requestId(content: unknown, saves = ''): RequestId {
  const key = JSON.stringify(content)
  const open = lent.get(key)
  const id = open && open.until > Date.now() ? open.id : generateUUID()
  const earlier = (unheard.get(saves) ?? []).filter((other) => other !== id)
  return {
    id,
    earlier,
    unanswered() {
      lent.set(key, { id, until: Date.now() + LENT_FOR })
      if (saves) unheard.set(saves, [...earlier, id].slice(-MOST_UNHEARD))
    },
    answered(write, isTold = write) {
      if (isTold) unheard.delete(saves)
      // After another write a repeat is meant as a new one.
      if (write) lent.clear()
      else lent.delete(key)
    },
  }
}
