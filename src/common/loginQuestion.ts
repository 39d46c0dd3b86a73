import { events } from '@/host'
import { common } from './common'
import { confirm } from './confirm'

type Question = Exclude<Parameters<typeof confirm>[0], string>

let asking = false

/** Several things notice at once that nobody is signed in: one question is enough, and one login page. */
export async function askForLogin(question: string | Question, before = 100): Promise<void> {
  if (asking) return
  asking = true
  // A login that was on its way answers the question.
  const answered = new AbortController()
  const answer = () => answered.abort()
  events.on('uni-id-pages-login-success', answer)
  const whole = typeof question === 'string' ? { title: '提示', content: question } : question
  const agreed = await confirm({ ...whole, signal: answered.signal })
  events.off('uni-id-pages-login-success', answer)
  asking = false
  if (agreed) common.delay(before, () => common.toLogin())
}
