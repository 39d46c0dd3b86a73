import { refuse } from '../../refuse.ts'

const MOST_WAITING = 24

/**
 * One piece of work at a time, so that everything else goes on as if there were none. Each caller has one in the line: who
 * asks for many waits behind himself, not before others.
 */
export function takeTurns() {
  const callers = new Map<string, { waiting: number; last: Promise<unknown> }>()
  let line: Promise<unknown> = Promise.resolve()

  return async function inTurn<T>(caller: string, work: () => Promise<T>): Promise<T> {
    const own = callers.get(caller) ?? { waiting: 0, last: Promise.resolve() }
    if (own.waiting >= MOST_WAITING) refuse('正在生成的图片过多，请稍后再试')
    callers.set(caller, own)
    own.waiting++
    const turn = own.last.then(() => {
      const mine = line.then(work)
      line = mine.catch(() => {})
      return mine
    })
    own.last = turn.catch(() => {})
    try {
      return await turn
    } finally {
      if (!--own.waiting) callers.delete(caller)
    }
  }
}
