/*
 * Checks that typed words find their spec values, with longer values matched before those they
 * contain.
 */
import { expect, test } from 'vitest'
import { saidSpecs } from './skus'

const specs = [
  { name: '颜色', values: ['红', '酒红'] },
  { name: '尺码', values: ['L', 'XL', '1/2寸'] },
]

// Leftover words such as 加长 make isWhole false, though both values are found.
test.each([
  ['酒红/XL', '酒红/XL', true],
  ['ＸＬ，酒红', '酒红/XL', true],
  ['红l', '红/L', true],
  ['酒红 1/2寸', '酒红/1/2寸', true],
  ['酒红', '酒红/', false],
  ['红 XL 加长', '红/XL', false],
  ['大码', '/', false],
  ['', '/', false],
])('%j says %j', (text, values, isWhole) => {
  const said = saidSpecs(specs, text)
  expect([said.values.join('/'), said.isWhole]).toEqual([values, isWhole])
})
