import { ref, type Ref } from 'vue'
import { getGoods, getGoodsByCode, listGoods } from '@/api/goodsv2'
import { common } from '@/common/common'
import { toldByRequestLayer } from '@/common/http'
import { isAlike, isKeyed } from '@/common/text'
import { codes, messages } from '@/host'
import type { Goods } from '@/records/goods'
import type { GoodsRow } from '@/records/selected'
import { idOf } from './basket'
import type GoodsSearch from './goods-search.vue'
import type { Found } from './goods-search.vue'

/** Found for a name that was typed, or by its code. */
export type Origin = 'search' | 'scan'

export interface Wish {
  code?: string
  origin?: Origin
  /** The line of the form whose name was typed. */
  row?: GoodsRow
  /** Whether that line has asked for no others since. */
  isWanted?(): boolean
}

interface Looking {
  row?: GoodsRow
  top?: number
  instead?: string
  /** A hit was tapped, whose goods are still to come. */
  chosen?(): void
}

interface Said {
  count: string
  unit: string
}

/** "竹筷5包", "苹果5kg" and "5包竹筷" as customers write it */
const COUNTED = [
  /^(?<name>.+?)[ *x×]*(?<count>\d+(?:\.\d+)?|[一二两三四五六七八九十半]+) *(?<unit>\p{Script=Han}{0,2}|kg)$/iu,
  /^(?<count>\d+(?:\.\d+)?) *(?<unit>\p{Script=Han}|kg)(?<name>.+)$/iu,
]
/** "可乐300ml" says how large they are, and not how many. */
const SIZED = /^(?<name>.+?) *\d+(?:\.\d+)? *(?:ml|l|g)$/iu

/** A few digits stand in many barcodes, and mean none of them. */
const isNamed = ({ name = '' }: { name?: string }, text: string): boolean =>
  !/^\d{1,7}$/.test(text) || name.includes(text)

/** Whether a line still asks for goods by this name or number. */
const isSaid = ({ goods_name, goods_no }: GoodsRow, text: string): boolean =>
  [goods_name, goods_no].some((own) => isAlike(String(own ?? ''), text))

/** As many goods may have a name that begins like the typed one. */
const MOST = 100

