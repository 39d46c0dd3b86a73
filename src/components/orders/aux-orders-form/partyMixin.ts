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

interface Page {
  /** What one supplier or customer has delivered or bought is no affair of the next. */
  dropSource(): void
  saveDraft(): void
}

/** The customer or supplier of the document, and the prices that he gets. */
export function partyMixin(sheet: Sheet, page: Page) {
  const { form, data, startedFrom } = sheet
  const { kind } = form
  const { party: side, isRefund } = trades[kind]
  const isSales = kind === 'sales'

  const card = computed<OrdersParty>(() =>
    data.party_id ? data.party : { name: form.party.choose, contact: '', telephone: '', address: form.party.hint },
  )
  const rate = computed(() => (isSales ? discountRate(data.party) : 0))

  function takeParty(record: Record<string, any>): void {
    const { _id: id, name, contact = '', telephone = '', address = '', sale_grade, sale_discount_rate } = record
    data.party_id = id
    data.party = { id, name, contact, telephone, address, ...(isSales && { sale_grade, sale_discount_rate }) }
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

  /** Goods that were bought are sold at what they sell for, and the other way round. */
  async function takeProposedPrices(): Promise<void> {
    const mode = isSales ? 'sales' : 'purchase'
    const lines: GoodsRow[] = sheet.table()?.getData() ?? []
    const priced = await proposePrices(lines, { mode, storeId: data.party_id, discountRate: rate.value })
    sheet.table()?.initData(priced)
    sheet.table()?.autoCalcAllData()
    sheet.changed()
  }

  function changed(before: string): void {
    const isTurned = /^(sales|purchase):/.test(startedFrom.value)
    if (isTurned) return void takeProposedPrices().catch(() => {}) // told by the request layer
    if (isSales) {
      // Not what is entered before or once he has been chosen.
      if (before && sheet.table()?.getData().length) setTimeout(askToClear, 500)
    } else if (isRefund) {
      page.dropSource()
      // What one supplier delivered cannot go back to another.
      if (kind === 'purchase-refund') sheet.table()?.clear()
    }
  }
  function chooseParty(): void {
    const list = side === 'store' ? routes.store.list : routes.supplier.list
    void pages.push(`${list}?select=true`, {
      selectOk(record: Record<string, any>) {
        const before = data.party_id
        takeParty(record)
        page.saveDraft()
        if (record._id !== before) changed(before)
      },
    })
  }

  return { card, rate, loadParty, chooseParty, takeProposedPrices }
}
