import type { usePage } from '@/host'

const SOON = 300

/** Resolves once a page can ask something: not over what has been opened meanwhile. Answers whether it is still there. */
export async function untilFree(page: ReturnType<typeof usePage>): Promise<boolean> {
  while (page.isOpen() && !page.isFree()) await new Promise((go) => setTimeout(go, SOON))
  return page.isOpen()
}
