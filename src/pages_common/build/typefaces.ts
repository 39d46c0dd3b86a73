import { getFontAddress } from '@/api/painter'
import { config } from '@/common/config'
import { log } from '@/common/log'
import { appStore } from '@/store'
import bold from '@fontsource/barlow/files/barlow-latin-600-normal.woff2?url'
import plain from '@fontsource/barlow/files/barlow-latin-500-normal.woff2?url'

/** What stands for the typefaces that templates name, in pieces of some hundred characters. */
const FAMILIES: Record<string, () => Promise<{ default: string }>> = {
  FangZhengKaiTi: () => import('lxgw-wenkai-webfont/lxgwwenkai-regular.css?inline'),
}

const FONTS = `${config.shareBaseUrl}/api/paint/font`

const kept = new Map<string, Promise<string>>()

async function read(address: string): Promise<string> {
  const response = await fetch(address)
  if (!response.ok) throw new Error(`${response.status} ${address}`)
  const content = await response.blob()
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(reader.result as string)
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(content)
  })
}

/** A file as text that needs no further request: a picture that is being drawn makes none. */
export function asData(address: string): Promise<string> {
  if (address.startsWith('data:')) return Promise.resolve(address)
  let content = kept.get(address)
  if (!content) {
    content = read(address)
    kept.set(address, content)
    content.catch(() => kept.delete(address))
  }
  return content
}

let own: Promise<string[]> | undefined
/** Those for which this server's operator has a file of his own. */
export const ownFamilies = (): Promise<string[]> =>
  (own ??= fetch(`${FONTS}s`).then((reply) => reply.json())).catch((error) => {
    log('info', 'fonts', error)
    own = undefined
    return []
  })

const holds = (range: string, codes: Set<number>): boolean =>
  range.split(',').some((part) => {
    const [first, last] = part.trim().slice(2).split('-')
    const [from, to] = [parseInt(first!, 16), parseInt(last ?? first!, 16)]
    if (to - from < codes.size) {
      for (let code = from; code <= to; code++) if (codes.has(code)) return true
      return false
    }
    return [...codes].some((code) => code >= from && code <= to)
  })

/** The pieces of a family that hold these characters, as a style sheet. */
async function pieces(family: string, codes: Set<number>, isOwn: boolean): Promise<string[]> {
  if (isOwn || !Object.hasOwn(FAMILIES, family)) {
    const file = await asData(isOwn ? `${FONTS}/${family}` : await getFontAddress(family, appStore.companyId))
    return [`@font-face{font-family:${family};src:url(${file})}`]
  }
  const sheet = (await FAMILIES[family]!()).default
  const wanted = (sheet.match(/@font-face\s*{[^}]*}/g) ?? []).flatMap((rule) => {
    const range = /unicode-range:\s*([^;}]+)/.exec(rule)?.[1]
    const address = /url\(["']?([^"')]+\.woff2)/.exec(rule)?.[1]
    return address && range && holds(range, codes) ? [{ address, range }] : []
  })
  return Promise.all(
    wanted.map(
      async ({ address, range }) =>
        `@font-face{font-family:${family};src:url(${await asData(address)});unicode-range:${range}}`,
    ),
  )
}

/** Figures of the app's own, and what the families have for this text. */
export async function typefaces(families: string[], text: string, own: string[]): Promise<string> {
  const codes = new Set(Array.from(text, (character) => character.codePointAt(0)!))
  const figures = [plain, bold].map(
    async (file, place) =>
      `@font-face{font-family:Figures;font-weight:${place ? 700 : 400};src:url(${await asData(file)})}`,
  )
  const all = await Promise.all([...figures, ...families.map((family) => pieces(family, codes, own.includes(family)))])
  return all.flat().join('')
}
