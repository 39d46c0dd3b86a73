/*
 * Pins down how a goods form and its saved record turn into each other, and what a change of
 * units, specs or prices does to the price rows. The form holds prices as yuan texts and the
 * record holds them in cents, with an empty text for a price that is not set. The `apply…`
 * functions change the form they are given, so a test builds its own form and reads it afterwards.
 * The later tests deal with linked prices, where a larger unit follows the base unit as long as
 * its price is the base price times the scale.
 */
import { describe, expect, test } from 'vitest'
import type { GoodsForm, GoodsSku, YuanText } from '@/records/goods'
import { getPriceTitle, scalePrice, validatForm } from '@/common/goodsUtils'
import {
  applySkus,
  applySpecs,
  applyTypedPrices,
  applyTypedUnit,
  applyUnits,
  getPostData,
  goodsToForm,
  newGoodsForm,
} from './form'
import { dropLoose, markLinks, typePrice } from './links'
import { splitRows } from './prices'

/**
 * Only 箱 gets scale 12; `more` is spread last and can override any field.
 */
const sku = (unit: string, price: string, more: Partial<GoodsSku<YuanText>> = {}): GoodsSku<YuanText> => ({
  unit,
  scale: unit === '箱' ? 12 : 1,
  price,
  market_price: '',
  bid_price: '',
  min_price: '',
  ...more,
})
const piece = { unit: '个', scale: 1 }
const crate = { unit: '箱', scale: 12, unit_desc: '(=12个)' }
/**
 * The defaults have a name and a unit but no price, so a case that has to pass validation must add
 * one.
 */
const form = (fields: Partial<GoodsForm>): GoodsForm => ({ ...newGoodsForm(), name: '皮球', unit: '个', ...fields })
const colours = { name: '颜色', values: ['红', '蓝'] }
const sizes = { name: '尺码', values: ['S', 'M'] }
/**
 * The first unit listed is taken as the base unit, so the order of the arguments matters.
 */
const units = (...listUnit: { unit: string; scale: number; unit_desc?: string }[]) => ({
  baseUnit: listUnit[0]!.unit,
  listUnit,
  salesUnit: '',
  purchaseUnit: '',
  stockUnit: '',
})
const read = (rows: { unit: string; name?: string; price: unknown; scale: number }[]) =>
  rows.map(({ unit, name, price, scale }) => [unit, name ?? '', price, scale])

