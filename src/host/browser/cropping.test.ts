/*
 * Checks the cropping arithmetic with a picture of 4000 by 3000 under a frame of 300 by 300. Each
 * place is first pushed back into its limits and then turned into picture pixels, so one
 * expectation covers both steps.
 */
import { expect, test } from 'vitest'
import { follow, framedPart, keepCovered, type Place } from './cropping'

const picture = { width: 4000, height: 3000 }
const frame = { width: 300, height: 300 }
const part = (place: Place) => framedPart(keepCovered(place, picture, frame), picture, frame)

// At the least scale of 0.1 the picture measures 400 by 300, which leaves 50 to spare on either
// side and nothing above or below. So x 999 becomes 50, and the left edge is 2000 - 500 - 1500 =
// 0. Scale 9 is cut to 0.5, where the frame spans 600 pixels.
test.each([
  ['starts in the middle, as large as it fits', { x: 0, y: 0, scale: 0 }, { x: 500, y: 0, width: 3000, height: 3000 }],
  ['stops at its left edge', { x: 999, y: 999, scale: 0.1 }, { x: 0, y: 0, width: 3000, height: 3000 }],
  [
    'stops at its lower right corner',
    { x: -999, y: -999, scale: 0.2 },
    { x: 2500, y: 1500, width: 1500, height: 1500 },
  ],
  ['is enlarged five times at most', { x: 0, y: 0, scale: 9 }, { x: 1700, y: 1200, width: 600, height: 600 }],
])('the picture %s', (_, place, expected) => {
  for (const [key, value] of Object.entries(part(place))) {
    expect([key, value]).toEqual([key, expect.closeTo(expected[key as 'x'], 6)])
  }
})

test('what lies under the fingers stays there', () => {
  const place = { x: 10, y: -20, scale: 0.2 }
  expect(follow(place, [{ x: 5, y: 5 }], [{ x: 25, y: 0 }])).toEqual({ x: 30, y: -25, scale: 0.2 })
  const [before, after] = [
    [
      { x: -40, y: 30 },
      { x: 40, y: 30 },
    ],
    [
      { x: -70, y: 50 },
      { x: 90, y: 50 },
    ],
  ]
  // The fingers spread from 80 to 160 apart while their middle goes from (0, 30) to (10, 50), so
  // the place becomes x 30, y -50, scale 0.4.
  const zoomed = follow(place, before!, after!)
  const under = ({ x, y, scale }: Place, finger: { x: number; y: number }) => [
    (finger.x - x) / scale,
    (finger.y - y) / scale,
  ]
  for (const finger of [0, 1]) expect(under(zoomed, after![finger]!)).toEqual(under(place, before![finger]!))
})
