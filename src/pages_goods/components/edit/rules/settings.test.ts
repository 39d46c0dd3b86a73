/*
 * Checks the rules for units, specs, packing plans and price rows by calling them directly with
 * small literal inputs. Scales and amounts often come in as text, the way they are typed, so the
 * cases pin down both what is refused and how accepted text turns into numbers or price text. The
 * price cases build their rows with one shared helper, and some feed the result of one rule into
 * the next, so the order of their steps matters.
 */
import { describe, expect, test } from 'vitest'
import { checkPacks, toGoodsPacks } from './packs'
import {
  evenPrices,
  findWrongRows,
  wrongPrice,
  linkPrice,
  rowsByScale,
  splitRows,
  toUnitRows,
  type Sku,
} from './prices'
import { countCombinations } from '@/common/goodsUtils'
import { checkSpecs } from './specs'
import { checkUnits, toGoodsUnits } from './units'

const bottle = { unit: '瓶', scale: 1 }
const crate = { unit: '箱', scale: 12, unit_desc: '(=12瓶)' }
/**
 * The scale is derived from the unit so that it agrees with `bottle` and `crate`; a row for
 * another unit gets 1 unless `more` overrides it.
 */
const sku = (unit: string, price: string, more: Partial<Sku> = {}): Sku => ({
  unit,
  scale: unit === '箱' ? 12 : 1,
  price,
  market_price: '',
  bid_price: '',
  min_price: '',
  ...more,
})
/**
 * A missing name reads as '', so rows built here compare equal to those that get an empty name
 * from `newSku`.
 */
const read = (rows: Sku[]) => rows.map(({ unit, name, price }) => [unit, name ?? '', price])

test('units carry what they hold, as typed', () => {
  const typed = [bottle, { unit: '箱', scale: '12' }, { unit: '只', scale: '1' }]
  expect(toGoodsUnits(typed)).toEqual([bottle, crate, { unit: '只', scale: 1 }])
})

test.each([
  [[{ unit: '', scale: 1 }], { message: '单位必需设置', row: 0 }],
  [[bottle, { unit: '箱', scale: '' }], { message: '换算关系必需设置', row: 1 }],
  [[bottle, { unit: '箱', scale: '1.2.3' }], { message: '换算关系必需设置', row: 1 }],
  [[bottle, { unit: '箱', scale: '-12' }], { message: '换算关系必需设置', row: 1 }],
  [[bottle, { unit: '箱', scale: '12.5' }], undefined],
])('units %j', (rows, fault) => expect(checkUnits(rows)).toEqual(fault))

test('specs count their combinations and need values', () => {
  const spec = (count: number) => ({ name: '规格', values: Array.from({ length: count }, (_, index) => `${index}`) })
  expect(countCombinations([spec(7), spec(7), spec(6)])).toBe(294)
  // A dimension without values makes the product 0, which is below any limit, so `checkSpecs` has
  // to test for empty values itself.
  expect(countCombinations([spec(7), spec(0)])).toBe(0)
  expect(checkSpecs([spec(1), spec(0)])).toBe('每个规格下至少填写一个具体规格')
  expect(checkSpecs([spec(1)])).toBe('')
})

test('packing plans', () => {
  const plan = { name: '大箱', pack_unit: '箱', unit: '瓶', value: '24', desc: '' }
  expect(toGoodsPacks([plan])).toEqual([{ ...plan, value: 24, desc: '1箱=24瓶' }])
  expect(checkPacks([plan, { ...plan, name: '' }])).toEqual({ message: '包装名称必需设置', row: 1 })
  expect(checkPacks([{ ...plan, value: '0' }])).toEqual({ message: '包装数量必需设置', row: 0 })
})

describe('prices of units and combinations', () => {
  const colours = [{ name: '颜色', values: ['红', '蓝'] }]

  test('another unit starts with the prices of the base unit times its scale', () => {
    const [row] = rowsByScale([sku('瓶', '1.5', { sku_id: 'a', name: '红', min_price: '1.234', code: '690' })], crate)
    expect(row).toMatchObject({ unit: '箱', scale: 12, name: '红', price: '18.00', min_price: '14.808', code: '' })
    expect(row).not.toHaveProperty('sku_id')
  })

  test('splitting and merging touch the rows of one unit only', () => {
    const rows = [sku('瓶', '5'), sku('箱', '60')]
    const split = splitRows(rows, bottle, colours, true)
    expect(read(split)).toEqual([
      ['箱', '', '60'],
      ['瓶', '红', ''],
      ['瓶', '蓝', ''],
    ])
    // The crate row passes through untouched and so has no zsort; the bottle rows take their place
    // among the combinations.
    expect(split.map(({ zsort }) => zsort)).toEqual([undefined, 0, 1])
    const merged = splitRows(split, bottle, colours, false)
    expect(read(merged)).toEqual([
      ['箱', '', '60'],
      ['瓶', '', ''],
    ])
    // The 5 went with the unnamed bottle row at the first split, so splitting again starts from
    // empty prices and gives the same rows.
    expect(read(splitRows(merged, bottle, colours, true))).toEqual(read(split))
  })

  test.each([
    [{ price: '' }, 'price'],
    [{ price: '0' }, 'price'],
    [{ price: '1.2.3' }, 'price'],
    [{ price: '5', min_price: '-' }, 'min_price'],
    [{ price: '5', bid_price: '-1' }, 'bid_price'],
    [{ price: '5', market_price: '6' }, undefined],
  ])('of %j the %s is wrong', (prices, wrong) => expect(wrongPrice(sku('瓶', '', prices))).toBe(wrong))

  test('wrong rows are named by unit and place', () => {
    // Places count from 0 within each unit: the third row is the second 瓶, hence 瓶_1.
    expect(findWrongRows([sku('瓶', '5'), sku('箱', ''), sku('瓶', '-')])).toEqual(['箱_0', '瓶_1'])
  })

  test('prices for all rows at once', () => {
    expect(evenPrices(sku('瓶', '10'))).toEqual({ price: '10.00', market_price: '', bid_price: '', min_price: '' })
  })

  test('a price follows in the other units', () => {
    const rows = toUnitRows([bottle, { unit: '盒', scale: 6 }, { unit: '箱', scale: 24 }], [sku('瓶', '')])
    rows[0]!.price = '2'
    linkPrice(rows, rows[0]!, 'price')
    expect(rows.map(({ price }) => price)).toEqual(['2', '12.00', '48.00'])
    // A trailing dot still reads as 2: 2 / 24 gives 0.083 and 2 * 6 / 24 gives 0.50, while the
    // typed text stays as it is.
    rows[2]!.price = '2.'
    linkPrice(rows, rows[2]!, 'price')
    expect(rows.map(({ price }) => price)).toEqual(['0.083', '0.50', '2.'])
    // A lone minus is no number yet, so the other rows keep their last prices.
    rows[0]!.price = '-'
    linkPrice(rows, rows[0]!, 'price')
    expect(rows[1]!.price).toBe('0.50')
  })
})
