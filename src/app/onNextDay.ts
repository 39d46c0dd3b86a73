import { onBeforeUnmount } from 'vue'
import dayjs from 'dayjs'
import { onShow } from '@/host'

const MINUTE = 60_000

/** Runs once it is another day: phones lie on the counter overnight with a page open. */
export function onNextDay(renew: () => unknown): void {
  let day = dayjs()
  function look(): void {
    if (day.isSame(undefined, 'day')) return
    day = dayjs()
    renew()
  }
  onShow(look)
  const timer = setInterval(look, MINUTE)
  onBeforeUnmount(() => clearInterval(timer))
}
