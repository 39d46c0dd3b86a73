/*
 * Takes a board from a phone, checks it, has it drawn and keeps the JPEG, then answers with an
 * address under which the last route serves it. Two further routes list the operator's typefaces
 * and hand out whole font files. The last route's pattern also matches the paths of those two, so
 * it has to stay behind them.
 */
import { readFile } from 'node:fs/promises'
import { Hono, type Context } from 'hono'
import { FILE_PATH, readObject } from '../../envelope.ts'
import type { Gate } from '../../gate.ts'
import { Refusal } from '../../refuse.ts'
import { checkBoard } from './checkBoard.ts'
import { findOwnFonts, readFont } from './fontFiles.ts'
import { openKeeping } from './keeping.ts'
import type { Draw } from './studio.ts'

/** An order of 600 lines. */
const MOST_BOARD = 2 * 1024 * 1024
/**
 * Pictures that come within the board itself. SVG is left out, so a board with one is refused.
 */
const PICTURE = /^data:image\/(png|jpeg|webp);base64,/

interface Surroundings {
  folder: string
  draw: Draw
  gate: Gate
  findFile(path: string): Promise<{ path: string } | undefined>
  originOf(context: Context): string
  clientOf(context: Context): string
}

/**
 * Draws the boards of phones that cannot do it themselves. Whoever asks needs no login, so he gets little: one drawing at a
 * time, and no picture but those that anybody can open here.
 */
export function paintRoutes({ folder, draw, gate, findFile, originOf, clientOf }: Surroundings) {
  const { keep, find } = openKeeping(folder)
  // Looked up once: a typeface laid there later is offered after a restart.
  const own = findOwnFonts(folder)

  return new Hono()
    .post('/build', gate(MOST_BOARD, '单据过大，无法生成图片'), async (context) => {
      const files = originOf(context) + FILE_PATH
      const body = readObject(await context.req.text())
      try {
        const board = checkBoard(body?.boardData, (address) => address.startsWith(files) || PICTURE.test(address))
        const picture = await draw(clientOf(context), board, async (address) => {
          // Leaves the path below FILE_PATH, without its query: "a%20b.png?v=1" after the prefix
          // becomes "a b.png". A file that isn't found gives undefined, and its place in the
          // picture stays empty.
          const path = decodeURIComponent(address.slice(files.length).split('?')[0]!)
          const file = await findFile(path)
          return file && readFile(file.path)
        })
        return context.json({ data: `${originOf(context)}/api/paint/${await keep(picture)}` })
      } catch (error) {
        // A refusal's message is meant for whoever asked. Other errors go to the log, and the
        // phone gets a general sentence.
        if (error instanceof Refusal) return context.json({ message: error.message }, 400)
        console.error('paint', error)
        return context.json({ message: '图片生成失败，请稍后再试' }, 500)
      }
    })
    .get('/fonts', (context) => context.json([...own.keys()]))
    .get('/font/:name', async (context) => {
      const font = await readFont(context.req.param('name'), own)
      if (!font) return context.text('not found', 404)
      return context.body(new Uint8Array(font.content), 200, {
        'content-type': font.type,
        'cache-control': 'public, max-age=86400',
        'access-control-allow-origin': '*',
      })
    })
    .get('/:name/:title?', async (context) => {
      // The title is the name under which phones save the picture.
      const picture = await find(context.req.param('name'))
      if (!picture) return context.text('not found', 404)
      return context.body(new Uint8Array(picture), 200, {
        'content-type': 'image/jpeg',
        'x-content-type-options': 'nosniff',
        'cache-control': 'private, max-age=86400',
        'access-control-allow-origin': '*',
      })
    })
}
