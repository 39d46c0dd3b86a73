import type { Failure } from '../contract'

/** Opens the system's share sheet; answers false where there is none. */
export async function openSheet(content: ShareData): Promise<boolean> {
  if (!navigator.share || (content.files && !navigator.canShare?.(content))) return false
  try {
    await navigator.share(content)
    return true
  } catch (error) {
    if ((error as Error).name === 'AbortError') throw { message: 'share:fail cancel' } satisfies Failure
    // Refused, for instance too long after the tap.
    return false
  }
}

/** The same with a local file. */
export async function openSheetFor(path: string, name: string): Promise<boolean> {
  const content = await (await fetch(path)).blob()
  return openSheet({ files: [new File([content], name, { type: content.type })] })
}