describe('form to record', () => {
  test('a name, a unit and a price make a whole goods', () => {
    // The unit is trimmed and 12.5 yuan becomes 1250 cents, while a price left empty stays empty
    // instead of turning into 0.
    const data = getPostData(form({ unit: ' 个 ', price: '12.5' }))
    expect(data).toMatchObject({ unit: '个', unit_list: [piece], price: 1250, market_price: '', price_title: '' })
    expect(data.sku_datas).toMatchObject([{ unit: '个', scale: 1, price: 1250, bid_price: '' }])
    expect(validatForm(data)).toBe('')
  })

  test('with specs the prices of the goods are those of the first row of the base unit, empty ones too', () => {
    // The typed 15.00 gives way to the 5 yuan of the 个 row, whose empty market price wins too. The
    // title is worked out again from the rows, so the old "5 ~ 90" is lost, and the base unit
    // moves to the front.
    const data = getPostData(
      form({
        unit_list: [piece, crate],
        spec_list: [colours],
        price: '15.00',
        market_price: '15.00',
        sku_datas: [sku('箱', '60'), sku('个', '5', { name: '蓝' })],
        price_title: '5 ~ 90',
      }),
    )
    expect(data).toMatchObject({ price: 500, market_price: '', price_title: '5 ~ 60' })
    expect(data.sku_datas.map(({ unit }) => unit)).toEqual(['个', '箱'])
  })

  // Each case spoils one thing in a form that is otherwise valid at price 1. The last two bring a
  // price row, so that unpriced specs are not what is reported.
  test.each<[string, Partial<GoodsForm>]>([
    ['请填写商品名称', { name: ' ' }],
    ['请填写商品单位', { unit: ' ' }],
    ['商品批发价不能为负数', { price: '-1' }],
    ['请检查商品价格数据，批发价格必需设置', { price: '' }],
    ['请检查商品价格数据，批发价格必需设置', { price: '1.2.3' }],
    ['请检查商品价格数据，批发价格必需设置', { unit_list: [piece, crate], sku_datas: [sku('箱', '0')] }],
    ['请检查商品价格数据，零售价必需是不小于零的数字', { market_price: '-' }],
    ['保质期和预警天数必需是数字', { bn_period: '1.2.3', bn_warning: '30' }],
    ['多规格价格未设置', { spec_list: [colours] }],
    ['单位已存在，禁止重复添加', { unit_list: [piece, piece] }],
    ['最多允许设置三个规格', { spec_list: [colours, sizes, colours, sizes], sku_datas: [sku('个', '1')] }],
    ['规格值重复，禁止重复添加', { spec_list: [{ name: '色', values: ['红', '红'] }], sku_datas: [sku('个', '1')] }],
  ])('%s', (message, fields) => expect(validatForm(getPostData(form({ price: '1', ...fields })))).toBe(message))

  test('tracing and shelf life', () => {
    // Serial numbers together with batches give trace type 3, batches alone give 2. A negative
    // shelf life loses its sign, an empty one stays empty.
    const data = getPostData(form({ sn_trace: true, bn_trace: true, bn_period: '-30' }))
    expect(data).toMatchObject({ trace_type: 3, bn_period: 30, bn_warning: 0 })
    expect(getPostData(form({ bn_trace: true, bn_period: '' }))).toMatchObject({ trace_type: 2, bn_period: '' })
  })
})

describe('record to form', () => {
  test('prices turn into yuan, 0 into an empty field', () => {
    // Cents keep their fraction: 1234.5 is shown as 12.345. The record has no price rows, so one
    // is made from the prices of the goods.
    const loaded = goodsToForm({ _id: 'x', unit: '个', price: 1234.5, bid_price: 0, unit_list: [piece] })
    expect(loaded).toMatchObject({ price: '12.345', bid_price: '', market_price: '', sku_diff_price: false })
    expect(loaded.sku_datas).toMatchObject([{ unit: '个', scale: 1, price: '12.345' }])
    expect(loaded).not.toHaveProperty('_id')
  })

  test('an older record has its units and rows in one list', () => {
    const prices = { price: 500, market_price: 0, bid_price: 0, min_price: 0 }
    const older = [
      { unit: '个', scale: 1, ...prices },
      { unit: '箱', scale: 12, ...prices, price: 6000 },
    ] as const
    // `unit_prices` supplies both the unit list and the rows. The crate counts as priced apart
    // although 60.00 is exactly 12 times 5.00.
    const loaded = goodsToForm({ unit: '个', unit_prices: [...older] })
    expect(loaded.unit_list).toEqual([piece, { unit: '箱', scale: 12 }])
    expect(loaded).toMatchObject({ unit_desc: '个/(箱=12个)', sku_diff_price: true })
    expect(read(loaded.sku_datas)).toEqual([
      ['个', '', '5.00', 1],
      ['箱', '', '60.00', 12],
    ])
  })
})

// Prices are compared as numbers, so "5" and "5.00" are one price and 5 comes before 60. An empty
// price counts as 0.
test.each([
  [[], ''],
  [['5', '5.00'], '5'],
  [['60', '5'], '5 ~ 60'],
  [['', '12.5'], '0 ~ 12.5'],
])('the title of %j is "%s"', (prices, title) => expect(getPriceTitle(prices.map((price) => ({ price })))).toBe(title))

