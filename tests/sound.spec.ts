/*
 * Drives recording, playback and the ordering assistant in a Chromium whose microphone is fed from
 * a wave file. The file's path goes into the launch flags when the module loads, and the tone is
 * written there before the first test opens a page. One helper wraps getUserMedia and play inside
 * the page to count live microphones and playbacks, and it has to be installed before the page is
 * opened. Another starts a local server that hands out speech tokens and the text of an order, and
 * names its addresses in the server's data folder.
 */
import { createHash } from 'node:crypto'
import { mkdirSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join, resolve } from 'node:path'
import type { Page } from '@playwright/test'
import sharp from 'sharp'
import { findChromium } from '../build/chromium.ts'
import { asWave, RATE } from '../src/host/browser/sound/format.ts'
import { expect, login, makeOwner, openPage, test, type Server } from './app.ts'
import { addGoods } from './goods.ts'
import { hold } from './touch.ts'

/**
 * Cycles per second of the test tone. It is a whole number, so one second of samples ends where
 * the wave begins and the file can be repeated without a jump.
 */
const TONE = 500
const heard = resolve('test-results/tone.wav')

// The flags replace the microphone by the file, grant the permission without a prompt and let
// sound play without a touch. Without the last one, a play call that no tap led to could be
// refused.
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
  // One second of a sine wave: at place 0 the value is 0, and after RATE / TONE samples one cycle
  // is complete. The peak of 12,000 stays well inside the 16-bit range.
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
  // Everything in this callback runs in the browser, and only plain data survives the way back.
  // That is why byte lengths and a number array are returned instead of the buffers.
  const { duration, frames, samples, playing } = await page.evaluate(async () => {
    const { sound } = window.stage
    const frames: ArrayBuffer[] = []
    const recording = await sound.record({ frameSize: 1280, onFrame: (frame) => frames.push(frame) })
    await new Promise((resolve) => setTimeout(resolve, 3000))
    const { duration } = await recording.stop()
    const whole = new Blob(frames)
    // The clock runs across the awaited play call, so the time measured is the sound's length only
    // if that promise settles when playback ends.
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
  // The reported duration must follow from the number of recorded samples, to the millisecond. The
  // line above only holds it against the clock, with 300 ms of tolerance.
  expect(Math.round((samples.length / RATE) * 1000)).toBe(duration)
  // Each frame but the last must be exactly 1280 bytes, which is 640 samples of 16 bits. The last
  // one holds whatever was left when recording stopped, so it is not checked.
  expect(new Set(frames.slice(0, -1))).toEqual(new Set([1280]))
  // Later the browser takes a steady tone for noise, and makes it fainter and fainter.
  const early = samples.slice(RATE * 0.2, RATE * 0.7)
  // Counts the steps from below zero to zero or above, one for each cycle. Half a second of 500
  // cycles gives 250, and the check allows fewer than 5 either way. At place 0 the comparison with
  // undefined is false, so the first sample never counts.
  const rises = early.filter((value, place) => value >= 0 && early[place - 1]! < 0).length
  expect(Math.abs(rises - TONE / 2)).toBeLessThan(5)
  expect(Math.abs(playing - duration)).toBeLessThan(700)
})

declare global {
  interface Window {
    microphones: MediaStreamTrack[]
    played: number
  }
}

/** Counts microphones that are on, and what is played. */
async function watchSound(page: Page): Promise<() => Promise<{ on: number; played: number }>> {
  // Runs before the page's own scripts on each load, so the app finds the wrapped functions from
  // the start. A reload sets both counters back to zero.
  await page.addInitScript(() => {
    window.microphones = []
    window.played = 0
    const { mediaDevices } = navigator
    // The browser's function refuses to run without its object, hence the bind.
    const ask = mediaDevices.getUserMedia.bind(mediaDevices)
    mediaDevices.getUserMedia = async (wanted) => {
      const stream = await ask(wanted)
      // The tracks are the very ones the app gets, so when the app stops one its readyState
      // changes here too. Nothing is taken off the list; ended tracks are filtered out when
      // counting.
      window.microphones.push(...stream.getAudioTracks())
      return stream
    }
    const { play } = HTMLMediaElement.prototype
    // Has to be a function and not an arrow, because `this` is the media element being played. The
    // count goes up with each call, whether or not playback succeeds.
    HTMLMediaElement.prototype.play = function () {
      window.played++
      return play.call(this)
    }
  })
  return () =>
    page.evaluate(() => ({
      on: window.microphones.filter(({ readyState }) => readyState === 'live').length,
      played: window.played,
    }))
}

