import { ref } from 'vue'
import { askBeforeLeaving } from '@/app/leaveMixin'
import { openerMixin } from '@/app/openerMixin'
import { pagePermissionMixin } from '@/app/pagePermissionMixin'
import { onReady, onUnload, storage, usePage } from '@/host'
import './settings.css'

/** Settings of a goods are made on a copy that the edit page leaves in the storage, and answered once. */
export function settingsPage<Given extends object, Answer>(key: string) {
  const page = usePage()
  pagePermissionMixin('goods-edit')
  openerMixin()
  const given: Partial<Given> = storage.get<Given | ''>(key) || {}
  onUnload(() => storage.remove(key))

  /** Cards that come later are the user's new ones: their field takes the focus. */
  const drawn = ref(false)
  onReady(() => (drawn.value = true))

  const answered = ref(false)
  function answer(settings: Answer) {
    if (answered.value) return
    answered.value = true
    page.opener.emit('submit', settings)
    page.leave()
  }
  /** Asks before settings that were made are dropped. */
  const guard = (record: () => unknown) => askBeforeLeaving(answered, record)
  return { given, drawn, answer, guard, cancel: page.goBack }
}
