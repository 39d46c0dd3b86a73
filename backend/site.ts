import { createHash } from 'node:crypto'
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
  /** Of a page: what it may load. */
  policy?: string
}

function cacheOf(path: string): string {
  // Names under /assets/ carry a hash of their content.
  if (path.startsWith('/assets/')) return 'public, max-age=31536000, immutable'
  return path.startsWith('/static/') ? 'public, max-age=86400' : 'no-cache'
}

/**
 * What the app's pages may load and do. Operators and printers name pictures, web pages and sockets anywhere; scripts are
 * the app's own, and the scanner is compiled on the phone. No other site may show the app in a frame.
 */
function policyOf(page: string): string {
  // Data between script tags is not run.
  const inline = [...page.matchAll(/<script>([^]*?)<\/script>/g)].map(
    ([, script]) => `'sha256-${createHash('sha256').update(script!).digest('base64')}'`,
  )
  return [
    `default-src 'self'`,
    ['script-src', `'self'`, `'wasm-unsafe-eval'`, ...inline].join(' '),
    `style-src 'self' 'unsafe-inline'`,
    `img-src * data: blob:`,
    `media-src * data: blob:`,
    `font-src 'self' data:`,
    `connect-src * data: blob: ws: wss:`,
    `worker-src 'self' blob:`,
    `frame-src *`,
    `frame-ancestors 'self'`,
    `object-src 'none'`,
    `base-uri 'self'`,
    `form-action 'self'`,
  ].join('; ')
}

/** The built app, read once. Only these files can be asked for, so no path leads anywhere else. */
export function openSite(folder: string) {
  const files = new Map<string, SiteFile>()
  for (const entry of readdirSync(folder, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile()) continue
    const file = join(entry.parentPath, entry.name)
    const path = file.slice(folder.length).replaceAll('\\', '/').replace(/^\/*/, '/')
    const suffix = extname(entry.name)
    const content = readFileSync(file)
    files.set(path, {
      content,
      ...(suffix === '.html' && { policy: policyOf(content.toString()) }),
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
      ...(file.policy && { 'content-security-policy': file.policy }),
    }
    if (!file.packable || !/\bbr\b/.test(accepts)) return { body: file.content, headers }
    file.packed ??= brotliCompressSync(file.content, quality)
    return { body: file.packed, headers: { ...headers, 'content-encoding': 'br', vary: 'accept-encoding' } }
  }
}
