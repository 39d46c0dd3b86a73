/*
 * Sends a computed tone through the resampler in small parts and expects the same tone at 16 kHz,
 * then checks that bare bytes gain an exact 44-byte header once only.
 */
import { expect, test } from 'vitest'
import { asWave, resampler } from './format'

/** A tone of 440 Hz that lasts a second, heard in parts as a browser hands them over. */
function hear(rate: number): number[] {
  const resample = resampler(rate)
  const heard: number[] = []
  for (let start = 0; start < rate; start += 128) {
    const part = Float32Array.from({ length: 128 }, (_, place) =>
      Math.sin((2 * Math.PI * 440 * (start + place)) / rate),
    )
    heard.push(...resample(part))
  }
  // At 16,000 Hz the 125 parts give 15,999 samples, as the last one waits for a right neighbour;
  // other rates give a few more, so all are cut to one length.
  return heard.slice(0, 15_990)
}

test.each([8000, 16_000, 44_100, 48_000])('sound heard at %d Hz keeps its length and tone', (rate) => {
  const heard = hear(rate)
  expect(heard).toHaveLength(15_990)
  const wrong = heard.map((value, place) => Math.abs(value / 0x7fff - Math.sin((2 * Math.PI * 440 * place) / 16_000)))
  expect(Math.max(...wrong)).toBeLessThan(0.02)
})

test('players get a header before bare samples, and other files as they are', async () => {
  const samples = Uint8Array.of(1, 2, 3, 4)
  const wave = Buffer.from(await asWave(samples.buffer).arrayBuffer())
  expect(wave.subarray(0, 44).toString('hex')).toBe(
    '524946462800000057415645666d74201000000001000100803e0000007d0000020010006461746104000000',
  )
  expect([...wave.subarray(44)]).toEqual([...samples])
  // These bytes now begin with RIFF, so no second header may be added.
  const again = await asWave(new Uint8Array(wave).buffer).arrayBuffer()
  expect(Buffer.from(again)).toEqual(wave)
})
