import { cloud, pages, push } from '@/host'
import { log } from '../log'

let listening = false

/** Registers the phone for push messages whenever the login is renewed, and handles those that arrive. */
export function initPush(register: (clientId: string) => Promise<unknown>): void {
  if (listening) return
  listening = true
  cloud.onSessionRefresh(() => {
    push
      .clientId()
      .then(register)
      .catch((error) => log('info', 'push', error))
  })
  push.onClick(({ payload }) => {
    const url = payload?.url
    if (url) setTimeout(() => pages.push(url), 1000)
  })
  push.onReceive((message) => void push.notify(message).catch((error) => log('info', 'push', error)))
}