/** Plays the services that the operator has named; answers what they are to say. */
async function playServices({ dataFolder }: Server): Promise<() => void> {
  const services = createServer((request, reply) => {
    // The body is not looked at, but it has to be drained for the request to complete.
    request.resume()
    reply.end(JSON.stringify(request.url!.startsWith('/tokens') ? { token: 'st-1' } : { text: '雪碧 3瓶' }))
  })
  // Port 0 lets the system choose a free port, which is known only once the server listens. The
  // address below must therefore wait for this.
  await new Promise<void>((listening) => services.listen(0, '127.0.0.1', listening))
  const address = `http://127.0.0.1:${(services.address() as AddressInfo).port}`
  // Tokens come from the local server, while the socket address is intercepted in the page by the
  // test that uses speech.
  const speech = { key: 'sk-1', tokenUrl: `${address}/tokens`, url: 'wss://speech.test/' }
  writeFileSync(join(dataFolder, 'operator.json'), JSON.stringify({ speech, orderReader: `${address}/read` }))
  return () => services.close()
}

test('all that is spoken reaches the speech service, and its sentences come back', async ({ page, gallery }) => {
  const end = await playServices(gallery)
  const { username } = await makeOwner(gallery)
  const sound = await watchSound(page)
  const got: Buffer[] = []
  const told: string[] = []
  // The route must be in place before the page opens its socket. As the handler never connects to
  // a server, it plays the service's side itself.
  await page.routeWebSocket(/speech\.test/, (line) => {
    const tell = (event: string, payload = {}) => line.send(JSON.stringify({ header: { event }, payload }))
    line.onMessage((message) => {
      // Binary messages are sound and are kept in the order they come; text messages are commands
      // in JSON.
      if (typeof message !== 'string') return void got.push(message)
      const { action } = JSON.parse(message).header
      told.push(action)
      // The service takes half a second to say that it is ready. What is spoken in that time must
      // be held by the page and sent later, or the hashes compared below differ.
      if (action === 'run-task') setTimeout(() => tell('task-started'), 500)
      else {
        tell('result-generated', { output: { sentence: { text: '可乐五箱。' } } })
        tell('task-finished')
      }
    })
  })
  await login(page, gallery, username)
  await openPage(page, '/components?only=speech')
  await page.getByText('开始听写').tap()
  // Waiting for a live microphone first makes the three seconds below count from the moment it can
  // hear.
  await expect.poll(async () => (await sound()).on).toBe(1)
  await page.waitForTimeout(3000)
  await page.getByText('结束听写').tap()
  await expect(page.locator('.speech-heard')).toHaveText('可乐五箱。')
  const all = Buffer.concat(got)
  await expect(page.locator('.speech-print')).toHaveText(createHash('sha256').update(all).digest('hex'))
  // One second is RATE samples of two bytes, so this asks for more than 2.5 of the 3 seconds.
  // Without it, two equal hashes of very little sound would pass.
  expect(all.length).toBeGreaterThan(2.5 * RATE * 2)
  expect(told).toEqual(['run-task', 'finish-task'])
  expect((await sound()).on).toBe(0)
  end()
})

