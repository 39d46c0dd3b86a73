import { computed } from 'vue'
import { getStore } from '@/api/storev2'
import { getSupplier } from '@/api/supplierv2'
import { discountRate } from '@/common/orders/grades'
import { trades } from '@/common/orders/kinds'
import { routes } from '@/common/routes'
import { messages, pages } from '@/host'
import type { OrdersParty } from '@/records/orders'
import type { GoodsRow } from '@/records/selected'
import { proposePrices } from './prices'
import type { Sheet } from './sheet'

/** The customer or supplier of the document, and the prices that he gets. */
export function partyMixin(sheet: Sheet, dropSource: () => void) {
  const { form, data, startedFrom } = sheet
  const { party: side } = trades[form.kind]
  const { ownPrices } = form.party

  const card = computed<OrdersParty>(() =>
    data.party_id ? data.party : { name: form.party.choose, contact: '', telephone: '', address: form.party.hint },
  )
  const rate = computed(() => (ownPrices ? discountRate(data.party) : 0))

  function takeParty(record: Record<string, any>): void {
    const { _id: id, name, contact = '', telephone = '', address = '', sale_grade, sale_discount_rate } = record
    data.party_id = id
    data.party = { id, name, contact, telephone, address, ...(ownPrices && { sale_grade, sale_discount_rate }) }
  }
  async function loadParty(id: string): Promise<void> {
    data.party_id = id
    const { data: record } = await (side === 'store' ? getStore(id) : getSupplier(id))
    // On a slow line another one may have been chosen meanwhile.
    if (data.party_id === id) takeParty({ ...record, _id: id })
  }

  async function askToClear(): Promise<void> {
    const question = { title: '客户已变更', content: '是否清空商品清单, 重新选择？', confirmText: '确认清空' }
    if ((await messages.ask(question)).confirmed) sheet.table()?.clear()
  }

  const proposed = (lines: readonly GoodsRow[]) =>
    proposePrices(lines, {
      mode: ownPrices ? 'sales' : 'purchase',
      storeId: data.party_id,
      discountRate: rate.value,
    })
  function takePrices(priced: readonly GoodsRow[]): void {
    sheet.table()?.initData(priced)
    sheet.table()?.autoCalcAllData()
    sheet.changed()
  }
  /** Goods that were bought are sold at what they sell for, and the other way round. */
  const takeProposedPrices = async (): Promise<void> => takePrices(await proposed(sheet.table()?.getData() ?? []))

  /** Goods were entered before it was known for whom: he may pay other prices than everybody does. */
  async function offerPrices(): Promise<void> {
    const lines = sheet.table()?.getData() ?? []
    if (!lines.some(({ goods_id }) => goods_id)) return
    const priced = await proposed(lines)
    const isOther = priced.some(({ goods_price }, place) => Number(goods_price) !== Number(lines[place]!.goods_price))
    const question = {
      title: '该客户的价格不同',
      content: `是否按“${data.party.name}”的价格更新商品单价？`,
      confirmText: '更新单价',
      cancelText: '保持不变',
    }
    if (isOther && (await messages.ask(question)).confirmed) takePrices(priced)
  }

  function changed(before: string): void {
    const isTurned = /^(sales|purchase):/.test(startedFrom.value)
    if (isTurned) return void takeProposedPrices().catch(() => {}) // told by the request layer
    if (ownPrices) {
      if (!before) return void offerPrices().catch(() => {}) // told by the request layer
      // Not what is entered once he has been chosen.
      if (sheet.table()?.getData().length) setTimeout(askToClear, 500)
    } else if (form.source) {
      // What one has delivered or bought is no affair of the next.
      dropSource()
      // What one supplier delivered cannot go back to another.
      if (!form.goods.selector) sheet.table()?.clear()
    }
  }
  function chooseParty(): void {
    const list = side === 'store' ? routes.store.list : routes.supplier.list
    void pages.push(`${list}?select=true`, {
      selectOk(record: Record<string, any>) {
        const before = data.party_id
        takeParty(record)
        sheet.keep()
        if (record._id !== before) changed(before)
      },
    })
  }

  return { card, rate, loadParty, chooseParty, takeProposedPrices }
}
