import { onLoad, pages, usePage } from '@/host'
import { common } from '@/common/common'

/** For pages that answer the one that opened them: after a reload there is none, and nothing to be filled in for it. */
export function openerMixin(): void {
  const page = usePage()
  onLoad(() => {
    if (pages.stack().length > 1) return
    void common.alert('页面已重新加载，原来的表单已关闭，请重新打开填写').then(page.leave)
  })
}