test('the assistant plays back what was said, and listens to nobody once it is closed', async ({ page, gallery }) => {
  const sound = await watchSound(page)
  await page.goto(`${gallery.address}/#/components?only=ai-order`)
  const open = () => page.locator('.list-item', { hasText: '开单助手' }).tap()
  const speak = page.getByRole('button', { name: '长按开始说话' })
  const listening = page.getByText('请说话...')
  await open()
  await speak.tap()
  await expect(listening).toBeVisible()
  // A tap starts listening and the next tap ends it and plays the recording. Polling both numbers
  // together shows that the microphone is off by the time the playback is counted.
  await expect.poll(sound).toEqual({ on: 1, played: 0 })
  await speak.tap()
  await expect(listening).toBeHidden()
  await expect.poll(sound).toEqual({ on: 0, played: 1 })

  // Holding the button is a whole recording by itself: letting go ends it, so the count of
  // playbacks goes from 1 to 2.
  await hold(speak, 1500)
  await expect.poll(sound).toEqual({ on: 0, played: 2 })
  await expect(listening).toBeHidden()

  // From here a recording is dropped twice, by closing the sheet and by changing the tab. Neither
  // may be played, so the count has to be 2 still.
  await speak.tap()
  await expect.poll(async () => (await sound()).on).toBe(1)
  await page.getByRole('button', { name: '关闭' }).tap()
  await expect.poll(async () => (await sound()).on).toBe(0)
  await expect(page.locator('.list-item-value')).toHaveText('open close')

  await open()
  await speak.tap()
  await expect.poll(async () => (await sound()).on).toBe(1)
  await page.getByRole('tab', { name: '文 本' }).tap()
  await expect.poll(async () => (await sound()).on).toBe(0)
  await page.getByRole('tab', { name: '语 音' }).tap()
  await expect(listening).toBeHidden()
  // What was dropped has had time to be played.
  await page.waitForTimeout(500)
  // Looked at once and not polled, because a poll would be content with the first match and miss a
  // playback that comes later.
  expect(await sound()).toEqual({ on: 0, played: 2 })
  await page.getByRole('button', { name: '关闭' }).tap()

  // Whoever comes back from another app is told that he has to speak again.
  await open()
  await speak.tap()
  await expect.poll(async () => (await sound()).on).toBe(1)
  await page.evaluate(() => {
    for (const state of ['hidden', 'visible']) {
      // The property must be configurable, or the second round could not define it again. The app
      // sees the page hidden and visible again within one task.
      Object.defineProperty(document, 'visibilityState', { value: state, configurable: true })
      document.dispatchEvent(new Event('visibilitychange'))
    }
  })
  await expect(page.getByText('录音被中断，请重试')).toBeVisible()
  await expect.poll(async () => (await sound()).on).toBe(0)
  await page.getByRole('button', { name: '关闭' }).tap()

  await page.evaluate(() => {
    // This also replaces the counting wrapper, so the number of live microphones says nothing from
    // here on.
    navigator.mediaDevices.getUserMedia = () => Promise.reject(new DOMException('', 'NotAllowedError'))
  })
  await open()
  await speak.tap()
  await expect(page.getByText('无法使用麦克风，请在浏览器设置中允许后重试')).toBeVisible()
  await expect(listening).toBeHidden()
})

