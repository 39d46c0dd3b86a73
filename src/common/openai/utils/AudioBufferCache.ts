export function joinBuffers(buffers: ArrayBuffer[]): ArrayBuffer {
  const whole = new Uint8Array(buffers.reduce((sum, { byteLength }) => sum + byteLength, 0))
  let place = 0
  for (const buffer of buffers) {
    whole.set(new Uint8Array(buffer), place)
    place += buffer.byteLength
  }
  return whole.buffer
}

/** Holds sound between the recorder and whoever wants it, first in, first out. */
export class AudioBufferCache {
  private buffers: ArrayBuffer[] = []
  private totalBytes = 0

  get status() {
    return { length: this.buffers.length, totalBytes: this.totalBytes }
  }
  push(buffer: ArrayBuffer): void {
    this.buffers.push(buffer)
    this.totalBytes += buffer.byteLength
  }
  shift(): ArrayBuffer | null {
    const oldest = this.buffers.shift() ?? null
    this.totalBytes -= oldest?.byteLength ?? 0
    return oldest
  }
  /** All that is there, in one piece. */
  takeAll(): ArrayBuffer {
    const all = joinBuffers(this.buffers)
    this.clear()
    return all
  }
  clear(): void {
    this.buffers = []
    this.totalBytes = 0
  }
}
