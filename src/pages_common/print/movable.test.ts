/*
 * Checks the limits of dragging and zooming with worked numbers.
 */
import { expect, test } from 'vitest'
import { boundPlace, centredPlace, fittingScale } from './movable'

// With 50 px to spare, 300 in 400 may lie from -50 to 150, and 800 from -450 to 50.
test.each([
  ['narrower than its window, it stays inside', 400, 300, [-500, -50], [80, 80], [500, 150]],
  ['wider, it covers the window', 400, 800, [-900, -450], [-200, -200], [500, 50]],
])('%s', (_, area, content, ...moves) => {
  for (const [wanted, place] of moves) expect(boundPlace(wanted!, area, content, 50)).toBe(place)
})

// 360 / (500 + 20) = 0.692; then (360 - 346) / 2 leaves 7.
test.each([
  [360, 500, 0.692, 7],
  [360, 300, 1, 30],
])('a window of %d px shows the whole width of %d', (area, content, scale, left) => {
  expect(fittingScale(area, content)).toBeCloseTo(scale, 3)
  expect(Math.round(centredPlace(area, content, fittingScale(area, content)))).toBe(left)
})
