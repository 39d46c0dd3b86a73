/*
 * Starts the backend on the port after the app's, 8261 by default, then a Vite server that hands
 * five path prefixes on to it; a taken port is an error.
 */
import { createServer } from 'vite'
import { startServer } from '../backend/server.ts'

/** App with live reload on PORT, its backend beside it. */
const port = Number(process.env.PORT) || 8260
const backend = await startServer({
  port: port + 1,
  dataFolder: process.env.DATA_DIR || 'data',
  address: `http://localhost:${port}`,
})
const proxy = Object.fromEntries(
  ['/call', '/upload', '/file', '/qv-app', '/api/'].map((path) => [path, backend.address]),
)
const app = await createServer({ server: { port, strictPort: true, proxy } })
await app.listen()
app.printUrls()
