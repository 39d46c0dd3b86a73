import { events, storage } from '@/host'
import { common } from '@/common/common'
import { SESSION_KEYS } from '@/common/sessionKeys'

/** Two browser tabs share one session: when one changes it, the other starts anew instead of writing into the wrong company. */
export function followOtherTabs(): void {
  let told = false
  storage.onOtherTab((key) => {
    if (told || (key !== SESSION_KEYS.company && key !== SESSION_KEYS.user)) return
    told = true
    events.emit('session-changed-elsewhere')
    void common.alert('您已在其他窗口切换了账号或商户，页面将重新加载').finally(() => {
      window.location.hash = ''
      window.location.reload()
    })
  })
}
