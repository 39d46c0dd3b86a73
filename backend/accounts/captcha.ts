/*
 * Draws random letters and turns a text into a noisy PNG. randomLetters picks from the keys of
 * outlines, and drawCaptcha looks each letter up there again, so a text with any other character
 * makes it throw. Each letter is centred, scaled, turned, moved to its place and bent, in this
 * order, before the SVG goes to sharp.
 */
import { randomInt } from 'node:crypto'
import sharp from 'sharp'
import { outlines } from './captchaLetters.ts'

const LETTERS = Object.keys(outlines)
const WIDTH = 240
const HEIGHT = 88

/**
 * The upper end is never quite reached: between(0, 7) gives at most 6.993.
 */
const between = (low: number, high: number) => low + (randomInt(1000) / 1000) * (high - low)

export const randomLetters = (length = 4): string =>
  Array.from({ length }, () => LETTERS[randomInt(LETTERS.length)]).join('')

/** Bends everything along two waves, so that no letter keeps its shape. */
function waves() {
  const [a, b] = [between(0, 7), between(0, 7)]
  return (x: number, y: number) =>
    [x + 4 * Math.sin(y / 16 + a), y + 5 * Math.sin(x / 30 + b)].map(Math.round).join(' ')
}

/** The text as a PNG picture, for people and not for programs. */
export async function drawCaptcha(text: string): Promise<Buffer> {
  const bend = waves()
  const letters = [...text].map((letter, place) => {
    const { width, path } = outlines[letter]!
    const [turn, size] = [between(-0.3, 0.3), between(0.7, 0.86)]
    // Four letters stand around 40, 93, 146 and 199; a fifth would fall at 252, beyond the width
    // of 240.
    const [middle, height] = [40 + place * 53 + between(-4, 4), HEIGHT / 2 + between(-5, 5)]
    // Numbers are read two by two as a point, so an outline may hold only whole, absolute
    // coordinate pairs.
    return path.replace(/(-?\d+)\s*(-?\d+)/g, (_, right: string, down: string) => {
      const [x, y] = [(Number(right) - width / 2) * size, (Number(down) + 35) * size]
      return bend(middle + x * Math.cos(turn) - y * Math.sin(turn), height + x * Math.sin(turn) + y * Math.cos(turn))
    })
  })
  const strokes = Array.from({ length: 3 }, () => {
    const height = () => Math.round(between(8, HEIGHT - 8))
    return `M0 ${height()}C80 ${height()} 160 ${height()} ${WIDTH} ${height()}`
  })
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT}">
    <rect width="100%" height="100%" fill="#f2f2f2"/>
    <path d="${letters.join('')}" fill="#333"/>
    <path d="${strokes.join('')}" fill="none" stroke="#333" stroke-width="2"/>
  </svg>`
  return sharp(Buffer.from(picture)).png({ palette: true }).toBuffer()
}
