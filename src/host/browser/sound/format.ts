/** How all sound is recorded: samples a second, of 16 bit, on one channel. */
export const RATE = 16_000
const SAMPLE_BYTES = 2

/** How long so many bytes of sound are, in ms. */
export const durationOf = (bytes: number): number => Math.round((bytes / SAMPLE_BYTES / RATE) * 1000)

/**
 * Turns what a microphone hears, at any rate, into samples of ours. It is given part after part and goes on where it
 * has ended, so that no click is heard between them.
 */
export function resampler(rate: number): (part: Float32Array) => Int16Array {
  const step = rate / RATE
  /** Where the next sample lies, counted from the first of the coming part; the last of the part before is -1. */
  let place = 0
  let before = 0
  return (part) => {
    const samples: number[] = []
    for (; place < part.length - 1; place += step) {
      const left = Math.floor(place)
      const from = left < 0 ? before : part[left]!
      const value = from + (part[left + 1]! - from) * (place - left)
      samples.push(Math.round(Math.max(-1, Math.min(1, value)) * 0x7fff))
    }
    place -= part.length
    before = part.at(-1) ?? before
    return Int16Array.from(samples)
  }
}

/** Bare samples with the header that players need. What has one stays as it is. */
export function asWave(content: ArrayBuffer): Blob {
  const isWave = String.fromCharCode(...new Uint8Array(content, 0, Math.min(4, content.byteLength))) === 'RIFF'
  if (isWave) return new Blob([content])
  const header = new DataView(new ArrayBuffer(44))
  const text = (place: number, letters: string) =>
    [...letters].forEach((letter, index) => header.setUint8(place + index, letter.charCodeAt(0)))
  text(0, 'RIFF')
  header.setUint32(4, 36 + content.byteLength, true)
  text(8, 'WAVEfmt ')
  header.setUint32(16, 16, true)
  header.setUint16(20, 1, true)
  header.setUint16(22, 1, true)
  header.setUint32(24, RATE, true)
  header.setUint32(28, RATE * SAMPLE_BYTES, true)
  header.setUint16(32, SAMPLE_BYTES, true)
  header.setUint16(34, SAMPLE_BYTES * 8, true)
  text(36, 'data')
  header.setUint32(40, content.byteLength, true)
  return new Blob([header, content], { type: 'audio/wav' })
}
