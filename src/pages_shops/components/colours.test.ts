import { expect, test } from 'vitest'
import { coloursOf } from './colours'

test.each([
  // What can be seen stays as the trader wants it.
  ['#ff6a6c', '#ff6a6c #1f1f1f', '#ff6a6c #1f1f1f'],
  ['#0a4', '#00aa44 #1f1f1f', '#00aa44 #1f1f1f'],
  ['#c42c40', '#c42c40 #ffffff', '#c42c40 #ffffff'],
  ['red', '#ff6a6c #1f1f1f', '#ff6a6c #1f1f1f'],
  // What is lost on its ground moves away from it.
  ['#ffee00', '#e5d600 #1f1f1f', '#ffee00 #1f1f1f'],
  ['#fff', '#cccccc #1f1f1f', '#ffffff #1f1f1f'],
  ['#123456', '#123456 #ffffff', '#4d6780 #ffffff'],
  ['#000', '#000000 #ffffff', '#666666 #ffffff'],
])('a shop of %s is painted and written on in %s, in the dark in %s', (wanted, ...expected) => {
  const painted = [false, true].map((isDark) => coloursOf(wanted, isDark))
  expect(painted.map((colours) => `${colours['--shop']} ${colours['--on-shop']}`)).toEqual(expected)
  expect(painted.map((colours) => colours['--ui-mark'])).toEqual(painted.map((colours) => colours['--shop']))
})
