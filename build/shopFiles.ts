import type { Plugin } from 'vite'

type Bundle = NonNullable<Parameters<NonNullable<Extract<Plugin['generateBundle'], Function>>>[1]>

/** The pages that strangers open by a link. */
const PAGES = ['home-index', 'goods-index', 'orders/orders-detail']

/** What a page needs beside the start of the app, its styles included. */
function filesOf(bundle: Bundle, page: string): string[] {
  const chunks = Object.values(bundle).filter((file) => file.type === 'chunk')
  const start = chunks.find(({ isEntry }) => isEntry)
  const files = new Set<string>()
  const add = (name: string): void => {
    const chunk = chunks.find(({ fileName }) => fileName === name)
    if (!chunk || chunk === start || files.has(name)) return
    files.add(name)
    for (const style of chunk.viteMetadata?.importedCss ?? []) files.add(style)
    chunk.imports.forEach(add)
  }
  const own = chunks.find(({ facadeModuleId }) => facadeModuleId?.endsWith(`/src/pages_shops/${page}.vue`))
  if (own) add(own.fileName)
  return [...files]
}

/**
 * Over a slow line a shop's first page would be asked for only once the whole start has come: the document names its files
 * for such a link, so that they travel together.
 */
export function shopFiles(): Plugin {
  return {
    name: 'shop-files',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(html, { bundle }) {
        if (!bundle) return html
        const table = Object.fromEntries(PAGES.map((page) => [page, filesOf(bundle, page)]))
        const children = `for (const file of ${JSON.stringify(table)}[/^#\\/pages_shops\\/([^?]+)/.exec(location.hash)?.[1]] ?? [])
  document.head.append(Object.assign(document.createElement('link'),
    file.endsWith('.css') ? { rel: 'preload', as: 'style', crossOrigin: '', href: '/' + file } : { rel: 'modulepreload', crossOrigin: '', href: '/' + file }))`
        return { html, tags: [{ tag: 'script', children, injectTo: 'head' }] }
      },
    },
  }
}
