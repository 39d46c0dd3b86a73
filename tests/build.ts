import { resolve } from 'node:path'
import { build } from 'vite'
import { buildWhenOld } from '../build/fresh.ts'

/** Builds the app, and the stage on which the tests try the host and the components by themselves. */
export default async function prepare(): Promise<void> {
  await buildWhenOld()
  await build({
    root: 'tests/stage',
    configFile: 'vite.config.ts',
    logLevel: 'warn',
    publicDir: false,
    build: { outDir: resolve('test-results/stage'), emptyOutDir: true },
  })
}
