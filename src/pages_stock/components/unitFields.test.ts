import { expect, test } from 'vitest'
import { typedQuantity, unitFields } from './unitFields'

const bottle = { unit: '瓶', scale: 1 }
const units = [bottle, { unit: '箱', scale: 12 }]

test.each([
  [['3', '13'], 49],
  [['', '2.'], 2],
  [['', '-'], undefined],
  [['0.5', ''], 6],
])('fields that are typed as %j come to %s', (texts, quantity) => {
  const typed = unitFields(0, units).map((field, place) => ({ ...field, text: texts[place]! }))
  expect(typedQuantity(typed)).toBe(quantity)
})

test.each([
  [30, ['2', '6']],
  [49, ['4', '1']],
  [-13, ['-1', '-1']],
  [2.5, ['', '2.5']],
  [0, ['', '']],
])('%d pieces are shown as %j', (quantity, texts) =>
  expect(unitFields(quantity, units).map(({ text }) => text)).toEqual(texts),
)
