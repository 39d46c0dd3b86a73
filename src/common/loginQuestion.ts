import { common } from './common'
import { confirm } from './confirm'

type Question = Parameters<typeof confirm>[0]

let asking = false

/** Several things notice at once that nobody is signed in: one question is enough, and one login page. */
export async function askForLogin(question: Question, before = 100): Promise<void> {
  if (asking) return
  asking = true
  const agreed = await confirm(question).finally(() => (asking = false))
  if (agreed) common.delay(before, () => common.toLogin())
}
