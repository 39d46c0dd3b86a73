/*
 * Feeds the barcode scanner from a fake camera whose picture is drawn here. Before the tests run,
 * CODE is turned into black and white modules, drawn as SVG bars, made into a JPEG and written to
 * the path that Chromium is told to use as its camera. The tests then scan it by a direct call, on
 * the component page where goods are chosen, and on the order form. A scan finds goods only if
 * they were added with CODE, since the film shows nothing else.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { resolve } from 'node:path'
import sharp from 'sharp'
import { findChromium } from '../build/chromium.ts'
import { expect, login, makeOwner, openPage, test } from './app.ts'
import { addGoods } from './goods.ts'
import { centre } from './touch.ts'

const CODE = '6901234567892'
/** Each worker has its own: one that is written meanwhile shows nothing. */
const film = resolve(`test-results/scan-${process.env.TEST_PARALLEL_INDEX}.mjpeg`)

test.use({
  permissions: ['camera'],
  launchOptions: {
    executablePath: findChromium(),
    args: [
      '--use-fake-device-for-media-stream',
      '--use-fake-ui-for-media-stream',
      `--use-file-for-fake-video-capture=${film}`,
    ],
  },
})

/** The black and white modules of an EAN-13 code. */
function modules(code: string): string {
  const left = [
    '0001101',
    '0011001',
    '0010011',
    '0111101',
    '0100011',
    '0110001',
    '0101111',
    '0111011',
    '0110111',
    '0001011',
  ]
  const invert = (bits: string) => bits.replace(/./g, (bit) => (bit === '1' ? '0' : '1'))
  // The mirrored form is the inverted digit read backwards: '0001101' for 0 becomes '1110010' and
  // then '0100111'.
  const mirror = (bits: string) => [...invert(bits)].reverse().join('')
  // The first digit has no bars of its own. It shows in which of the next six digits are mirrored:
  // for 6 the pattern is LGGGLL, so in CODE the digits 9, 3 and 4 stay plain while 0, 1 and 2 are
  // mirrored.
  const order = ['LLLLLL', 'LLGLGG', 'LLGGLG', 'LLGGGL', 'LGLLGG', 'LGGLLG', 'LGGGLL', 'LGLGLG', 'LGLGGL', 'LGGLGL'][
    Number(code[0])
  ]!
  const digit = (index: number) => left[Number(code[index])]!
  const first = [...order].map((kind, index) => (kind === 'L' ? digit(index + 1) : mirror(digit(index + 1))))
  const second = [7, 8, 9, 10, 11, 12].map((index) => invert(digit(index)))
  // The guards and digits add up to 3 + 42 + 5 + 42 + 3 = 95 modules.
  return ['101', ...first, '01010', ...second, '101'].join('')
}

test.beforeAll(async () => {
  // 95 modules of 3.3 take 313.5 of the 640 units of width, from 165 to 478.5, which leaves white
  // on both sides of the code.
  const bars = [...modules(CODE)].map((bit, index) =>
    bit === '1' ? `<rect x="${165 + index * 3.3}" y="140" width="3.3" height="200"/>` : '',
  )
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="640" height="480"><rect width="640" height="480" fill="#fff"/>${bars.join('')}</svg>`
  const frame = await sharp(Buffer.from(picture)).jpeg().toBuffer()
  mkdirSync('test-results', { recursive: true })
  // The film is the same JPEG thirty times, end to end, so any frame the scanner takes holds the
  // whole code.
  writeFileSync(film, Buffer.concat(Array.from({ length: 30 }, () => frame)))
})

test('the scanner reads a barcode from the camera', async ({ page, stage }) => {
  await page.goto(stage.address)
  expect(await page.evaluate(() => window.stage.codes.scan())).toEqual({ text: CODE, codeType: 'ean_13' })
  await expect(page.locator('.scanner')).toHaveCount(0)
})

test('a scanned goods comes to the form at the price of the customer, a crate in its own unit', async ({
  page,
  gallery,
}) => {
  const owner = await makeOwner(gallery)
  const pan = await addGoods(owner, { name: '炒锅', price: '88', code: CODE })
  await login(page, gallery, owner.username)
  await openPage(page, '/components?only=goods-selecter')
  const scan = page.locator('.list-item', { hasText: '扫码添加' })
  await scan.tap()
  // 88 yuan are 8800 in hundredths, and the customer pays nine tenths of that: 7920. The list must
  // hold exactly these two entries.
  await expect(page.locator('.received')).toHaveText(['scan', '炒锅 1个 7920'])

  // The pan has to go first, so that the code leads to the crate alone.
  await owner.call('goodsv2/index/deleteGoods', { goodsId: pan })
  const prices = { market_price: '', bid_price: '', min_price: '' } as const
  const row = { name: '', skus: [], ...prices }
  await addGoods(owner, {
    name: '啤酒',
    price: '5',
    unit_list: [
      { unit: '瓶', scale: 1 },
      { unit: '箱', scale: 12 },
    ],
    sku_datas: [
      { ...row, unit: '瓶', scale: 1, price: '5' },
      { ...row, unit: '箱', scale: 12, price: '55', code: CODE },
    ],
  })
  // Goods with several units ask for a confirmation before they are handed over; the pan did not.
  // The crate is 5500 × 0.9 = 4950, not twelve times the bottle.
  await scan.tap()
  await page.getByRole('button', { name: '确认选择' }).tap()
  await expect(page.locator('.received')).toHaveText(['scan', '啤酒 1箱 4950'])
})

test('the same goods scanned again at once counts once more', async ({ page, server }) => {
  const owner = await makeOwner(server)
  await addGoods(owner, { name: '炒锅', price: '88', code: CODE })
  await login(page, server, owner.username)
  await openPage(page, '/pages_sales/orders/orders-create')
  // The place is measured once and tapped by coordinates, which waits for nothing, so the second
  // scan starts as soon as the first scanner has closed.
  const { x, y } = await centre(page.getByRole('button', { name: '扫码', exact: true }).filter({ visible: true }))
  for (const count of ['1', '2']) {
    await page.touchscreen.tap(x, y)
    // The scanner must be seen open first; otherwise the count of 0 below would already hold
    // before it had appeared.
    await expect(page.locator('.scanner')).toHaveCount(1)
    await expect(page.locator('.scanner')).toHaveCount(0)
    if (count === '2') await expect(page.locator('[data-column="goods_cnt"]').first()).toHaveText('2')
  }
})
