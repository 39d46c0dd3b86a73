import { mkdirSync, writeFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { findChromium } from '../build/chromium.ts'
import { asWave, RATE } from '../src/host/browser/sound/format.ts'
import { expect, test } from './app.ts'

const TONE = 500
const heard = resolve('test-results/tone.wav')

test.use({
  launchOptions: {
    executablePath: findChromium(),
    args: [
      '--use-fake-device-for-media-stream',
      '--use-fake-ui-for-media-stream',
      '--autoplay-policy=no-user-gesture-required',
      `--use-file-for-fake-audio-capture=${heard}`,
    ],
  },
})

test.beforeAll(async () => {
  const samples = Int16Array.from(
    { length: RATE },
    (_, place) => 12_000 * Math.sin((2 * Math.PI * TONE * place) / RATE),
  )
  mkdirSync('test-results', { recursive: true })
  writeFileSync(heard, Buffer.from(await asWave(samples.buffer).arrayBuffer()))
})

test('three seconds before the microphone are three seconds of that sound, and as long when played', async ({
  page,
  stage,
}) => {
  await page.goto(stage.address)
  const { duration, frames, samples, playing } = await page.evaluate(async () => {
    const { sound } = window.stage
    const frames: ArrayBuffer[] = []
    const recording = await sound.record({ frameSize: 1280, onFrame: (frame) => frames.push(frame) })
    await new Promise((resolve) => setTimeout(resolve, 3000))
    const { duration } = await recording.stop()
    const whole = new Blob(frames)
    const begun = performance.now()
    await sound.play(URL.createObjectURL(whole))
    return {
      duration,
      frames: frames.map(({ byteLength }) => byteLength),
      samples: [...new Int16Array(await whole.arrayBuffer())],
      playing: performance.now() - begun,
    }
  })
  expect(Math.abs(duration - 3000)).toBeLessThan(300)
  expect(Math.round((samples.length / RATE) * 1000)).toBe(duration)
  expect(new Set(frames.slice(0, -1))).toEqual(new Set([1280]))
  // Later the browser takes a steady tone for noise, and makes it fainter and fainter.
  const early = samples.slice(RATE * 0.2, RATE * 0.7)
  const rises = early.filter((value, place) => value >= 0 && early[place - 1]! < 0).length
  expect(Math.abs(rises - TONE / 2)).toBeLessThan(5)
  expect(Math.abs(playing - duration)).toBeLessThan(700)
})
