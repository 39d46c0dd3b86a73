import { ref, watch, type Ref } from 'vue'
import { usePage } from '@/host'
import { log } from './log'

/** A form takes no input while it is on its way: what was typed then would be lost, and reported as saved. */
export function holdWhile(busy: Ref<boolean>): void {
  const page = usePage()
  watch(busy, page.hold)
}

/**
 * Lets a form save once: from the first tap on others count for nothing, until the save has failed or the page has gone.
 * Check the form before, so that a refusal does not count as a save. A page that stays sets `saving` back itself.
 */
export function saveOnce(): { saving: Ref<boolean>; once(save: () => Promise<unknown>): Promise<void> } {
  const { opener } = usePage()
  const saving = ref(false)
  holdWhile(saving)
  return {
    saving,
    async once(save) {
      if (saving.value) return
      saving.value = true
      try {
        await save()
      } catch (error) {
        // The request layer has told the user; the form is there for another try.
        log('info', 'save', error)
        // He is sent to the list, which was loaded before.
        if ((error as { code?: unknown } | undefined)?.code === 'saved-earlier') opener.emit('refreshData')
        saving.value = false
      }
    },
  }
}

/**
 * Of several requests for one place only the newest may fill it: `const isNewest = begin()` before the request, and the
 * answer is dropped when `isNewest()` says no.
 */
export function newestOnly(): () => () => boolean {
  let newest = 0
  return () => {
    const own = ++newest
    return () => own === newest
  }
}
