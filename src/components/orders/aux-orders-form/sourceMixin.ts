import { ref } from 'vue'
import { ordersApi } from '@/api/orders'
import { common } from '@/common/common'
import { toldByRequestLayer } from '@/common/http'
import { returnLines } from '@/common/orders/lines'
import { ordersTotals, shareOff, type LetOff } from '@/common/orders/totals'
import type { Orders, OrdersData, TradeKind } from '@/records/orders'
import type { GoodsRow } from '@/records/selected'
import { keepTotal } from '../aux-orders-table/rules'
import { limitReturn } from './returnLimits'
import type { Sheet } from './sheet'

interface Selecter {
  open(): unknown
  close(): unknown
}

/** The order that a return takes back, and what it is credited with. */
export function sourceMixin(sheet: Sheet, selecter: () => Selecter | null) {
  const { form, data } = sheet
  const sourceKind: TradeKind = form.kind === 'sales-refund' ? 'sales' : 'purchase'
  const { getOrders } = ordersApi(sourceKind)

  const nothing: LetOff = { discount: 0, goods: 0 }
  /** What an order was let off as a whole, for goods that come to so much: a return is credited with its share less. */
  let letOff = nothing
  /** What this return has been credited without already, as long as it counts among those of its order. */
  let ownShare = nothing
  let ownLines: Orders['orders_goods'] = []
  const credited = ref(0)

  /** A return that is taken up again carries its share of what is left by now: the last one all of it. */
  async function readLetOff(id: string): Promise<void> {
    const reply = await toldByRequestLayer(getOrders(id))
    if (!reply || id !== data.rel_orders_id) return
    const { orders_goods, left_discount_money = 0 } = reply.data
    letOff = {
      discount: left_discount_money + ownShare.discount,
      goods: ordersTotals({ lines: returnLines(orders_goods) }).goods_total_money + ownShare.goods,
    }
    limitReturn(sheet.table()?.getLines() ?? [], orders_goods ?? [], ownLines)
    sheet.changed()
  }

  function takeSource({ _id, orders_no, create_uname = '', orders_goods = [], left_discount_money = 0 }: Orders): void {
    data.rel_orders_id = _id
    data.rel_orders = { orders_id: _id, orders_no, orders_uname: create_uname }
    const lines = returnLines(orders_goods).map((line) => ({ ...keepTotal(line), __max_goods_cnt: line.goods_cnt }))
    letOff = { discount: left_discount_money, goods: ordersTotals({ lines }).goods_total_money }
    sheet.table()?.initData(lines as GoodsRow[], true)
    sheet.changed()
    if (!lines.length) common.msg(`单据${orders_no}已全部退货`)
  }
  const loadSource = async (id: string): Promise<void> => takeSource((await getOrders(id)).data)

  return {
    sourceKind,
    credited,
    loadSource,
    credit: (lines: readonly { total_money: number }[]): number => (credited.value = shareOff(letOff, lines)),
    /** A document was put into the form. */
    keepLetOff({ orders_discount_money = 0, goods_total_money = 0 }: Partial<OrdersData>): void {
      letOff = { discount: orders_discount_money, goods: goods_total_money }
      if (data.rel_orders_id) void readLetOff(data.rel_orders_id)
    },
    /** An approved return counts among those of its order. */
    keepOwnShare({ state = 0, orders_discount_money = 0, goods_total_money = 0, orders_goods }: Orders): void {
      ownShare = state > 0 ? { discount: orders_discount_money, goods: goods_total_money } : nothing
      ownLines = state > 0 ? orders_goods : []
    },
    dropSource(): void {
      letOff = nothing
      for (const row of sheet.table()?.getLines() ?? []) delete row.__max_goods_cnt
      data.rel_orders_id = ''
      data.rel_orders = undefined
      sheet.changed()
    },
    chooseSource(): void {
      if (!data.party_id) return common.msg(form.source!.noParty)
      selecter()?.open()
    },
    sourceChosen([chosen]: Orders[]): void {
      if (!chosen) return
      selecter()?.close()
      void loadSource(chosen._id)
    },
  }
}
