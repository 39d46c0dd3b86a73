import { confirm } from '@/common/confirm'

/**
 * Asks, then acts; answers whether it was done. The second tap of a double tap asks nothing again, and a refusal has
 * been told by the request layer: `if (await asked('确定要作废该单据？', remove)) …`
 */
export function askedSteps() {
  let isBusy = false
  return async (question: Parameters<typeof confirm>[0], action: () => Promise<unknown>): Promise<boolean> => {
    if (isBusy) return false
    isBusy = true
    try {
      if (!(await confirm(question))) return false
      await action()
      return true
    } catch {
      return false
    } finally {
      isBusy = false
    }
  }
}
