/*
 * Carries data between the app and the network, and turns content into local addresses that the
 * rest of the app can show or fetch. Downloads are read piece by piece to report progress and then
 * become such an address. Only a failed request throws; an HTTP error such as 404 comes back as an
 * ordinary result with its status.
 */
import type { Files, Net } from '../contract'
import { fileName, localFile, save } from './pictures'

async function fetchWhole(address: string, onProgress?: (percent: number) => void) {
  const response = await fetch(address)
  // A missing header gives 0, and then no progress is reported at all.
  const total = Number(response.headers.get('content-length'))
  const parts: Uint8Array<ArrayBuffer>[] = []
  let loaded = 0
  const reader = response.body!.getReader()
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    parts.push(part.value)
    loaded += part.value.length
    // A packed reply is longer than it says.
    if (total) onProgress?.(Math.min(100, Math.round((loaded / total) * 100)))
  }
  // The type goes along because a Blob made from bare bytes has none.
  return { status: response.status, content: new Blob(parts, { type: response.headers.get('content-type') ?? '' }) }
}

export const net: Net = {
  socket(address, { protocols, onOpen, onMessage, onError, onClose }) {
    const socket = new WebSocket(address, protocols)
    socket.binaryType = 'arraybuffer'
    socket.onopen = () => onOpen?.()
    socket.onmessage = ({ data }) => onMessage?.(data)
    socket.onerror = () => onError?.()
    socket.onclose = () => onClose?.()
    return {
      // What is sent before the socket opens or after it closes is dropped without an error, so
      // callers wait for onOpen.
      send: (data) => void (socket.readyState === WebSocket.OPEN && socket.send(data)),
      close: () => socket.close(),
    }
  },
  async download(address, { onProgress } = {}) {
    try {
      const { status, content } = await fetchWhole(address, onProgress)
      return { status, path: localFile(content, fileName(address)) }
    } catch (error) {
      console.warn(address, error)
      throw { message: 'request:fail 下载失败，请检查网络后重试' }
    }
  },
  async post(address, data) {
    try {
      const headers = { 'content-type': 'application/json' }
      const reply = await fetch(address, { method: 'POST', body: JSON.stringify(data), headers, credentials: 'omit' })
      // An empty reply or one that is not JSON gives an undefined body, and the status still
      // reaches the caller.
      return { status: reply.status, body: await reply.json().catch(() => undefined) }
    } catch (error) {
      console.warn(address, error)
      throw { message: 'request:fail 网络连接失败，请检查网络后重试' }
    }
  },
}

export const files: Files = {
  write: async (content, name) => localFile(new Blob([content]), name),
  /** A browser opens no program: the file goes among the downloads, where a tap opens it. */
  open: save,
}
