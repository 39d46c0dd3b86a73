/*
 * Turns the table in goods.csv into goods and saves them through the same form rules that the edit
 * page uses. Each line is split into one product per size, and each product gets its units,
 * prices, barcode, pictures and, where the table gives specs, its variants. Categories, brands and
 * suppliers have to be in place beforehand, because they are looked up by name: an unknown
 * category stops the run, while an unknown brand or supplier leaves an empty id.
 */
import { readFileSync } from 'node:fs'
import {
  applySkus,
  getPostData,
  newGoodsForm,
  packText,
  unitsText,
} from '../../src/pages_goods/components/edit/rules/form.ts'
import { fillCombinations, newSku } from '../../src/pages_goods/components/edit/rules/rows.ts'
import type { GoodsCategory, GoodsUnit } from '../../src/records/goods'
import type { Caller } from '../../backend/caller.ts'
import { drawPicture, type Shape } from './pictures.ts'

interface Product {
  category: string
  name: string
  size: string
  price: number
  unit: string
  /**
   * Pieces in a crate. An empty cell becomes 0, which means that the article has no crate.
   */
  crate: number
  shape: Shape
  colour: string
  brand: string
  /** "颜色:红/蓝;尺码:S/M" */
  specs: string
}

/** One product for each size in a line of the table; first every article in its first size, so that lists look mixed. */
function readProducts(): Product[] {
  const lines = readFileSync(new URL('./goods.csv', import.meta.url), 'utf8')
    .trim()
    .split('\n')
    .slice(1)
  const products = lines.flatMap((line) => {
    // A plain split at commas without quoting, so a comma inside a cell would shift all the cells
    // after it.
    const [category = '', name = '', sizes = '', unit = '', crate, shape, colour = '', brand = '', specs = ''] =
      line.split(',')
    return sizes.split(' ').map((entry, place) => {
      // One entry holds size and price: "5L:60 10L:115" becomes two products, 5L at 60 and 10L at
      // 115.
      const [size = '', price] = entry.split(':')
      const product = { category, name, size, price: Number(price), unit, crate: Number(crate), colour, brand, specs }
      return { place, product: { ...product, shape: shape as Shape } }
    })
  })
  // The sort is stable, so products with the same place keep the order of the table. Lines A with
  // two sizes and B with one come out as A1, B1, A2.
  return products.sort((one, other) => one.place - other.place).map(({ product }) => product)
}

/** A retail barcode with a right check digit. */
export function barcode(number: number): string {
  // Four digits and eight padded ones make the twelve that the check digit is worked out from; a
  // number above 99,999,999 would make the code too long.
  const digits = `6930${String(number).padStart(8, '0')}`
  const sum = [...digits].reduce((total, digit, index) => total + Number(digit) * (index % 2 ? 3 : 1), 0)
  // For 100 the digits are 693000000100 and the weighted sum is 6 + 27 + 3 + 3 = 39, so the check
  // digit is 1. The outer remainder turns 10 into 0 when the sum ends in 0.
  return digits + ((10 - (sum % 10)) % 10)
}

/**
 * Keyed by the top category. The names must match those of the saved suppliers; a top category
 * that is not listed here gives goods without a supplier.
 */
const SUPPLIERS: Record<string, string> = {
  粮油调味: '丰收粮油厂',
  方便速食: '康师傅经销处',
  日化纸品: '洁柔纸品华东仓',
  干货腌腊: '老陈干货行',
  冷冻食品: '浙北冷冻食品',
}

function unitsOf({ unit, crate, shape }: Product): GoodsUnit[] {
  // Smallest first, and the crate last, which fillGoods and the shop orders rely on when they take
  // the last unit as the largest. A can in crates of 24 gets three units with the scales 1, 6 and
  // 24; without a crate just the base unit is left.
  const larger = [
    ...(shape === 'can' && crate === 24 ? [['提', 6] as const] : []),
    ...(crate ? [['箱', crate] as const] : []),
  ]
  return [
    { unit, scale: 1 },
    ...larger.map(([name, scale]) => ({ unit: name, scale, unit_desc: `(=${scale}${unit})` })),
  ]
}

/**
 * The form takes prices as text. A price of 10 gives 10.00, 11.8 for the market, 8.50 for buying
 * and 9.40 as the lowest.
 */
const pricesOf = (price: number) => ({
  price: price.toFixed(2),
  market_price: (price * 1.18).toFixed(1),
  bid_price: (price * 0.85).toFixed(2),
  min_price: (price * 0.94).toFixed(2),
})

