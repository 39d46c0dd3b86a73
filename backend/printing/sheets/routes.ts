/*
 * Reads a document and the sheet it is wanted on, lays it out as one board a page, has each drawn
 * as PNG and answers with their addresses in page order. The second route serves the kept pages,
 * at full size or small. Drawing goes through the same kind of turns as other pictures, and a page
 * stays for as long as openKeeping lets it.
 */
import { Hono, type Context } from 'hono'
import sharp from 'sharp'
import { readObject } from '../../envelope.ts'
import type { Gate } from '../../gate.ts'
import { Refusal, refuse } from '../../refuse.ts'
import { sheetPages } from '../../shared.ts'
import { openKeeping } from '../paint/keeping.ts'
import type { Draw } from '../paint/studio.ts'
import { readSheet } from './readSheet.ts'

const MOST_DOCUMENT = 1024 * 1024
const MOST_PAGES = 60
/** Wide enough to tell sheets apart. */
const SMALL = 400

interface Surroundings {
  folder: string
  draw: Draw
  gate: Gate
  originOf(context: Context): string
  clientOf(context: Context): string
}

/** Draws documents on full sheets, for printers that take pictures. Nobody needs a login, so nothing is read but what was sent. */
export function sheetRoutes({ folder, draw, gate, originOf, clientOf }: Surroundings) {
  // A folder of its own, so pages and painted pictures don't push each other out.
  const { keep, find } = openKeeping(folder, 'printed', 'png')

  return new Hono()
    .post('/build', gate(MOST_DOCUMENT, '单据过大，无法生成'), async (context) => {
      try {
        const { sheet, document } = readSheet(readObject(await context.req.text()))
        const boards = sheetPages(document, sheet)
        // Checked before the first page is drawn, so a document that is too long costs no drawing.
        if (boards.length > MOST_PAGES) refuse(`单据超过${MOST_PAGES}页，请选择更大的纸张`)
        const pages: { imgUrl: string }[] = []
        // One page after another: a caller may have 24 drawings waiting, so 60 pages asked for at
        // once would be refused.
        for (const board of boards) {
          // Pictures that a board names are answered with undefined, so none is fetched.
          const page = await draw(clientOf(context), board, async () => undefined, 'png')
          // Black on white needs few shades: a page comes to a tenth, and letters keep their edges.
          const small = await sharp(page).grayscale().png({ palette: true, colours: 16 }).toBuffer()
          pages.push({ imgUrl: `${originOf(context)}/api/print/${await keep(small)}` })
        }
        return context.json({ data: pages })
      } catch (error) {
        if (error instanceof Refusal) return context.json({ message: error.message }, 400)
        console.error('print', error)
        return context.json({ message: '货单生成失败，请稍后再试' }, 500)
      }
    })
    .get('/:name', async (context) => {
      const page = await find(context.req.param('name'))
      if (!page) return context.text('not found', 404)
      // Whatever value is given counts, even "0"; an empty one doesn't. The small page is made
      // anew for each request and not kept.
      const isSmall = !!context.req.query('thumb')
      const content = isSmall ? await sharp(page).resize({ width: SMALL }).png().toBuffer() : page
      return context.body(new Uint8Array(content), 200, {
        'content-type': 'image/png',
        'x-content-type-options': 'nosniff',
        'cache-control': 'private, max-age=86400',
      })
    })
}
