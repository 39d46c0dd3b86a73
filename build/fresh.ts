import { existsSync, readdirSync, statSync } from 'node:fs'

const root = new URL('../', import.meta.url)
const SOURCES = ['src', 'public', 'build', 'index.html', 'vite.config.ts', 'package-lock.json']

function newest(path: URL): number {
  const { mtimeMs } = statSync(path)
  if (!statSync(path).isDirectory()) return mtimeMs
  const files = readdirSync(path, { recursive: true, encoding: 'utf8' })
  // Written by the build itself.
  const own = files.filter((file) => !file.endsWith('components.d.ts'))
  return Math.max(0, ...own.map((file) => statSync(new URL(`${path.pathname}/${file}`, path)).mtimeMs))
}

/** Builds the app unless the build is newer than all it is made from. */
export async function buildWhenOld(): Promise<string> {
  const dist = new URL('dist/index.html', root)
  const sources = Math.max(...SOURCES.map((name) => newest(new URL(name, root))))
  if (!existsSync(dist) || statSync(dist).mtimeMs < sources) {
    const { build } = await import('vite')
    // Tests call themselves so, and their build would bring along what helps developers alone: a seventh more to load.
    const { NODE_ENV } = process.env
    process.env.NODE_ENV = 'production'
    await build({ root: root.pathname, logLevel: 'warn' }).finally(() => {
      if (NODE_ENV === undefined) delete process.env.NODE_ENV
      else process.env.NODE_ENV = NODE_ENV
    })
  }
  return new URL('dist', root).pathname
}
