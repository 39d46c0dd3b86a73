import { readdirSync } from 'node:fs'
import type { Plugin } from 'vite'
import { pageTable } from '../src/common/pageTable.ts'

const source = new URL('../src/', import.meta.url)

/** A page that the table lacks could never be opened: the build says so instead of the user. */
export function pageFiles(): Plugin {
  return {
    name: 'page-files',
    buildStart() {
      const files = readdirSync(source, { recursive: true, encoding: 'utf8' }).map((file) => file.replaceAll('\\', '/'))
      const pages = files.filter((file) => /^pages.*\.vue$/.test(file) && !file.includes('/components/'))
      const missing = pages.map((file) => file.slice(0, -'.vue'.length)).filter((route) => !(route in pageTable))
      if (missing.length) this.error(`src/common/pageTable.ts lacks ${missing.join(', ')}`)
    },
  }
}
