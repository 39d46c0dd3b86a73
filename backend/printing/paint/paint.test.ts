/*
 * Sends boards over HTTP to a real server on a temporary data folder, fetches the picture that
 * comes back and judges it by its pixels. The tests share that one server, started before the
 * first and stopped after the last, and small helpers that wrap views into a board and post it.
 * Refusals are read from the status and message instead. The test of a company's own templates
 * uses a backend of its own and calls it without HTTP.
 */
import { copyFileSync, mkdtempSync, rmSync } from 'node:fs'
import { createRequire } from 'node:module'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { ordersDataFormatter } from '../../../src/paper/document.ts'
import { drawCode } from '../../files/drawCode.ts'
import { startServer } from '../../server.ts'
import { PAINTER_TEMPLATES } from '../../shared.ts'
import { testBackend } from '../../testing.ts'
import { FONT_FILES } from './fontFiles.ts'
import { saveOwnTemplates } from './templates.ts'

const dataFolder = mkdtempSync(join(tmpdir(), 'quovix-'))
let server: Awaited<ReturnType<typeof startServer>>
/**
 * A typeface that is installed anyway stands in for the operator's own: its file is copied under
 * one of the names that findOwnFonts looks for.
 */
const font = createRequire(import.meta.url).resolve(FONT_FILES.LingHaiLiShu!)
beforeAll(async () => {
  // Must come before the server starts, as paintRoutes looks for the operator's typefaces once,
  // when it is set up.
  copyFileSync(font, join(dataFolder, 'YiPinCXT.woff2'))
  server = await startServer({ port: 0, dataFolder })
})
afterAll(async () => {
  await server.stop()
  rmSync(dataFolder, { recursive: true, force: true })
})

const text = { type: 'text', text: '可乐<script>', css: { fontSize: '20px' } }
const board = (...views: object[]) => ({ name: 'root', css: { width: '400px' }, views })
/**
 * Answers status and JSON in one object, for drawings and refusals alike. With undefined,
 * JSON.stringify drops the key, so the body sent is {}.
 */
async function paint(boardData: unknown) {
  const body = JSON.stringify({ boardData })
  const reply = await fetch(`${server.address}/api/paint/build?v=2`, { method: 'POST', body })
  return { status: reply.status, ...(await reply.json()) } as { status: number; data?: string; message?: string }
}

/** What a text looks like. */
async function draw(text: string, css: object = {}) {
  // The white ground is the same for each text, so two results are equal strings exactly when the
  // JPEGs are equal byte for byte. Comparisons below rest on the same board giving the same bytes
  // each time.
  const { data } = await paint(board({ type: 'text', text, css: { background: '#fff', ...css } }))
  return Buffer.from(await (await fetch(data!)).arrayBuffer()).toString('base64')
}

test('a board becomes a JPEG of twice its size; a picture that is not there leaves a gap', async () => {
  // This address belongs to the server itself, so the board is accepted and the file is missed
  // only when it is drawn. The copy with an empty src must not spoil the board either.
  const missing = { type: 'image', src: `${server.address}/file/none.png`, css: { width: '50px', height: '50px' } }
  const { data } = await paint(board({ type: 'view', css: {}, views: [text, missing, { ...missing, src: '' }] }))
  const reply = await fetch(data!)
  expect(reply.headers.get('content-type')).toBe('image/jpeg')
  expect(await sharp(Buffer.from(await reply.arrayBuffer())).metadata()).toMatchObject({ format: 'jpeg', width: 800 })
})

