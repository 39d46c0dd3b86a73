import { startServer } from '../backend/server.ts'
import { buildWhenOld } from '../build/fresh.ts'

const { PORT, HOST, DATA_DIR, ADDRESS } = process.env
const site = await buildWhenOld()
const { address, stop } = await startServer({
  port: Number(PORT) || undefined,
  host: HOST || undefined,
  dataFolder: DATA_DIR || 'data',
  address: ADDRESS || undefined,
  site,
})
console.info(`Quovix: ${address}`)
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => void stop().then(() => process.exit()))
