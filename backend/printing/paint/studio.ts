import { takeTurns } from './turns.ts'
import type { openPainter, ReadPicture } from './drawBoard.ts'
import type { PainterBoard } from '../../shared.ts'

/** Draws for whoever asks, one picture at a time. */
export type Draw = (caller: string, board: PainterBoard, read: ReadPicture, format?: 'jpeg' | 'png') => Promise<Buffer>

export function openStudio(folder: string): Draw {
  const inTurn = takeTurns()
  // The renderer and its typefaces are large, and few servers are ever asked for a picture.
  let painter: Promise<ReturnType<typeof openPainter>> | undefined
  const painterOnce = () => (painter ??= import('./drawBoard.ts').then((module) => module.openPainter(folder)))
  return (caller, board, read, format) => inTurn(caller, async () => (await painterOnce())(board, read, format))
}