test('a document’s own code comes back as a picture; drawings that are programs are not run, whatever they call themselves', async () => {
  const css = { width: '200px', height: '200px' }
  const drawn = async (...views: object[]) => {
    const { data } = await paint(board({ type: 'view', css: { background: '#fff' }, views }))
    return sharp(Buffer.from(await (await fetch(data!)).arrayBuffer())).stats()
  }
  const code = drawCode('https://example.com/#/orders')
  const { channels } = await drawn({ type: 'image', src: code, css })
  // Black and white both occur, so the code was really drawn: the ground alone would give a
  // minimum of 255.
  expect(channels[0]).toMatchObject({ min: 0, max: 255 })

  const program = Buffer.from(
    '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><rect width="9" height="9"/></svg>',
  )
  const as = (kind: string) => ({ type: 'image', src: `data:image/${kind};base64,${program.toString('base64')}`, css })
  // The label svg+xml is not among those that PICTURE in routes.ts lets through. Under the label
  // png the same bytes pass that check, but the black square must not appear: the minimum stays
  // 255.
  expect(await paint(board(as('svg+xml')))).toMatchObject({ status: 400 })
  expect((await drawn(as('png'))).channels[0]).toMatchObject({ min: 255 })
})

test('a typeface that the operator has laid there is offered to phones, and used here', async () => {
  const ask = (path: string) => fetch(`${server.address}/api/paint/${path}`)
  // The list holds what lies in the folder. LingHaiLiShu can be fetched as well but is not listed.
  expect(await (await ask('fonts')).json()).toEqual(['YiPinCXT'])
  expect((await ask('font/YiPinCXT')).headers.get('content-type')).toBe('font/woff2')
  // A name that is neither an own typeface nor in FONT_FILES is never made into a path, so other
  // files of the folder cannot be asked for.
  expect((await ask('font/operator')).status).toBe(404)
  expect(await draw('可乐', { fontFamily: 'YiPinCXT' })).not.toBe(await draw('可乐'))
})

test('rare characters are drawn, and one that no typeface has leaves a blank beside its neighbours', async () => {
  const rare = await draw('王䶮定制')
  // The gap is an ideographic space, U+3000, as wide as a Chinese character. It is what
  // typefaces.ts puts in place of a character that it doesn't know, so the picture with the
  // unknown one must equal this one exactly.
  const blank = await draw('王　定制')
  expect(rare).not.toBe(blank)
  expect(await draw('王𰻞定制')).toBe(blank)
  expect(await draw('Φ20★③')).not.toBe(await draw('　20★③'))
})

test('a long picture is drawn smaller, and ends where its content does', async () => {
  const lines = Array.from({ length: 300 }, () => ({
    ...{ type: 'view', views: [] },
    css: { height: '130px', borderBottom: '1px solid black', background: '#fff' },
  }))
  // 300 lines of 130px are 39,000px, or 78,000 at twice the size. A JPEG's side ends at 65,535, so
  // the scale has to drop and the width falls below 800.
  const { data } = await paint(board({ type: 'view', css: { background: '#fff', padding: '9px' }, views: lines }))
  const picture = sharp(Buffer.from(await (await fetch(data!)).arrayBuffer()))
  const { width, height } = await picture.metadata()
  expect(width).toBeLessThan(800)
  const end = await picture
    .extract({ left: 0, top: height - 4, width, height: 4 })
    .raw()
    .toBuffer()
  // The last four rows lie in the white padding, below the black border of the last line. 240
  // rather than 255 leaves room for the losses of JPEG.
  expect(Math.min(...end)).toBeGreaterThan(240)
})

test.each(['default', 'simple', 'bhTempl'])('a picture with “%s” ends after the signatures', async (template) => {
  // Signatures are solid black squares, so one that was cut off at the lower edge would darken the
  // last 40 rows.
  const ink = { create: { width: 100, height: 100, channels: 3, background: 'black' } } as const
  const src = `data:image/png;base64,${(await sharp(ink).png().toBuffer()).toString('base64')}`
  const orders = { orders_date: 0, create_signurl: src, signature_url: src }
  const order = ordersDataFormatter.formatOrders('sales', { company: {}, orders })
  const { data } = await paint(PAINTER_TEMPLATES[template]!.build(order).data)
  const picture = sharp(Buffer.from(await (await fetch(data!)).arrayBuffer()))
  const { width, height } = await picture.metadata()
  const end = await picture
    .extract({ left: 0, top: height - 40, width, height: 40 })
    .raw()
    .toBuffer()
  // At 800 wide, 40 rows of three channels are 96,000 values, too many to rely on as arguments of
  // one call. The set leaves at most 256.
  expect(Math.min(...new Set(end))).toBeGreaterThan(240)
})