/** Goods that reach the form without the catalogue: by a scanned code, or by what is typed into its table. */
export function findGoods(
  searchList: Readonly<Ref<InstanceType<typeof GoodsSearch> | null>>,
  of: Readonly<Ref<{ storeId: string; warehouseId: string }>>,
  /** Ends when the form has it, or nobody wants it any more. */
  give: (record: Goods, wish: Wish) => unknown,
  /** Puts the spec that a line names there into it; answers whether it has one. */
  giveSpec: (record: Goods, row: GoodsRow, isWanted: () => boolean) => Promise<boolean>,
) {
  /** How many goods the form still waits for: without them its document must not go out. */
  const underWay = ref(0)
  async function awaited<T>(work: Promise<T>): Promise<T | undefined> {
    underWay.value++
    return toldByRequestLayer(work).finally(() => underWay.value--)
  }

  async function scanAdd() {
    if (!codes.available()) return common.msg('当前系统不支持扫码功能')
    const found = await codes.scan().catch(() => undefined)
    if (!found) return
    const code = found.text.trim()
    await awaited(getGoodsByCode(code, of.value).then(({ data }) => give(data, { code, origin: 'scan' })))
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
    return fetchFor(typedRow, async () => goodsId)
  }
  /** The lines that wait for goods, and for which: nothing where that could not be found out. */
  const waiting = new Map<GoodsRow | undefined, Promise<string | undefined>>()
  /** By which name each of them has asked. */
  const named = new WeakMap<Promise<string | undefined>, string>()
  /** Somebody may type into the next line before the goods has come. */
  async function fetchFor(row: GoodsRow | undefined, find: () => Promise<string | undefined>, code = '') {
    const fetch = async () => {
      const goodsId = await find()
      if (!goodsId) return goodsId
      const { data } = await getGoods(goodsId, of.value)
      const isWanted = () => waiting.get(row) === goods
      if (isWanted()) await give(data, { code, origin: 'search', row, isWanted })
      return goodsId
    }
    const goods: Promise<string | undefined> = awaited(fetch())
    waiting.set(row, goods)
    if (code) named.set(goods, code)
    await goods
    if (waiting.get(row) === goods) waiting.delete(row)
    return goods
  }

  /** Enter in a name: the goods that it means goes into that line. */
  async function enterName(row: GoodsRow, text: string): Promise<boolean> {
    if (typedRow !== row) return false
    typedRow = undefined
    // What was typed may be the code of one colour.
    return !!(await fetchFor(row, async () => searchList.value?.enter(text), text))
  }

  /**
   * A name or number was typed or changed: where it is that of other goods, they take the line. Answers which goods the text
   * stands for, "" for none, and nothing when that could not be found out.
   */
  async function rename(row: GoodsRow, text: string): Promise<string | undefined> {
    // A tap on what was found leaves the field, too.
    await Promise.resolve()
    const under = waiting.get(row)
    if (under && isSaid(row, named.get(under) ?? text)) return under
    waiting.delete(row)
    searchList.value?.cancel()
    const { data } = await listGoods({ keyword: text, pageSize: MOST }, { hideLoading: true })
    // Another name was typed there since.
    if (!isSaid(row, text)) return row.goods_id
    const meant = data.data.filter(({ name = '', code = '' }) => isAlike(name, text) || isAlike(code, text)).map(idOf)
    // Letters and digits that lead to one article alone mean it, too.
    const [only, other] = data.data
    const isOnly = !meant.length && !row.goods_id && only && !other && isKeyed(text) && isNamed(only, text)
    if (isOnly) meant.push(idOf(only))
    if (!meant.length || meant.includes(row.goods_id!)) return row.goods_id
    return fetchFor(row, async () => meant[0], text)
  }

  /** Another spec was typed for the goods of a line. Answers these goods, and nothing where they have no such spec. */
  async function respec(row: GoodsRow): Promise<string | undefined> {
    const { goods_id: id = '', goods_spec: text } = row
    const { data } = await getGoods(id, of.value)
    const isWanted = () => row.goods_id === id && row.goods_spec === text
    return !isWanted() || (await giveSpec(data, row, isWanted)) ? id : undefined
  }

  /** The goods that a text may stand for, and how many of them it says. */
  async function calledLike(text: string, said?: Said): Promise<{ hits: Found[]; said?: Said } | undefined> {
    const found = await searchList.value?.ask(text)
    if (!found) return
    const hits = found.filter((hit) => isNamed(hit, text))
    const plain = text.normalize('NFKC')
    if (hits.length) return { hits, said }
    const sized = SIZED.exec(plain)?.groups?.name
    if (sized) return calledLike(sized, said)
    const { name, count = '', unit = '' } = COUNTED.map((form) => form.exec(plain)?.groups).find(Boolean) ?? {}
    if (!name) return { hits, said }
    // "吸管2箱3包" may mean both.
    return calledLike(name, said ? { count: '', unit: '' } : { count, unit })
  }

  /** Which of the goods found for a text is meant: "" for none, nothing when that is left open. */
  async function askWhich(text: string, hits: readonly Found[]): Promise<string | undefined> {
    const [only, other] = hits
    const { confirmed, isOpen } = await messages.ask({
      title: '未关联商品',
      content: `“${text}”没有关联商品，不会更新库存。${other ? '是商品库中的商品吗？' : `是“${only!.name}”吗？`}`,
      confirmText: other ? '选择商品' : '是',
      cancelText: '不是',
    })
    if (!confirmed) return isOpen ? undefined : ''
    const chosen = other ? await messages.choose(hits.map(({ name }) => name)) : only!.name
    return hits.find(({ name }) => name === chosen)?.goods_id
  }

  /** Answers whether the line has its goods, as many as it says. */
  async function settle(row: GoodsRow, goodsId: string, text: string, said?: Said): Promise<boolean> {
    const { goods_cnt, goods_unit, __typed } = row
    // Every line begins with one.
    const isOpen = !__typed?.includes('goods_cnt') && [0, 1].includes(Math.abs(Number(goods_cnt)))
    const wanted = isOpen ? said : undefined
    // A draft has forgotten that all of it was typed.
    row.__typed ??= ['goods_cnt', 'goods_price', 'remark', ...(row.gift ? ['gift'] : [])]
    if (wanted) Object.assign(row, { goods_cnt: Number(wanted.count) || goods_cnt, goods_unit: wanted.unit })
    await fetchFor(row, async () => goodsId, text)
    if (!row.goods_id) {
      // Asked again, the text still says how many.
      Object.assign(row, { goods_cnt, goods_unit, __typed })
      return false
    }
    // "竹筷两包". A unit that the goods don't come in has been asked about.
    const isKnown = !wanted || !!Number(wanted.count)
    if (!isKnown) common.msg(`请核对“${row.goods_name}”的数量`)
    return isKnown
  }

  /**
   * Lines that say what goods are called, and are none of them, would be sold without leaving the stock: their question was
   * closed, or the line was lost when the name was typed. Answers whether it is known of all what they are.
   */
  async function settleNames(rows: readonly GoodsRow[]): Promise<boolean> {
    for (const row of rows) {
      const text = String(row.goods_name || row.goods_no).trim()
      if (row.goods_id || row.__as_typed === text) continue
      const found = await calledLike(text)
      if (!found) return false
      const { hits, said } = found
      const goodsId = hits.length ? await askWhich(text, hits) : ''
      if (goodsId === '') row.__as_typed = text
      if (goodsId && !(await settle(row, goodsId, text, said))) return false
      if (!row.goods_id && row.__as_typed !== text) return false
    }
    return true
  }

  return {
    underWay,
    settleNames,
    scanAdd,
    search,
    pickFound,
    enterName,
    rename: (row: GoodsRow, text: string, field: string) =>
      awaited(field === 'goods_spec' ? respec(row) : rename(row, text)),
    cancelSearch: () => searchList.value?.cancel(),
  }
}