// 333.3 × 1.5 is 499.95, which is rounded to 500; an empty price stays empty whatever the scale.
test.each([
  [12.5, 12, 150],
  [333.3, 1.5, 500],
  ['' as const, 12, ''],
])('%s cents for one are %s times as much', (price, scale, result) => expect(scalePrice(price, scale)).toBe(result))

describe('a change of units', () => {
  const goods = () =>
    form({
      unit_list: [piece, crate],
      sku_datas: [sku('个', '5', { sku_id: 'a' }), sku('箱', '60', { sku_id: 'b' })],
      price_title: '5 ~ 60',
      sales_unit: '箱',
      pack_list: [{ name: '托', pack_unit: '托', unit: '箱', value: 2, desc: '1托=2箱' }],
    })

  test('a renamed base unit takes its rows along, and a new scale reaches them', () => {
    const changed = goods()
    const dozen = { unit: '箱', scale: 24, unit_desc: '(=24瓶)' }
    // True tells the caller that the base unit has changed. The rows keep their `sku_id`, so they
    // are still the same rows under the new name.
    expect(applyUnits(changed, units({ unit: '瓶', scale: 1 }, dozen))).toBe(true)
    expect(changed.sku_datas).toMatchObject([
      { sku_id: 'a', unit: '瓶', scale: 1 },
      { sku_id: 'b', unit: '箱', scale: 24, unit_desc: '(=24瓶)' },
    ])
    expect(changed).toMatchObject({ unit_desc: '瓶/箱(=24瓶)', sales_unit: '箱' })
  })

  test('a crate by another name keeps its price; one of another size is priced anew', () => {
    const changed = goods()
    // The scale of 12 is what identifies the crate under its new name. 盒 has scale 6 and matches
    // no earlier unit, so the old row is dropped and none is made up for it.
    applyUnits(changed, units(piece, { unit: '件', scale: 12, unit_desc: '(=12个)' }))
    expect(changed.sku_datas[1]).toMatchObject({ sku_id: 'b', unit: '件', scale: 12, price: '60' })
    applyUnits(changed, units(piece, { unit: '盒', scale: 6, unit_desc: '(=6个)' }))
    expect(read(changed.sku_datas)).toEqual([['个', '', '5', 1]])
  })

  test('with a unit go its rows, its share of the title and whatever was counted in it', () => {
    const changed = goods()
    // The base unit stays, hence false. The pack of 2 crates is counted again in pieces, 2 × 12 =
    // 24, and the sales unit falls back to the base.
    expect(applyUnits(changed, units(piece))).toBe(false)
    expect(changed).toMatchObject({ price_title: '5', sales_unit: '个', pack_list: [{ value: 24, desc: '1托=24个' }] })
    expect(changed.sku_datas).toHaveLength(1)
  })

  test('a second unit of scale 1 is not the base unit', () => {
    const changed = form({
      unit_list: [piece, { unit: '只', scale: 1 }],
      sku_datas: [sku('个', '5'), sku('只', '6')],
    })
    // Both units have scale 1, so matching by scale alone could give 件 the row of 只, or the other
    // way round.
    applyUnits(changed, units({ unit: '件', scale: 1 }, { unit: '只', scale: 1 }))
    expect(read(changed.sku_datas)).toEqual([
      ['件', '', '5', 1],
      ['只', '', '6', 1],
    ])
  })

  test('typing another unit', () => {
    // The form already has the new text in `unit` while the list and the row still say 个, as
    // happens right after typing.
    const changed = form({ unit_list: [piece], sku_datas: [sku('个', '5')], unit: '瓶' })
    applyTypedUnit(changed)
    expect(changed).toMatchObject({
      unit_list: [{ unit: '瓶', scale: 1 }],
      unit_desc: '瓶',
      sku_datas: [{ unit: '瓶' }],
    })
  })
})