/** Three hundred articles of a grocery wholesaler, each with a drawn picture. */
export async function fillGoods(
  owner: Caller,
  upload: (name: string, content: Buffer) => Promise<string>,
): Promise<void> {
  const categories = await owner.call<GoodsCategory[]>('goodsv2/category/listCategory', { all: true })
  const brands = await owner.call<{ _id: string; name: string }[]>('goodsv2/brand/listBrand')
  const { data: suppliers } = await owner.call<{ data: { _id: string; name: string }[] }>(
    'supplierv2/index/listSupplier',
  )
  const pictures = new Map<string, Promise<string>>()
  const picture = (shape: Shape, colour: string): Promise<string> => {
    // The promise itself is stored, not its result, so goods of the same shape and colour share
    // one drawing and one upload, even while that is still under way.
    const key = shape + colour
    if (!pictures.has(key))
      pictures.set(
        key,
        drawPicture(shape, colour).then((content) => upload(`${shape}.png`, content)),
      )
    return pictures.get(key)!
  }

  // Lists show the newest first, so the table is written from its end.
  for (const [index, product] of [...readProducts().entries()].reverse()) {
    const { name, size, price, unit, crate, brand, specs } = product
    const category = categories.find((row) => row.name === product.category)!
    const top = categories.find(({ _id }) => _id === category.pid)
    // From the top down, so path[0] is the top category even when the product's own category has
    // no parent. Supplier, cold storage and pallets are decided by it.
    const path = top ? [top, category] : [category]
    const supplier = suppliers.find((row) => row.name === SUPPLIERS[path[0]!.name])
    const units = unitsOf(product)
    const isCold = path[0]!.name === '冷冻食品'
    const imgs = [await picture(product.shape, product.colour)]
    if (crate) imgs.push(await picture('carton', '#c8975a'))
    // The later entries override the defaults of newGoodsForm. The barcode number steps by 100 for
    // each article, which leaves 99 numbers for its variants.
    const form = {
      ...newGoodsForm(),
      ...pricesOf(price),
      name: `${name} ${size}`,
      code: barcode(index * 100),
      img: imgs[0]!,
      imgs,
      desc: isCold ? '零下 18℃ 冷冻保存，化冻后不可再次冷冻。' : '',
      unit,
      unit_list: units,
      unit_desc: unitsText(units),
      spec: crate ? `${size}×${crate}` : '',
      spec_list: specs
        .split(';')
        .filter(Boolean)
        .map((spec) => {
          const [name = '', values = ''] = spec.split(':')
          return { name, values: values.split('/') }
        }),
      cids: path.map(({ _id }) => _id),
      cid_names: path.map((row) => row.name),
      brand_id: brands.find((row) => row.name === brand)?._id ?? '',
      brand_name: brand,
      supplier_id: supplier?._id ?? '',
      supplier_name: supplier?.name ?? '',
      sn_trace: name === '铸铁炒锅',
      bn_trace: isCold,
      ...(isCold && { bn_period: 365, bn_warning: 30 }),
    }
    if (path[0]!.name === '酒水饮料' && crate) {
      const pack = { name: '整托', pack_unit: '件', unit: '箱', value: 40 }
      form.pack_list = [{ ...pack, desc: packText(pack) }]
    }
    // Goods with specs get one row for every combination, and their crate text is cleared. Prices
    // go up by 0, 0.5 and 1 in turn, and article 3 with the barcode number 300 numbers its
    // variants from 301. Of the others, every sixth with a crate is sold in two units: 24 pieces
    // at 5 make 115 a crate, not 120.
    if (form.spec_list.length) {
      form.spec = ''
      const rows = fillCombinations([], form.spec_list, units[0]!)
      const priced = rows.map((row, place) => ({
        ...row,
        ...pricesOf(price + (place % 3) * 0.5),
        code: barcode(index * 100 + place + 1),
      }))
      applySkus(form, priced, true)
    } else if (crate && index % 6 === 0) {
      // Whole crates a little cheaper than their pieces.
      applySkus(form, [
        newSku(units[0]!, pricesOf(price)),
        newSku(units.at(-1)!, pricesOf(Math.round(price * crate * 0.96))),
      ])
    }
    // Awaited one by one, since the order of the goods in the lists rests on the order in which
    // they are saved.
    await owner.call('goodsv2/index/saveGoods', { goodsId: '', data: getPostData(form) })
  }
}
