/*
 * Runs a small socket.io server on this machine and hands out one object to steer and read it.
 * Tests set isAwake and fault between prints, and the socket handlers look at them anew for each
 * message, so a change works on open connections too.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { Server } from 'socket.io'

/** Plays the relay, and behind it the print assistant of the computer PC01 with its two printers. */
export async function playRelay(prefix = 'zhygnjqktl-') {
  const relay = {
    url: '',
    /** Whether the assistant runs. */
    isAwake: true,
    /** What it says of the next print. */
    fault: '',
    printed: [] as Record<string, any>[],
    start: () => Promise.resolve(),
    stop: () => Promise.resolve(),
  }
  const printers = [{ name: 'HP LaserJet' }, { name: 'EPSON LQ-630K', isDefault: true, clientId: 'c1' }]
  let port = 0
  // The first start takes any free port and remembers it, so a later start has the same address.
  // Each start also replaces stop, which then closes the server just started.
  relay.start = async () => {
    const server = createServer()
    const io = new Server(server, { transports: ['websocket'] })
    io.use((socket, next) => {
      const { client, token } = socket.handshake.query
      next(client === 'webapp' && String(token).startsWith(prefix) ? undefined : new Error('denied'))
    })
    io.on('connection', (socket) => {
      const isHere = () => relay.isAwake && socket.handshake.query.token === `${prefix}PC01`
      socket.on('getPrinterList', () => isHere() && socket.emit('printerList', printers))
      socket.on('news', (job) => {
        // A fault answers for the job, which is not recorded.
        if (relay.fault) return socket.emit('error', relay.fault)
        if (isHere()) relay.printed.push(job)
      })
    })
    await new Promise<void>((ready) => server.listen(port, 'localhost', ready))
    port = (server.address() as AddressInfo).port
    relay.url = `ws://localhost:${port}`
    relay.stop = async () => void (await io.close())
  }
  await relay.start()
  return relay
}
