import { appendFileSync } from 'node:fs'
import { join } from 'node:path'

export interface Message {
  kind: 'sms' | 'captcha' | 'push'
  to: string
  text: string
}

/** Everything that would leave this machine. It stands in one file that only its owner can read. */
export const openOutbox =
  (folder: string) =>
  (message: Message): void =>
    appendFileSync(join(folder, 'outbox.jsonl'), JSON.stringify({ time: Date.now(), ...message }) + '\n', {
      mode: 0o600,
    })
