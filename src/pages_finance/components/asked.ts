import { confirm } from '@/common/confirm'
import { toldByRequestLayer } from '@/common/http'

/**
 * Asks, then acts; answers whether it was done. The second tap of a double tap asks nothing again:
 * `if (await asked('确定要作废该单据？', remove)) …`
 */
export function askedSteps() {
  let isBusy = false
  return async (question: Parameters<typeof confirm>[0], action: () => Promise<unknown>): Promise<boolean> => {
    if (isBusy) return false
    isBusy = true
    try {
      return (await confirm(question)) && !!(await toldByRequestLayer(action().then(() => true)))
    } finally {
      isBusy = false
    }
  }
}