describe('a change of specs', () => {
  test('every combination gets a row, and those of removed values go', () => {
    const goods = form({ unit_list: [piece], sku_diff_price: true, spec: '红色', price_title: '5' })
    // Without specs before or after, nothing is touched. The first real specs then clear the free
    // text in `spec`.
    applySpecs(goods, [])
    expect(goods).toMatchObject({ spec: '红色', price_title: '5' })
    expect(applySpecs(goods, [colours, sizes])).toBe(false)
    expect(goods.spec).toBe('')
    // The last spec changes fastest, and `zsort` numbers the combinations in that order.
    expect(goods.sku_datas.map(({ name, zsort }) => [name, zsort])).toEqual([
      ['红/S', 0],
      ['红/M', 1],
      ['蓝/S', 2],
      ['蓝/M', 3],
    ])
    expect(applySpecs(goods, [{ name: '颜色', values: ['红'] }, sizes])).toBe(true)
    expect(goods.sku_datas.map(({ name }) => name)).toEqual(['红/S', '红/M'])
    // Rows named after a combination have no meaning without specs, so they go, and the title with
    // them.
    applySpecs(goods, [])
    expect(goods).toMatchObject({ sku_datas: [], price_title: '' })
  })

  test('the base unit has a row for a combination that only another unit prices', () => {
    const goods = form({
      unit_list: [piece, crate],
      sku_diff_price: true,
      sku_datas: [sku('箱', '60', { name: '红' })],
    })
    // The base unit gets an empty row for each colour, while the crate keeps its one priced row
    // and gets none for 蓝.
    applySpecs(goods, [colours])
    expect(read(goods.sku_datas)).toEqual([
      ['个', '红', '', 1],
      ['个', '蓝', '', 1],
      ['箱', '红', '60', 12],
    ])
  })
})

test('a crate priced first does not give its price to the piece', () => {
  const goods = form({ unit_list: [piece, crate] })
  applySkus(goods, [sku('箱', '60'), sku('个', '5')])
  expect(goods).toMatchObject({ price: '5', price_title: '5', sku_datas: [{ unit: '个' }, { unit: '箱' }] })
  // With no row for the base unit its price is empty rather than 60, and validation then stops the
  // goods from being saved.
  applySkus(goods, [sku('箱', '60')])
  expect(goods.price).toBe('')
  expect(validatForm(getPostData(goods))).toBe('请检查商品价格数据，批发价格必需设置')
})

