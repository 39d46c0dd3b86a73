/*
 * Gets the site from the build step, then serves it with settings from the environment, where
 * empty ones count as unset.
 */
import { StartFault } from '../backend/database/index.ts'
import { startServer } from '../backend/server.ts'
import { buildWhenOld } from '../build/fresh.ts'

const { PORT, HOST, DATA_DIR, ADDRESS } = process.env
const site = await buildWhenOld()
const started = startServer({
  port: PORT ? Number(PORT) : undefined,
  host: HOST || undefined,
  dataFolder: DATA_DIR || 'data',
  address: ADDRESS || undefined,
  site,
})
/**
 * An expected fault ends with its message and exit code 1; anything else keeps its stack.
 */
const { address, stop } = await started.catch((error) => {
  if (!(error instanceof StartFault)) throw error
  console.error(error.message)
  process.exit(1)
})
console.info(`Quovix: ${address}`)
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => void stop().then(() => process.exit()))
