/** What may be set on an element and doesn't come out in some languages. */
const IGNORED: Record<string, readonly string[]> = {
  esc: ['border'],
  tspl: ['underline'],
  'xh-tk': ['border', 'underline'],
  'fe-tk': ['border', 'underline'],
}
export const comesOut = (name: string, cmdType = ''): boolean => !IGNORED[cmdType]?.includes(name)