describe('linked prices', () => {
  // The crate's price is linked at 6000, which is 12 × 500, and set by hand at 5800. Its bid price
  // is linked either way, as 12 × 400 is 4800.
  const loaded = (cratePrice: number) =>
    goodsToForm({
      unit: '个',
      unit_list: [piece, crate],
      price: 500,
      bid_price: 400,
      sku_datas: [
        { unit: '个', scale: 1, price: 500, market_price: '', bid_price: 400, min_price: '' },
        { unit: '箱', scale: 12, price: cratePrice, market_price: '', bid_price: 4800, min_price: '' },
      ],
    })
  // Index 1 is the crate because `getPostData` puts the base unit first; its prices are in cents.
  const crateRow = (goods: GoodsForm) => getPostData(goods).sku_datas[1]

  test('what the piece costs times the scale follows a new price and a new scale; a price set by hand grows with its crate', () => {
    for (const [price, after] of [
      [6000, 14400],
      [5800, 11600],
    ] as const) {
      const goods = loaded(price)
      // On the way to 6.00 the piece costs 50 for a moment.
      for (const typed of ['50', '', '6']) {
        goods.price = typed
        applyTypedPrices(goods)
      }
      // A linked price follows the piece: 600 × 24 = 14400. One set by hand grows with the scale
      // alone: 5800 × 24 / 12 = 11600.
      applyUnits(goods, units(piece, { unit: '箱', scale: 24 }))
      expect(crateRow(goods)).toMatchObject({ price: after, bid_price: 9600, scale: 24 })
    }
  })

  test('on the price page the rows of the crate follow until they are typed into', () => {
    const rows = loaded(6000).sku_datas
    typePrice(rows, rows[0]!, 'price', '7', '个')
    expect(read(rows)[1]).toEqual(['箱', '', '84.00', 12])
    typePrice(rows, rows[1]!, 'price', '80', '个')
    // 8 × 12 would be 96.00, but typing 80 has cut the link, so the crate keeps the text as it was
    // typed.
    typePrice(rows, rows[0]!, 'price', '8', '个')
    expect(read(rows)[1]).toEqual(['箱', '', '80', 12])
  })

  test('with a price for each combination the crate no longer costs what the one piece did; a price set by hand stays', () => {
    for (const [price, after] of [
      [6000, ['个', '个']],
      [5800, ['箱', '个', '个']],
    ] as const) {
      // The single 个 row becomes one for each colour, so there is no longer one piece price for a
      // linked crate to follow.
      const rows = splitRows(loaded(price).sku_datas, piece, [colours], true)
      expect(dropLoose(rows, '个').map(({ unit }) => unit)).toEqual(after)
    }
  })

  test('a piece that was worked out from the crate leaves both linked, though it was rounded', () => {
    const [base, crate] = loaded(6000).sku_datas
    // 50 / 12 is rounded to 4.167, and 4.167 × 12 gives 50.004. The link must allow for that
    // difference, or the crate would stay at 50.00 when the piece becomes 5.
    const rows = markLinks(
      [
        { ...base!, price: '4.167' },
        { ...crate!, price: '50.00' },
      ],
      '个',
    )
    typePrice(rows, rows[0]!, 'price', '5', '个')
    expect(rows[1]!.price).toBe('60.00')
  })

  test('a crate typed at 100.00 is saved at 100.00, though a piece is 8.333', () => {
    const goods = loaded(6000)
    // 12 × 8.333 is 99.996, so working the crate out again on saving could change what was typed.
    // It is still linked, as the step to 9 × 12 = 108 shows.
    applySkus(goods, [sku('个', '8.333'), sku('箱', '100')])
    expect(crateRow(goods)).toMatchObject({ price: 10000 })
    goods.price = '9'
    applyTypedPrices(goods)
    expect(crateRow(goods)).toMatchObject({ price: 10800 })
  })
})

test('a renamed spec value keeps its prices; one deleted and another added in its place do not', () => {
  const goods = goodsToForm({
    unit: '个',
    unit_list: [piece],
    spec_list: [colours, sizes],
    sku_datas: ['红/S', '红/M', '蓝/S', '蓝/M'].map((name, place) => ({
      ...{ name, skus: name.split('/'), sku_id: name, unit: '个', scale: 1, market_price: '', bid_price: '' },
      ...{ price: place + 1, min_price: '' },
    })) as GoodsSku[],
  })
  const [colour, size] = goods.spec_list
  const [red] = colour!.origins!
  // `origins` tells a renamed value from a replaced one, which its place cannot: 大红 carries the
  // origin of 红 and takes over its rows, while 绿 stands where 蓝 was but has an origin of its own
  // and starts empty.
  applySpecs(goods, [{ ...colour!, values: ['大红', '绿'], origins: [red!, 'new'] }, size!])
  expect(goods.sku_datas.map(({ name, sku_id, price }) => [name, sku_id, price])).toEqual([
    ['大红/S', '红/S', '0.01'],
    ['大红/M', '红/M', '0.02'],
    ['绿/S', undefined, ''],
    ['绿/M', undefined, ''],
  ])
})

test('typed prices reach the row of the base unit only', () => {
  // The crate stays at 60 although that is 12 × 5: these rows are written out by hand and went
  // through neither `goodsToForm`, `applySkus` nor `markLinks`.
  const goods = form({ unit_list: [piece, crate], sku_datas: [sku('个', '5'), sku('箱', '60')], price: '6' })
  applyTypedPrices(goods)
  expect(goods).toMatchObject({ price_title: '6', sku_datas: [{ price: '6' }, { price: '60' }] })
})
