import { expect, test } from 'vitest'
import { piecesIn as piecesOnPhone } from '../src/common/exact.ts'
import { piecesIn } from './exact.ts'

// A piece more on one side than on the other, and a form is refused whose figures look right.
test('phone and backend find the same pieces in parts of boxes', () => {
  const cases: [scale: number, count: number, pieces: number][] = [
    [12, 0.917, 11],
    [24, 0.334, 8],
    [24, -0.333, -8],
    [12.5, 0.639, 8],
    [12.5, 0.5, 6.25],
    [1, 38.207, 38.207],
  ]
  for (const [scale, count, pieces] of cases) {
    const both = [piecesOnPhone(scale, count), piecesIn(scale * 1000, Math.round(count * 1000)) / 1000]
    expect(both, `${count} of ${scale}`).toEqual([pieces, pieces])
  }
})
