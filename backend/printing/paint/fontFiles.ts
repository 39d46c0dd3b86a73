import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { extname, join } from 'node:path'

const { resolve } = createRequire(import.meta.url)

/** Typefaces that only templates of a company's own name, each as one whole file: phones ask for it when they need it. */
export const FONT_FILES: Record<string, string> = {
  LingHaiLiShu: '@fontsource/ma-shan-zheng/files/ma-shan-zheng-chinese-simplified-400-normal.woff2',
}

/** What templates name. The files of some may not be passed on: whoever has one lays it beside operator.json. */
const FAMILIES = ['FangZhengKaiTi', 'LingHaiLiShu', 'YiPinCXT', 'DouyinSansBold']
const KINDS = ['woff2', 'ttf', 'otf']

/** The operator's own typefaces by name, each with its file. */
export function findOwnFonts(folder?: string): Map<string, string> {
  const files = folder ? FAMILIES.flatMap((name) => KINDS.map((kind) => [name, join(folder, `${name}.${kind}`)])) : []
  return new Map(files.filter(([, path]) => existsSync(path!)) as [string, string][])
}

/** The whole file of a typeface, for those that phones don't have in pieces. */
export async function readFont(name: string, own: Map<string, string>) {
  const path = own.get(name) ?? (Object.hasOwn(FONT_FILES, name) ? resolve(FONT_FILES[name]!) : undefined)
  return path ? { content: await readFile(path), type: `font/${extname(path).slice(1)}` } : undefined
}