/**
 * Wraps the text into as many views as depth says; 0 gives the bare text.
 */
const nested = (depth: number): object => (depth ? { type: 'view', css: {}, views: [nested(depth - 1)] } : text)
// Each board has to be turned down with 400 and a message, not fail with 500. The 50 boxes are
// 4000px each but 200,000px together, so it is their sum that matters there.
test.each([
  ['a picture elsewhere', board({ type: 'image', src: 'http://169.254.169.254/latest', css: {} })],
  ['a file of the server', board({ type: 'image', src: 'file:///etc/passwd', css: {} })],
  ['an address among the styles', board({ ...text, css: { background: 'url(http://10.0.0.1/)' } })],
  ['views without end', board(nested(200))],
  ['a picture as large as a house', board({ ...text, css: { height: '99999px' } })],
  [
    'many high boxes',
    board(...Array.from({ length: 50 }, () => ({ ...text, css: { display: 'block', height: '4000px' } }))),
  ],
  ['something else', board({ type: 'script', text: '1' })],
  ['nothing', undefined],
])('%s is refused', async (_, sent) => expect(await paint(sent)).toEqual({ status: 400, message: expect.any(String) }))

test('two megabytes are the most', async () => {
  // The text alone is 2 MiB, so the JSON around it takes the body over MOST_BOARD. The status is
  // 413, unlike the 400 of a board that was read and refused.
  expect((await paint(board({ ...text, text: 'x'.repeat(2 * 1024 * 1024) }))).status).toBe(413)
})

test('a company lays documents out with templates of its own, and no other company does', async () => {
  using backend = testBackend()
  const [owner, stranger] = [await backend.owner(), await backend.owner()]
  const entry = { name: '大字', template: 'large', type: 'sales', imgUrl: '' } as const
  const panel = { elements: [{ type: 'text', field: 'bizInfo.name' }] }
  saveOwnTemplates(backend.db, owner.company, [{ ...entry, panel }])
  // Token and company are passed apart, so that a test can pair one user's token with another's
  // company.
  const ask = async ({ token, company: companyId }: typeof owner, action: string, data: object) =>
    (await backend.call({ name: 'tessel-painter', envelope: { action, data, companyId }, token, requestId: '' })).body
  const data = { bizInfo: { name: '惠民超市' }, company: {}, ordersDetail: {}, themeSet: {} }
  const query = { template: 'large', data, options: {} }

  // The entry comes back without its panel: the list tells what is offered, not how it is laid
  // out.
  expect(await ask(owner, 'getTemplates', { ordersType: 'sales' })).toEqual({ errCode: 0, data: [entry] })
  expect(await ask(owner, 'getTemplates', { ordersType: 'purchase' })).toEqual({ errCode: 0, data: [] })
  const built = await ask(owner, 'build', query)
  expect(built).toMatchObject({ errCode: 0, data: { name: 'root', views: [{ views: [{ text: '惠民超市' }] }] } })
  // Templates of its own do not hide the built-in ones from a company.
  expect(await ask(owner, 'build', { ...query, template: 'refundDefault' })).toMatchObject({ errCode: 0 })
  expect(await ask(stranger, 'build', query)).toMatchObject({
    errCode: 'refused',
    message: expect.stringContaining('没有这个模板'),
  })
  // Naming the owner's company is not enough: the stranger's token doesn't belong to it, and the
  // call fails before any template is looked up.
  expect(await ask({ ...stranger, company: owner.company }, 'build', query)).toMatchObject({
    errCode: 'uni-id-company-auth-failed',
  })
  expect(await ask(owner, 'getFontInfo', { fontName: 'LingHaiLiShu' })).toMatchObject({
    url: expect.stringContaining('/font/LingHaiLiShu'),
  })
  // Each plain object inherits a property of this name, so a lookup that didn't ask for own
  // properties would find something.
  expect(await ask(owner, 'getFontInfo', { fontName: 'constructor' })).toMatchObject({ errCode: 'refused' })
})
