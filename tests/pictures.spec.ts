/*
 * Checks the picture fields of the gallery from the choice of a file to the stored image. A large
 * sideways photo is generated, handed to the file chooser and uploaded; the tests then fetch the
 * result and compare its size and the colours at certain places. As each quarter of the photo has
 * its own colour, those places tell whether it was turned or cropped rightly. What the fields
 * report is read as JSON from the page's output element.
 */
import { writeFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import sharp from 'sharp'
import { expect, login, makeOwner, openPage, test } from './app.ts'

/** A photo of 12 megapixels in four colours, taken with the phone turned: its file lies on its side. */
async function photo(): Promise<Buffer> {
  // Rows of two: red and lime above, blue and yellow below. It is lime because CSS green reaches
  // only 128 and would stay under the threshold of 140 in colours().
  const quarters = ['red', 'lime', 'blue', 'yellow'].map(
    (colour, index) =>
      `<rect x="${(index % 2) * 2000}" y="${index < 2 ? 0 : 1500}" width="2000" height="1500" fill="${colour}"/>`,
  )
  // Plain areas would compress to very little. The grain makes the JPEG exceed 2 MB, and at about
  // 20 it is too weak to lift a dark channel over 140.
  const noise = { type: 'gaussian', mean: 20, sigma: 20 } as const
  const grain = sharp({ create: { width: 1000, height: 750, channels: 3, background: 'black', noise } })
  // Orientation 6 asks viewers for a quarter turn clockwise. The pixels lie as 4000 x 3000, the
  // upright picture is 3000 x 4000 with blue and red above, yellow and green below.
  return sharp(
    Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" width="4000" height="3000">${quarters.join('')}</svg>`),
  )
    .composite([{ input: await grain.png().toBuffer(), tile: true, blend: 'add' }])
    .withMetadata({ orientation: 6 })
    .jpeg({ quality: 95 })
    .toBuffer()
}

/** Which of red, green, blue and yellow a place of a picture shows; places are shares of its size. */
async function colours(content: Buffer, places: [number, number][]) {
  // The raw pixels are read as they are stored, with no turn applied, so a picture that is upright
  // merely by its orientation tag would fail.
  const { data, info } = await sharp(content).raw().toBuffer({ resolveWithObject: true })
  return places.map(([x, y]) => {
    // Position of the first channel of a pixel. In 1200 x 1600 with 3 channels, the place [0.9,
    // 0.1] is column 1079 of row 160: (160 * 1200 + 1079) * 3 = 579,237. The minus 1 keeps a share
    // of 1 inside the picture.
    const at = (Math.round(y * (info.height - 1)) * info.width + Math.round(x * (info.width - 1))) * info.channels
    const [red, green, blue] = [0, 1, 2].map((channel) => data[at + channel]! > 140)
    return red && green ? 'yellow' : red ? 'red' : green ? 'green' : blue ? 'blue' : 'none'
  })
}

/** Chooses files of these names and contents from the album. */
async function choose(page: Page, field: string, files: Record<string, Buffer>) {
  const paths = Object.entries(files).map(([name, content]) => {
    const path = test.info().outputPath(name)
    writeFileSync(path, content)
    return path
  })
  await page.locator(`${field} .upload-add`).tap()
  // The wait for the chooser has to be running before the tap that opens it.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.getByText('从相册选择').tap()])
  await chooser.setFiles(paths)
  return chooser
}

test('pictures are made small, uploaded upright one by one, and removed; what is none is named and left out', async ({
  page,
  gallery,
}) => {
  const owner = await makeOwner(gallery)
  await login(page, gallery, owner.username)
  await openPage(page, '/components?only=pictures')
  // The first element collects the reports of this field, each one the full list of its pictures
  // at that moment.
  const reports = async (): Promise<{ url: string }[][]> => JSON.parse((await page.locator('output').textContent())!)[0]
  const large = await photo()
  // 2,097,152 bytes are 2 MB. The photo has to be above this, or the test would not show that it
  // is made smaller before the limit applies.
  expect(large.length).toBeGreaterThan(2_097_152)

  await choose(page, '.goods', { '货架.jpg': large, '说明.jpg': Buffer.from('no picture'), '柜台.jpg': large })
  await expect(page.getByText('仅支持上传图片或视频')).toBeVisible()
  // Two reports, of one and then two pictures: the uploads come in turn, and the text file between
  // them adds none.
  await expect.poll(async () => (await reports()).map((list) => list.length)).toEqual([1, 2])
  const [{ url }] = (await reports())[0] as [{ url: string }]
  expect(url).toContain(`/file/cloud-file/${owner.company}/goods/`)
  const stored = Buffer.from(await (await fetch(url)).arrayBuffer())
  // 3000 x 4000 shrinks by 0.4 to 1200 x 1600, with the sides already exchanged.
  expect(await sharp(stored).metadata()).toMatchObject({ width: 1200, height: 1600 })
  const corners: [number, number][] = [
    [0.1, 0.1],
    [0.9, 0.1],
    [0.1, 0.9],
    [0.9, 0.9],
  ]
  expect(await colours(stored, corners)).toEqual(['blue', 'red', 'yellow', 'green'])

  // One place is left: one file at most, and none that is too large even so.
  const chooser = await choose(page, '.goods', { '坏.jpg': Buffer.alloc(2_097_153) })
  expect(chooser.isMultiple()).toBe(false)
  await expect(page.getByText('文件大小不能超过2M')).toBeVisible()
  // From the choice on no form is saved without it, however long a slow phone takes to make it small.
  await page.evaluate(() => {
    // Holds back the browser's image encoder until the page gets a "go-on" event, which stands in
    // for a slow phone. The original function is kept and called with the same canvas and
    // arguments.
    const { toBlob } = HTMLCanvasElement.prototype
    HTMLCanvasElement.prototype.toBlob = function (...drawing) {
      document.addEventListener('go-on', () => toBlob.apply(this, drawing), { once: true })
    }
  })
  await choose(page, '.goods', { '门头.jpg': large })
  await expect(page.getByText('上传中')).toBeVisible()
  await page.waitForTimeout(500)
  await page.evaluate(() => document.dispatchEvent(new Event('go-on')))
  // The third picture fills the field, so the button for adding disappears.
  await expect(page.locator('.goods .upload-add')).toHaveCount(0)

  await page.locator('.goods').getByLabel('图片2').tap()
  await expect(page.locator('.van-image-preview__index')).toHaveText('2 / 3')
  const touch = await page.context().newCDPSession(page)
  // A long press is built from raw touch events, with 700 ms between touching and letting go,
  // because a tap ends at once.
  await touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: 195, y: 420 }] })
  await page.waitForTimeout(700)
  await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  const save = page.getByRole('menuitem', { name: '保存图片' })
  const [download] = await Promise.all([page.waitForEvent('download'), save.tap()])
  // The saved file has to be the second picture, the one that was opened, and not the first of the
  // list.
  expect((await reports()).at(-1)![1]!.url).toContain(download.suggestedFilename())
  await expect(page.locator('.van-image-preview')).toBeHidden()
  await page.locator('.goods').getByLabel('删除图片').first().tap()
  await expect.poll(async () => (await reports()).at(-1)).toEqual((await reports()).at(-2)!.slice(1))
  await expect(page.locator('.goods .upload-add')).toBeVisible()
})

