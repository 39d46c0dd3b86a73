import { readdirSync, readFileSync, writeFileSync } from 'node:fs'

const root = new URL('../', import.meta.url)
const pascal = (tag: string) => tag.replace(/(^|-)(\w)/g, (_, __, letter: string) => letter.toUpperCase())
/** Our own components by their tags: each lies in a folder of its name, and that in a group. */
export function ownComponents(): Record<string, string> {
  const files = readdirSync(new URL('src/components', root), { recursive: true, encoding: 'utf8' })
  const found = files.map((file) => [/^[\w-]+\/([\w-]+)\/\1\.vue$/.exec(file.replaceAll('\\', '/'))?.[1], file])
  return Object.fromEntries(found.filter(([tag]) => tag))
}

/** Tells the type checker which tags templates may use: our components and the control kit's. */
export function writeComponentTypes(): void {
  const own = Object.entries(ownComponents())
    .sort()
    .map(([tag, path]) => `    ${pascal(tag)}: (typeof import('@/components/${path}'))['default']`)
  const sources = readdirSync(new URL('src', root), { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.vue'))
    .map((file) => readFileSync(new URL(`src/${file}`, root), 'utf8'))
    .join('')
  const kit = [...new Set(sources.match(/(?<=<van-)[\w-]+/g))]
    .sort()
    .map((name) => `    Van${pascal(name)}: (typeof import('vant'))['${pascal(name)}']`)
  const text = `// Written by the build.
export {}
declare module 'vue' {
  export interface GlobalComponents {
${[...own, ...kit].join('\n')}
  }
}
`
  writeFileSync(new URL('src/types/components.d.ts', root), text)
}
