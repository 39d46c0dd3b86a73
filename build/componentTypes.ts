import { readdirSync, readFileSync, writeFileSync } from 'node:fs'

const root = new URL('../', import.meta.url)
const pascal = (tag: string) => tag.replace(/(^|-)(\w)/g, (_, __, letter: string) => letter.toUpperCase())
/** Tells the type checker which tags templates may use: our components and the control kit's. */
export function writeComponentTypes(): void {
  const own = readdirSync(new URL('src/components', root), { withFileTypes: true })
    .filter((entry) => entry.isDirectory())
    .map(({ name }) => `    ${pascal(name)}: (typeof import('@/components/${name}/${name}.vue'))['default']`)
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
