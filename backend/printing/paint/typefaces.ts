import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import type { Renderer } from '@takumi-rs/core'
import { create, type Font } from 'fontkit'
import { FONT_FILES, readFont } from './fontFiles.ts'

const { resolve } = createRequire(import.meta.url)

/** The same typefaces as on phones, where Chinese text stands in the phone's own; here it needs one that comes along. */
export const SANS = 'Sans'
const SHEETS: Record<string, string> = {
  [SANS]: '@fontsource-variable/noto-sans-sc/index.css',
  FangZhengKaiTi: 'lxgw-wenkai-webfont/lxgwwenkai-regular.css',
}
/** Greek, Roman figures, signs and the rare characters of people's names: large files that few documents need. */
const HAN = join(dirname(resolve('@embedpdf/fonts-sc')), '../fonts')
const RARE = [
  { name: 'Rare', weight: 400, file: join(HAN, 'NotoSansHans-Regular.otf') },
  { name: 'Rare', weight: 500, file: join(HAN, 'NotoSansHans-Medium.otf') },
  { name: 'Rare', weight: 700, file: join(HAN, 'NotoSansHans-Bold.otf') },
  {
    name: 'Signs',
    file: resolve('@fontsource-variable/noto-sans-symbols/files/noto-sans-symbols-symbols-wght-normal.woff2'),
  },
  {
    name: 'Pictograms',
    file: resolve('@fontsource/noto-sans-symbols-2/files/noto-sans-symbols-2-symbols-400-normal.woff2'),
  },
]
/** Where each character is looked for, after the typeface that a text names. */
export const FALLBACKS = [SANS, ...new Set(RARE.map(({ name }) => name))].join(', ')
const FIGURES = [
  { name: 'Figures', weight: 400, file: resolve('@fontsource/barlow/files/barlow-latin-500-normal.woff2') },
  { name: 'Figures', weight: 700, file: resolve('@fontsource/barlow/files/barlow-latin-600-normal.woff2') },
]

function rangesOf(text: string): [number, number][] {
  return text.split(',').map((part) => {
    const [first, last] = part.trim().slice(2).split('-')
    return [parseInt(first!, 16), parseInt(last ?? first!, 16)]
  })
}

/** Takes characters that no typeface has out of a text: the renderer would draw boxes, also for those beside them. */
const without = (text: string, known: Set<number>): string =>
  text.normalize('NFC').replace(/[^\n]/gu, (character) => {
    if (known.has(character.codePointAt(0)!)) return character
    return /[\p{Cc}\p{M}\p{Default_Ignorable_Code_Point}]/u.test(character) ? '' : '\u3000'
  })

/** Loads each typeface once, when the first picture needs it. */
export function openTypefaces(renderer: Renderer, own: Map<string, string>) {
  /** What can be written whatever typeface a text names. */
  const known = new Set<number>()
  const loaded = new Map<string, Promise<void>>()
  const once = (name: string, start: () => Promise<void>) => {
    if (!loaded.has(name)) loaded.set(name, start())
    return loaded.get(name)!
  }
  async function register(
    name: string,
    file: string,
    details: { weight?: number; unicodeRange?: [number, number][] } = {},
  ) {
    const data = await readFile(file)
    await renderer.registerFont({ name, data, ...details })
    // What a special typeface alone has is of no use to texts in others.
    if (name !== SANS && Object.hasOwn(SHEETS, name)) return
    for (const code of (create(data) as Font).characterSet) known.add(code)
  }
  async function pieces(name: string, sheet: string) {
    const path = resolve(sheet)
    const rules = (await readFile(path, 'utf8')).match(/@font-face\s*{[^}]*}/g) ?? []
    for (const rule of rules) {
      const file = /url\(['"]?([^'")]+\.woff2)/.exec(rule)![1]!
      const unicodeRange = rangesOf(/unicode-range:\s*([^;}]+)/.exec(rule)![1]!)
      await register(name, join(dirname(path), file), { unicodeRange })
    }
  }
  const all = async (files: { name: string; weight?: number; file: string }[]) => {
    for (const { name, file, weight } of files) await register(name, file, { weight })
  }

  /** Answers how a text of the picture can be written. */
  return async (families: string[], text: string): Promise<(text: string) => string> => {
    await once('Figures', () => all(FIGURES))
    for (const name of [SANS, ...families]) {
      const isOwn = own.has(name)
      if (!isOwn && Object.hasOwn(SHEETS, name)) await once(name, () => pieces(name, SHEETS[name]!))
      // Boards may come from anywhere: names that nobody knows are not remembered.
      else if (isOwn || Object.hasOwn(FONT_FILES, name)) {
        await once(name, async () => {
          await renderer.registerFont({ name, data: (await readFont(name, own))!.content })
        })
      }
    }
    if (without(text, known) !== text) await once('Rare', () => all(RARE))
    return (part) => without(part, known)
  }
}