test('the assistant reads an order from the clipboard and from a photo', async ({ page, gallery, context }) => {
  const end = await playServices(gallery)
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  const owner = await makeOwner(gallery)
  const cola = await addGoods(owner, { name: '可口可乐 330ml', price: '3' })
  await login(page, gallery, owner.username)
  await openPage(page, '/components?only=ai-order')
  await page.locator('.list-item', { hasText: '开单助手' }).tap()
  await page.getByRole('tab', { name: '文 本' }).tap()
  const box = page.getByLabel('下单内容')
  const read = page.getByRole('button', { name: '开始识别' })
  await read.tap()
  await expect(page.getByText('请复制粘贴下单内容')).toBeVisible()
  await page.evaluate(() => navigator.clipboard.writeText('  可乐330ml 5箱 \n'))
  // The second click must not paste the text twice, and the pause gives it time to do so. The
  // blanks and the line break around the copied text are expected to be gone.
  await page.getByRole('button', { name: '粘贴' }).dblclick()
  await page.waitForTimeout(300)
  await expect(box).toHaveValue('可乐330ml 5箱')
  await read.tap()
  const line = { text: '可乐330ml 5箱', name: '可乐330ml', quantity: 5, unit: '箱', goods_id: cola }
  await expect(box).toHaveValue(JSON.stringify({ code: 0, message: '', data: { goods: [line] } }, null, 2))
  const found = await box.inputValue()
  // The box now holds an answer and no order text. Reading it again must leave it as it is.
  await read.tap()
  await page.waitForTimeout(500)
  await expect(box).toHaveValue(found)
  await page.getByRole('button', { name: '清除' }).tap()
  await expect(box).toHaveValue('')

  // On a slow line people go on: the first answer comes last.
  let arrive = () => {}
  // The executor runs at once, so `arrive` is already the resolver when the route below is set.
  // With `times: 1` only the first request waits; the second passes and is answered first.
  const late = new Promise<void>((done) => (arrive = done))
  await page.route('**/call/tessel-common', (route) => late.then(() => route.continue()), { times: 1 })
  await box.fill('红牛 2箱')
  await read.tap()
  await box.fill('芬达 4箱')
  await read.tap()
  await expect(box).toHaveValue(/"name": "芬达"/)
  await page.waitForTimeout(500)
  await page.getByRole('button', { name: '清除' }).tap()
  // The wait is set up before the request is let go, otherwise a quick response could be missed.
  // The late answer must not fill a box that was cleared since.
  const answered = page.waitForResponse('**/call/tessel-common')
  arrive()
  await (await answered).finished()
  await page.waitForTimeout(200)
  await expect(box).toHaveValue('')

  await page.getByRole('tab', { name: '图 片' }).tap()
  const photo = sharp({ create: { width: 900, height: 1600, channels: 3, background: '#eee' } })
  const buffer = await photo.jpeg().toBuffer()
  async function choosePhoto(buffer: Buffer) {
    // The chooser opens during the tap, so listening for it has to begin before.
    const chooser = page.waitForEvent('filechooser')
    await page.getByRole('button', { name: '从相册选' }).tap()
    await (await chooser).setFiles({ name: 'order.jpg', mimeType: 'image/jpeg', buffer })
  }
  await choosePhoto(buffer)
  await expect(page.getByAltText('单据')).toBeVisible()
  const height = (selector: string) => page.locator(selector).evaluate((element) => element.clientHeight)
  expect(await height('.assistant-photo img')).toBe(await height('.assistant-photo'))
  // The picture is plain grey; the goods come from the local server's text, 雪碧 3瓶.
  await expect(box).toHaveValue(/"name": "雪碧",\s+"quantity": 3/)

  // What was typed while a photo is read is read alone, and the photo's goods stay as they are.
  let answerPhoto = () => {}
  const held = new Promise<void>((done) => (answerPhoto = done))
  await page.route('**/call/tessel-common', (route) => held.then(() => route.continue()), { times: 1 })
  await choosePhoto(buffer)
  await expect(page.getByText('识别中...')).toBeVisible()
  await page.getByRole('tab', { name: '文 本' }).tap()
  await box.tap()
  await page.keyboard.type('可乐330ml')
  answerPhoto()
  // Three keys at 200 ms each, so that the photo's answer can arrive in the middle of the typing.
  // The box must then hold the whole typed line, followed by the answer.
  await page.keyboard.type(' 5箱', { delay: 200 })
  await expect(box).toHaveValue(/^可乐330ml 5箱\n\{[^]*"name": "雪碧"/)
  await page.keyboard.type('，')
  await expect(box).toHaveValue(/^可乐330ml 5箱，\n\{/)
  await read.tap()
  await expect(box).toHaveValue(new RegExp(`"goods_id": "${cola}"[^]*"name": "雪碧"`))
  // Two names and no more: the typed line became one, and the photo's goods were neither read
  // again nor doubled.
  expect((await box.inputValue()).match(/"name"/g)).toHaveLength(2)

  // Closing ends the reading, and what would be said of it.
  await page.route('**/call/tessel-common', (route) => setTimeout(() => route.abort(), 1000), { times: 2 })
  await page.getByRole('tab', { name: '图 片' }).tap()
  await choosePhoto(buffer)
  await expect(page.getByText('识别中...')).toBeVisible()
  await page.getByRole('button', { name: '关闭' }).tap()
  await expect(page.getByText('识别中...')).toBeHidden()
  // The requests fail one second after they are made. Five seconds leave room for a second attempt
  // to fail as well, and no network message may appear for a closed sheet.
  await page.waitForTimeout(5000)
  await expect(page.getByText(/网络/)).toBeHidden()
  await page.locator('.list-item', { hasText: '开单助手' }).tap()

  // The first 100 bytes of the JPEG cannot be opened as a picture, which has to be told apart from
  // the failed upload further down.
  await choosePhoto(buffer.subarray(0, 100))
  await expect(page.getByText('图片无法打开，请换一张')).toBeVisible()
  await expect(page.getByAltText('单据')).toBeHidden()
  await box.fill('芬达 4箱')
  await context.setOffline(true)
  await choosePhoto(buffer)
  await expect(page.getByText('图片上传失败，请检查网络后重试')).toBeVisible()
  await expect(box).toHaveValue('芬达 4箱')
  end()
})
