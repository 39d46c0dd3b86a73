import { readFileSync, readdirSync } from 'node:fs'
import { extname, join } from 'node:path'
import { brotliCompressSync, constants } from 'node:zlib'

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.woff2': 'font/woff2',
  '.wasm': 'application/wasm',
  '.webmanifest': 'application/manifest+json',
}
const PACKED = new Set(['.html', '.js', '.css', '.svg', '.wasm', '.webmanifest'])

interface SiteFile {
  content: Buffer
  /** Made at the first request, then kept. */
  packed?: Buffer
  type: string
  packable: boolean
  /** How long browsers may keep it. */
  cache: string
}

function cacheOf(path: string): string {
  // Names under /assets/ carry a hash of their content.
  if (path.startsWith('/assets/')) return 'public, max-age=31536000, immutable'
  return path.startsWith('/static/') ? 'public, max-age=86400' : 'no-cache'
}

/** The built app, read once. Only these files can be asked for, so no path leads anywhere else. */
export function openSite(folder: string) {
  const files = new Map<string, SiteFile>()
  for (const entry of readdirSync(folder, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile()) continue
    const file = join(entry.parentPath, entry.name)
    const path = file.slice(folder.length).replaceAll('\\', '/').replace(/^\/*/, '/')
    const suffix = extname(entry.name)
    files.set(path, {
      content: readFileSync(file),
      type: TYPES[suffix] ?? 'application/octet-stream',
      packable: PACKED.has(suffix),
      cache: cacheOf(path),
    })
  }
  const quality = { params: { [constants.BROTLI_PARAM_QUALITY]: 10 } }

  return function read(path: string, accepts = ''): { body: Buffer; headers: Record<string, string> } | undefined {
    const file = files.get(path === '/' ? '/index.html' : path)
    if (!file) return undefined
    const headers: Record<string, string> = {
      'content-type': file.type,
      'cache-control': file.cache,
      'x-content-type-options': 'nosniff',
    }
    if (!file.packable || !/\bbr\b/.test(accepts)) return { body: file.content, headers }
    file.packed ??= brotliCompressSync(file.content, quality)
    return { body: file.packed, headers: { ...headers, 'content-encoding': 'br', vary: 'accept-encoding' } }
  }
}
