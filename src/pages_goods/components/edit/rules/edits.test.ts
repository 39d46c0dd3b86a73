/*
 * Runs random sequences of edits on a goods form and checks that the saved prices agree wherever
 * they are read. Each seed starts a new form, `editAtRandom` changes it in place through the
 * functions of the edit pages, and `getPostData` turns it into a record. Valid records are
 * compared with their own rows, with `findPrices` and with a second trip through the form.
 */
import { expect, test } from 'vitest'
import { findPrices } from '@/components/goods/aux-goods-sku-popup/selection'
import type { Goods, GoodsForm } from '@/records/goods'
import { PRICE_FIELDS, specCombinations, validatForm } from '@/common/goodsUtils'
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
import { rowsByScale, splitRows, wrongPrice } from './prices'
import { newSku } from './rows'
import { toGoodsUnits } from './units'

/** The same numbers between 0 and 1 for the same seed. */
function randomNumbers(seed: number) {
  let state = seed * 2654435761
  // The remainder is below the divisor, so the result stays under 1 and `pick` cannot index past
  // the end of its list.
  return () => (state = (state * 48271 + 11) % 2147483647) / 2147483647
}

/** A form after some edits as its pages make them, in any order, with prices that need rounding. */
function editAtRandom(form: GoodsForm, random: () => number): void {
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!
  const some = <T>(list: readonly T[]): T[] => list.filter(() => random() < 0.6)
  const price = () => pick(['5', '.5', '12.345', '1.2345', '33.333', '1e2', '1234567.89'])
  const edits = [
    function typeUnit() {
      if (form.unit_list.length > 1) return
      form.unit = pick(['个', '瓶'])
      applyTypedUnit(form)
    },
    function typePrice() {
      if (form.spec_list.length) return
      form[pick(PRICE_FIELDS)] = price()
      applyTypedPrices(form)
    },
    function setUnits() {
      // Any of the three can end up first and so become the base unit, which has to have scale 1.
      const names = some(['箱', '个', '瓶'])
      if (random() < 0.5) names.reverse()
      if (!names.length) return
      const listUnit = toGoodsUnits(
        names.map((unit, place) => ({ unit, scale: place ? pick(['12', '12.5', '1']) : 1 })),
      )
      applyUnits(form, { baseUnit: names[0]!, listUnit, salesUnit: '', purchaseUnit: '', stockUnit: '' })
    },
    function setSpecs() {
      const specs = [
        { name: '颜色', values: some(['红', '蓝']) },
        { name: '尺码', values: some(['S', 'M']) },
      ]
      applySpecs(
        form,
        specs.filter(({ values }) => values.length),
      )
    },
    function setPrices() {
      const base = form.unit_list[0]!
      const ofBase = form.sku_datas.filter(({ unit }) => unit === base.unit)
      let rows = ofBase.length ? form.sku_datas : [newSku(base)]
      const unit = pick(form.unit_list)
      if (!rows.some((row) => row.unit === unit.unit)) rows = [...rows, ...rowsByScale(ofBase, unit)]
      if (form.spec_list.length) rows = splitRows(rows, unit, form.spec_list, random() < 0.5)
      // A row with a wrong price is always given one, otherwise few forms would pass validation;
      // about three in ten of the others change too.
      rows = rows.map((row) => (wrongPrice(row) || random() < 0.3 ? { ...row, price: price() } : row))
      applySkus(
        form,
        rows,
        rows.some(({ name }) => name),
      )
    },
  ]
  // The count is a fraction and the loop runs while it is above 0: 3.2 gives 4 edits, and 11 is
  // the most.
  for (let count = 3 + random() * 8; count > 0; count--) pick(edits)()
}

test('whatever was edited in whatever order, a goods costs the same on every page', () => {
  let saved = 0
  for (let seed = 1; seed <= 500; seed++) {
    const form = { ...newGoodsForm(), name: '皮球', unit: '个' }
    // `setPrices` takes the first entry of `unit_list` for granted, so the unit is applied before
    // any random edit.
    applyTypedUnit(form)
    editAtRandom(form, randomNumbers(seed))
    const goods = getPostData(form)
    if (validatForm(goods)) continue
    saved++
    const { unit, unit_list, sku_datas: rows } = goods
    // Cents may carry one decimal, so rounding is to a tenth of a cent: 1234.5 becomes 12345 /
    // 1000 = 12.345 yuan.
    const yuan = rows.map(({ price }) => Math.round(Number(price) * 10) / 1000)
    const [lowest, highest] = [Math.min(...yuan), Math.max(...yuan)]
    // A row without a name holds for every combination, so it is looked up with the first one, or
    // with none if there are no specs.
    const [anySpecs = []] = specCombinations(goods.spec_list)
    const again = getPostData(goodsToForm(goods as Goods))
    // The seed stands on both sides so that a failure shows which run to repeat. The size of the
    // set equals the number of rows only if no unit and name occur twice.
    expect({
      seed,
      price: goods.price,
      title: goods.price_title,
      rows: new Set(rows.map((row) => `${row.unit} ${row.name}`)).size,
      scales: rows.map(({ scale }) => scale),
      shown: rows.map((row) => findPrices(goods, row.unit, row.name ? row.name.split('/') : anySpecs).price),
      again: [again.price, again.price_title, ...again.sku_datas.map(({ price }) => price)],
    }).toEqual({
      seed,
      price: rows.find((row) => row.unit === unit)!.price,
      title: lowest === highest ? '' : `${lowest} ~ ${highest}`,
      rows: rows.length,
      scales: rows.map((row) => unit_list.find((entry) => entry.unit === row.unit)!.scale),
      shown: rows.map(({ price }) => price),
      again: [goods.price, goods.price_title, ...rows.map(({ price }) => price)],
    })
  }
  // Invalid forms are skipped above, so without this the test could pass having compared next to
  // nothing.
  expect(saved).toBeGreaterThan(200)
})
