import { existsSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { dirname, extname, join } from 'node:path'
import type { Renderer } from '@takumi-rs/core'
import { FONT_FILES } from './fontFiles.ts'

const { resolve } = createRequire(import.meta.url)

/** The same typefaces as on phones, where Chinese text stands in the phone's own; here it needs one that comes along. */
export const SANS = 'Sans'
const SHEETS: Record<string, string> = {
  [SANS]: '@fontsource-variable/noto-sans-sc/index.css',
  FangZhengKaiTi: 'lxgw-wenkai-webfont/lxgwwenkai-regular.css',
}
const FIGURES = [
  { weight: 400, file: '@fontsource/barlow/files/barlow-latin-500-normal.woff2' },
  { weight: 700, file: '@fontsource/barlow/files/barlow-latin-600-normal.woff2' },
]

function rangesOf(text: string): [number, number][] {
  return text.split(',').map((part) => {
    const [first, last] = part.trim().slice(2).split('-')
    return [parseInt(first!, 16), parseInt(last ?? first!, 16)]
  })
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

async function load(renderer: Renderer, name: string, sheet: string): Promise<void> {
  const path = resolve(sheet)
  const rules = (await readFile(path, 'utf8')).match(/@font-face\s*{[^}]*}/g) ?? []
  for (const rule of rules) {
    const file = /url\(['"]?([^'")]+\.woff2)/.exec(rule)![1]!
    const unicodeRange = rangesOf(/unicode-range:\s*([^;}]+)/.exec(rule)![1]!)
    await renderer.registerFont({ name, data: await readFile(join(dirname(path), file)), unicodeRange })
  }
}

/** Loads each typeface once, when the first picture needs it. */
export function openTypefaces(renderer: Renderer, own: Map<string, string>) {
  const loaded = new Map<string, Promise<void>>()
  const once = (name: string, start: () => Promise<void>) => {
    if (!loaded.has(name)) loaded.set(name, start())
    return loaded.get(name)!
  }
  const figures = async () => {
    for (const { weight, file } of FIGURES) {
      await renderer.registerFont({ name: 'Figures', weight, data: await readFile(resolve(file)) })
    }
  }
  return async (families: string[]): Promise<void> => {
    await once('Figures', figures)
    for (const name of [SANS, ...families]) {
      const isOwn = own.has(name)
      if (!isOwn && Object.hasOwn(SHEETS, name)) await once(name, () => load(renderer, name, SHEETS[name]!))
      // Boards may come from anywhere: names that nobody knows are not remembered.
      else if (isOwn || Object.hasOwn(FONT_FILES, name)) {
        await once(name, async () => {
          await renderer.registerFont({ name, data: (await readFont(name, own))!.content })
        })
      }
    }
  }
}
