import type { Ref, ShallowRef } from 'vue'
import { common } from '@/common/common'
import { mapPrices } from '@/common/goodsUtils'
import { applySkus, applySpecs, applyUnits, resizedUnits, type UnitSettings } from './rules/form'
import type { Sku } from './rules/prices'
import { newSku } from './rules/rows'
import { toGoodsUnits } from './rules/units'
import { pages, storage } from '@/host'
import type { GoodsForm, GoodsPack, GoodsSpec, GoodsUnit } from '@/records/goods'

interface UnitPricePopup {
  open(units: readonly GoodsUnit[], rows: readonly Sku[], confirm: (rows: Sku[]) => void): void
}

/** Each page gets its part of the goods through the storage and answers it once. */
function openSettings<Answer>(
  name: 'unit' | 'spec' | 'price' | 'pack',
  key: string,
  given: object,
  take: (answer: Answer) => void,
) {
  storage.set(key, given)
  void pages.push(`./goods-edit-set${name}`, { submit: take })
}

/** What is confirmed as it was changes nothing, and the form has nothing to ask about when it is left. */
const isSame = (one: unknown, other: unknown): boolean => JSON.stringify(one) === JSON.stringify(other)

// The answer arrives while its page is still closing.
const remind = (text: string) => common.delay(300, () => common.alert(text))

/** The ways from the goods form to the pages that set its units, specs, prices and packs. */
export function goodsSettings(
  form: Ref<GoodsForm>,
  unitPrices: Readonly<ShallowRef<UnitPricePopup | null>>,
  /** Brings the form up to what was typed last. */
  settle: () => void,
  goodsId: string,
) {
  function handleUnitSet() {
    if (form.value.sn_trace) return common.msg('已启用序列号，不允许设置多单位')
    settle()
    const { unit, unit_list, sales_unit = '', purchase_unit = '', stock_unit = '' } = form.value
    const given: UnitSettings = {
      baseUnit: unit.trim(),
      listUnit: unit_list,
      salesUnit: sales_unit,
      purchaseUnit: purchase_unit,
      stockUnit: stock_unit,
    }
    openSettings('unit', '__GOODS_UNIT_SET', given, (answer: UnitSettings) => {
      if (isSame(answer, { ...given, listUnit: toGoodsUnits(unit_list) })) return
      const resized = resizedUnits(form.value, answer.listUnit)
      if (applyUnits(form.value, answer)) remind('基本单位已变更，请重设商品价格')
      else if (resized.length) remind(`“${resized.join('、')}”的换算已变更，价格已按比例调整，请核对`)
    })
  }

  function handleSpecSet() {
    settle()
    const given = { baseUnit: form.value.unit.trim(), specList: form.value.spec_list }
    openSettings('spec', '__GOODS_SPECS_SET', given, ({ specList }: { specList: GoodsSpec[] }) => {
      if (isSame(specList, given.specList)) return
      // One price for all of them goes on for the new ones.
      const isPriced = specList.length > 0 && !form.value.sku_diff_price
      if (applySpecs(form.value, specList) && !isPriced) remind('商品规格已变更，请重设商品价格')
    })
  }

  /** The price rows to go on with: prices typed into the form are not asked for again. */
  function priceRows(base: GoodsUnit): Sku[] {
    const { sku_datas: rows } = form.value
    if (rows.some(({ unit }) => unit === base.unit)) return rows
    return [
      newSku(
        base,
        mapPrices(form.value, (price) => price ?? ''),
      ),
      ...rows,
    ]
  }

  function handlePriceSet() {
    settle()
    const { unit, unit_list, spec_list: specList, sku_diff_price: skuDiffPrice } = form.value
    if (!unit.trim()) return common.msg('请先设置商品单位')
    const unitList = unit_list.length ? unit_list : [{ unit: unit.trim(), scale: 1 }]
    const skuDatas = priceRows(unitList[0]!)
    if (unitList.length > 1 && !specList.length) {
      return unitPrices.value?.open(unitList, skuDatas, (rows) => applySkus(form.value, rows, skuDiffPrice))
    }
    const given = { goodsId, unitList, specList, skuDatas, skuDiffPrice }
    openSettings('price', '__GOODS_PRICE_SET', given, (answer: { skuDatas: Sku[]; skuDiffPrice?: boolean }) =>
      applySkus(form.value, answer.skuDatas, answer.skuDiffPrice),
    )
  }

  function handlePackSet() {
    settle()
    const { unit, unit_list: unitList, pack_list: packList } = form.value
    const baseUnit = unit.trim()
    if (!baseUnit) return common.msg('请先设置商品单位')
    openSettings('pack', '__GOODS_PACK_SET', { baseUnit, unitList, packList }, (answer: { packList: GoodsPack[] }) => {
      form.value.pack_list = answer.packList
    })
  }

  return { handleUnitSet, handleSpecSet, handlePriceSet, handlePackSet }
}
