import { resolve } from 'node:path'
import { build } from 'vite'
import { buildWhenOld } from './fresh.ts'

/** Builds the app, the stage on which the tests try the host by itself, and the page to try shared components on. */
export default async function prepare(): Promise<void> {
  await buildWhenOld()
  for (const name of ['stage', 'components']) {
    await build({
      root: `tests/${name}`,
      configFile: 'vite.config.ts',
      logLevel: 'warn',
      publicDir: resolve('public'),
      build: { outDir: resolve(`test-results/${name}`), emptyOutDir: true },
    })
  }
}
