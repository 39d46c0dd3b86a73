import { mapPrices, specCombinations } from '../src/common/goodsUtils/index.ts'
import { applySkus, getPostData, newGoodsForm, unitsText } from '../src/pages_goods/components/edit/rules/form.ts'
import { newSku } from '../src/pages_goods/components/edit/rules/rows.ts'
import type { GoodsForm } from '../src/records/goods.ts'
import type { Caller } from '../backend/caller.ts'

interface Wanted extends Partial<GoodsForm> {
  name: string
  /** In yuan, for one base unit; each spec combination costs a yuan more than the one before. */
  price: string
  /** In yuan, for the second unit. */
  cratePrice?: string
}

/** Stores a goods as the edit page would, and answers its id. */
export function addGoods(owner: Caller, { cratePrice, ...wanted }: Wanted): Promise<string> {
  const [base = { unit: '个', scale: 1 }, crate] = wanted.unit_list ?? []
  const units = wanted.unit_list ?? [base]
  const form = { ...newGoodsForm(), ...wanted, unit: base.unit, unit_list: units, unit_desc: unitsText(units) }
  const rows = specCombinations(form.spec_list).map((skus, zsort) =>
    newSku(base, { skus, name: skus.join('/'), zsort, price: String(Number(form.price) + zsort) }),
  )
  if (cratePrice && !rows.length) rows.push(newSku(base, mapPrices(form, String)))
  if (cratePrice) rows.push(newSku(crate!, { price: cratePrice }))
  if (rows.length) applySkus(form, rows, form.spec_list.length > 0)
  return owner.call('goodsv2/index/saveGoods', { goodsId: '', data: getPostData(form) })
}

/** Makes categories, "上级/下级" below one that is there, and answers the path of ids of each. */
export async function addCategories(owner: Caller, ...names: string[]): Promise<Record<string, string[]>> {
  const paths: Record<string, string[]> = {}
  for (const name of names) {
    const [own, above = ''] = name.split('/').reverse()
    const pid = paths[above]?.[0] ?? ''
    await owner.call('goodsv2/category/saveCategory', { data: { name: own, pid }, id: '' })
    const level = await owner.call<{ _id: string; name: string }[]>('goodsv2/category/listCategory', { parentId: pid })
    paths[name] = [...(pid ? [pid] : []), level.find((row) => row.name === own)!._id]
  }
  return paths
}
