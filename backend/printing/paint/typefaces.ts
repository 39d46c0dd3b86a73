import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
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

/** The whole file of a typeface that only templates of a company's own name. */
export const readFont = (name: string): Promise<Buffer> | undefined =>
  Object.hasOwn(FONT_FILES, name) ? readFile(resolve(FONT_FILES[name]!)) : undefined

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
export function openTypefaces(renderer: Renderer) {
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
      const sheet = Object.hasOwn(SHEETS, name) && SHEETS[name]
      const file = sheet ? undefined : readFont(name)
      if (sheet) await once(name, () => load(renderer, name, sheet))
      else if (file) await once(name, async () => void (await renderer.registerFont({ name, data: await file })))
    }
  }
}
