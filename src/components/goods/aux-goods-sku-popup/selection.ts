import { scaleGoodsPrices, type GoodsPriceField, type PreparedGoods, type PreparedSku } from '@/common/goodsUtils'

/** The spec values that the popup starts with, one for each spec of the goods: those wanted as far as it has them. */
export function startValues({ spec_list = [], sku_datas = [] }: PreparedGoods, wanted: string[] = []): string[] {
  const first = sku_datas[0]?.skus ?? []
  return spec_list.map(({ values }, place) => {
    if (values.includes(wanted[place]!)) return wanted[place]!
    return (first.length ? first[place] : values[0]) ?? ''
  })
}

/**
 * What one of the chosen unit costs in the chosen specs, in cents: by a price row of its own, else worked out. The id is
 * that of the row, "" for the prices of the goods.
 */
export function findPrices(
  goods: PreparedGoods,
  unit: string,
  values: readonly string[],
): Record<GoodsPriceField, number> & { sku_id: string } {
  const { sku_datas: rows = [], unit_list: units = [] } = goods
  const combination = values.join('/')
  const named = rows.filter(({ name }) => (name || '') === combination)
  const scale = units.find((entry) => entry.unit === unit)?.scale

  // A unit with prices of its own has them for this combination or for all.
  const own = [...named, ...rows.filter(({ name }) => !name)].find((row) => row.unit === unit)
  if (own) return { ...scaleGoodsPrices(own), sku_id: own.sku_id ?? '' }
  // The row of the base unit, wherever it stands: that of a crate would count the crate's price for each piece.
  const other = named.find((row) => row.unit === units[0]?.unit) ?? named[0]
  if (other && scale) return { ...scaleGoodsPrices(other, scale, other.scale || 1), sku_id: other.sku_id ?? '' }
  return { ...scaleGoodsPrices(goods.ori_price_data ?? goods, scale ?? 0), sku_id: '' }
}

/** Whether no price row holds this spec value together with what is chosen in the other specs. */
export function isMissing(goods: PreparedGoods, chosen: readonly string[], place: number, value: string): boolean {
  if (!goods.sku_diff_price) return false
  const others = chosen.filter((other, index) => other && index !== place)
  const open = !others.length || (!!chosen[place] && others.length < chosen.length - 1)
  const fits = ({ name = '', skus = [] }: PreparedSku) => {
    const wanted = chosen.map((other, index) => (index === place ? value : other || skus[index]))
    return skus[place] === value && (open || name.includes(wanted.join('/')))
  }
  return !goods.sku_datas?.some(fits)
}
