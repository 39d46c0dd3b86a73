import { ordersApi } from '@/api/orders'
import { ruleUser } from '@/app/authorize'
import { common } from '@/common/common'
import { confirm } from '@/common/confirm'
import { constant } from '@/common/constant'
import { trades } from '@/common/orders/kinds'
import { cent2yuan } from '@/common/money'
import { isResized, leftToMove, resizedText } from '@/common/orders/lines'
import { costOf, pickedLine } from '@/common/orders/picked'
import { allows } from '@/common/orders/rules'
import { routes } from '@/common/routes'
import { getKeyValue } from '@/common/text'
import { pages } from '@/host'
import type { Orders, TradeKind } from '@/records/orders'
import type { GoodsRow, SelectedGoods } from '@/records/selected'
import type { StockOrdersData } from '@/records/stockForms'
import { limitRows } from './limitRows'
import { atItsPrice, isLineOf, joinAlike, restOf } from './restOf'
import { inPieces } from './traced'

export const nameOf = (type: number): string => getKeyValue(constant.STOCK_TYPES, type, 'value', 'name')

const forms: Record<TradeKind, string> = {
  sales: routes.sales.ordersCreate,
  'sales-refund': routes.sales.refundCreate,
  purchase: routes.purchase.ordersCreate,
  'purchase-refund': routes.purchase.refundCreate,
}

/** The document that goods are moved for, if there is one: only what it holds can be moved for it. */
export function sourceOrder(order: StockOrdersData, addLines: (lines: GoodsRow[]) => void) {
  let source: Orders | undefined

  const kindOf = () => order.rel_orders_type as TradeKind
  const readSource = async (id: string): Promise<Orders> => (source = (await ordersApi(kindOf()).getOrders(id)).data)

  /** What a document has left to move. */
  async function left({ orders_goods = [] }: Orders): Promise<GoodsRow[]> {
    const rests = orders_goods.map((line) => restOf(line, trades[kindOf()].party))
    return joinAlike((await Promise.all(rests)).flat())
  }

  /** Answers what is left to move. */
  async function load(id: string, kind: TradeKind): Promise<GoodsRow[]> {
    const { data } = await ordersApi(kind).getOrders(id)
    source = data
    Object.assign(order, {
      biz_id: data.store_id || data.supplier_id || '',
      biz_name: data.store?.name || data.supplier?.name || '',
      rel_orders_type: kind,
      rel_orders_id: data._id,
      rel_orders_no: data.orders_no,
    })
    // Whoever hands over one of today's boxes would be some bottles off.
    const resized = (data.orders_goods ?? []).find((line) => leftToMove(line) && isResized(line))
    if (resized) void common.alert(`${resizedText(resized)}，按下单时的数量出入库`)
    const lines = await left(data)
    const type = trades[kind].stockType
    if (lines.length) Object.assign(order, { stk_type: type, stk_name: nameOf(type) })
    return lines
  }

  function open(): void {
    const detail: string = getKeyValue(constant.ORDERS_TYPES, order.rel_orders_type, 'type', 'detailUrl')
    if (detail && order.rel_orders_id) void pages.push(`${detail}?id=${order.rel_orders_id}`)
  }

  /** What leaves for no document costs what it does in the books, not what it is bought for by now. */
  function alone(goods: SelectedGoods): GoodsRow {
    const cost = order.stk_type < 0 && costOf(goods)
    return { ...pickedLine(goods), ...(cost && { goods_price: Number(cent2yuan(cost)) }) }
  }
  /** Adds what the document holds, at its prices, and answers the rest. */
  function addOrdered(picked: readonly SelectedGoods[], { orders_goods = [] }: Orders): SelectedGoods[] {
    const { party } = trades[kindOf()]
    const isIn = (goods: SelectedGoods) => orders_goods.some((line) => isLineOf(line, goods))
    addLines(picked.filter(isIn).map((goods) => inPieces(atItsPrice(goods, orders_goods, party), goods)))
    return picked.filter((goods) => !isIn(goods))
  }
  /** What the document doesn't hold could not be saved after all lines have been entered. */
  async function addGoods(picked: SelectedGoods[]): Promise<void> {
    if (!source) return addLines(picked.map((goods) => inPieces(alone(goods), goods)))
    const strange = addOrdered(picked, source)
    if (!strange.length) return
    // Somebody may have added them since.
    const changed = await readSource(source._id)
    const missing = addOrdered(strange, changed)
    if (missing.length) void offerToAdd(changed, missing)
  }
  async function offerToAdd(document: Orders, strange: SelectedGoods[]): Promise<void> {
    const { _id, orders_no, state = 0 } = document
    const kind = kindOf()
    // The same goods may stand there in another colour.
    const names = strange.map(({ name, sku_name }) => `“${name}${sku_name ? `(${sku_name})` : ''}”`)
    const content = `单据${orders_no}中没有${names.join('、')}`
    if (state > 1 || !allows(kind, 'edit', document, ruleUser)) return void common.alert(content)
    if (!(await confirm({ content: `${content}，需先加入单据。`, confirmText: '修改单据' }))) return
    void pages.push(`${forms[kind]}?id=${_id}&referer=list`, {
      async refreshData() {
        addOrdered(strange, await readSource(_id))
      },
    })
  }

  /** Somebody may have corrected the document, or moved some of it, while its rows stood in the form or in a draft. */
  async function readLimits(rows: () => readonly GoodsRow[]): Promise<void> {
    if (!source) return
    const now = await left(await readSource(source._id))
    limitRows(rows(), now)
  }

  return { load, open, addGoods, readLimits }
}