test('a picture is cropped with the fingers to the wanted shape', async ({ page, gallery }) => {
  const owner = await makeOwner(gallery)
  await login(page, gallery, owner.username)
  await openPage(page, '/components?only=pictures')
  await choose(page, '.logo', { '招牌.jpg': await photo() })
  const cropper = page.getByRole('dialog', { name: '裁剪图片' })
  await expect(cropper).toBeVisible()

  // Until the dialog has been drawn, the browser takes two fingers for its own zoom.
  await page.screenshot()
  const touch = await page.context().newCDPSession(page)
  /** Two fingers, given by their distance and the height of both. */
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', width = 0, y = 0) =>
    touch.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: type === 'touchEnd' ? [] : [195 - width / 2, 195 + width / 2].map((x, id) => ({ x, y, id })),
    })
  // Twice as large, then far down: the upper edge of the photo stops at the frame.
  await send('touchStart', 80, 420)
  // The distance grows from 80 to 160 in eight moves, which doubles the photo. Then both fingers
  // go down 420 pixels, from 420 to 840, at an unchanged distance.
  for (let step = 1; step <= 8; step++) await send('touchMove', 80 + step * 10, 420)
  for (let step = 1; step <= 30; step++) await send('touchMove', 160, 420 + step * 14)
  await send('touchEnd')
  await cropper.getByRole('button', { name: '确定' }).tap()

  // For this field the second element of the output is the list of pictures itself, so its first
  // entry is the logo.
  const logo = async () => JSON.parse((await page.locator('output').textContent())!)[1][0]
  await expect.poll(logo).toMatchObject({ type: 'image/jpeg' })
  const stored = Buffer.from(await (await fetch((await logo()).url)).arrayBuffer())
  expect(await sharp(stored).metadata()).toMatchObject({ width: 600, height: 300 })
  // Blue and red are the upper half of the upright photo. Had the crop stayed in the middle, the
  // lower right place would be green.
  expect(
    await colours(stored, [
      [0.1, 0.1],
      [0.9, 0.9],
    ]),
  ).toEqual(['blue', 'red'])
  await expect(page.locator('.logo .upload-add')).toHaveCount(0)
})
