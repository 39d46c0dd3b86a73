import { expect, test } from 'vitest'
import { coloursOf } from './colours'

test.each([
  // What can be read stays as the trader wants it; all else moves away from its ground.
  ['#c42c40', '#c42c40 #f9eaec', '#dc808c #3d282b'],
  ['#0a4', '#007f33 #e6f7ec', '#26b760 #22392b'],
  ['#ffee00', '#7f7700 #fffde6', '#ffee00 #454322'],
  ['#fff', '#737373 #ffffff', '#ffffff #454545'],
  ['#000', '#000000 #e6e6e6', '#8c8c8c #222222'],
  ['red', 'var(--ui-stock) var(--ui-stock-tint)', 'var(--ui-stock) var(--ui-stock-tint)'],
])('a shop of %s is painted in %s, in the dark in %s', (wanted, ...expected) => {
  const painted = [false, true].map((isDark) => Object.values(coloursOf(wanted, isDark)).join(' '))
  expect(painted).toEqual(expected)
})
