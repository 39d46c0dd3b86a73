import { action, page } from '../../call.ts'
import { object, paging, text } from '../../input.ts'

/** The sales orders that hold a code. */
export const queryOrdersByCode = action({
  access: 'xcode-query',
  input: object({ ...paging, code: text(100) }),
  run: () => page([], 0),
})
