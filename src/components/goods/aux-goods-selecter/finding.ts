import { ref, type Ref } from 'vue'
import { getGoods, getGoodsByCode } from '@/api/goodsv2'
import { common } from '@/common/common'
import { codes } from '@/host'
import type { Goods } from '@/records/goods'
import type { GoodsRow } from '@/records/selected'
import type GoodsSearch from './goods-search.vue'

/** Found for a name that was typed, or by its code. */
export type Origin = 'search' | 'scan'

export interface Wish {
  code?: string
  origin?: Origin
  /** The line of the form whose name was typed. */
  row?: GoodsRow
  /** What the user asks for it, in yuan. */
  price?: string | number
}

interface Looking {
  row?: GoodsRow
  top?: number
  instead?: string
  /** A hit was tapped, whose goods are still to come. */
  chosen?(): void
}

/** Goods that reach the form without the catalogue: by a scanned code, or by what is typed into its table. */
export function findGoods(
  searchList: Readonly<Ref<InstanceType<typeof GoodsSearch> | null>>,
  of: Readonly<Ref<{ storeId: string; warehouseId: string }>>,
  give: (record: Goods, wish: Wish) => unknown,
) {
  /** How many goods the form still waits for: without them its document must not go out. */
  const underWay = ref(0)
  async function fetched(request: ReturnType<typeof getGoods>): Promise<Goods | undefined> {
    underWay.value++
    const reply = await request.catch(() => undefined) // told by the request layer
    underWay.value--
    return reply?.data
  }

  async function scanAdd() {
    if (!codes.available()) return common.msg('当前系统不支持扫码功能')
    const found = await codes.scan().catch(() => undefined)
    if (!found) return
    const code = found.text.trim()
    const goods = await fetched(getGoodsByCode(code, of.value))
    if (goods) give(goods, { code, origin: 'scan' })
  }

  let typedRow: GoodsRow | undefined
  let onChosen: Looking['chosen']
  function search(text: string, { row, chosen, ...how }: Looking = {}) {
    typedRow = row
    onChosen = chosen
    searchList.value?.search(text, how)
  }

  function pickFound(goodsId: string) {
    onChosen?.()
    return fetchFor(typedRow, goodsId)
  }
  /** Somebody may type into the next line before the goods has come. */
  async function fetchFor(row: GoodsRow | undefined, goodsId: string) {
    const before = row?.goods_price
    const goods = await fetched(getGoods(goodsId, of.value))
    // On a slow line the price has been typed already, and must not become the usual one again.
    const typed = row?.goods_price !== before && row?.goods_price
    if (goods) give(goods, { origin: 'search', row, price: typed || undefined })
  }

  /** Enter in a name: the goods that it means goes into that line. */
  async function enterName(row: GoodsRow, text: string): Promise<boolean> {
    if (typedRow !== row) return false
    typedRow = undefined
    underWay.value++
    const goodsId = await searchList.value?.enter(text)
    underWay.value--
    if (goodsId) await fetchFor(row, goodsId)
    return !!goodsId
  }

  return { underWay, scanAdd, search, pickFound, enterName, cancelSearch: () => searchList.value?.cancel() }
}
