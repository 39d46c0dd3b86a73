import { computed } from 'vue'
import { getStore } from '@/api/storev2'
import { getSupplier } from '@/api/supplierv2'
import { untilFree } from '@/app/untilFree'
import { toldByRequestLayer } from '@/common/http'
import { discountRate } from '@/common/orders/grades'
import { trades } from '@/common/orders/kinds'
import { routes } from '@/common/routes'
import { messages, pages, usePage } from '@/host'
import type { OrdersParty } from '@/records/orders'
import type { GoodsRow } from '@/records/selected'
import { isAt, isFree, proposePrices, type Pricing } from './prices'
import type { Sheet } from './sheet'

/** The customer or supplier of the document, and the prices that he gets. */
export function partyMixin(sheet: Sheet, dropSource: () => void) {
  const { form, data, startedFrom } = sheet
  const { party: side } = trades[form.kind]
  const { ownPrices } = form.party
  const page = usePage()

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

  const lines = (): GoodsRow[] => sheet.table()?.getData() ?? []
  const ask = () =>
    proposePrices(lines(), {
      mode: ownPrices ? 'sales' : 'purchase',
      storeId: data.party_id,
      discountRate: rate.value,
    })
  /** Lines that were entered since the prices were asked for keep theirs. */
  function takePrices(pricing: Pricing): void {
    sheet.table()?.initData(lines().map(pricing))
    sheet.table()?.autoCalcAllData()
    sheet.changed()
  }

  let proposed: Pricing = (line) => line
  /** Goods that were bought are sold at what they sell for, and the other way round. What was typed over that stays. */
  async function takeProposedPrices(): Promise<void> {
    const [party, before] = [data.party_id, proposed]
    const pricing = await ask()
    if (data.party_id !== party) return
    proposed = pricing
    takePrices((line) => (isAt(line, before) ? pricing(line) : line))
  }

  /** Goods were entered before it was known for whom: he may pay other prices than everybody does. */
  async function offerPrices(): Promise<void> {
    if (!lines().some(({ goods_id }) => goods_id)) return
    const party = data.party_id
    const found = await ask()
    const pricing: Pricing = (line) => (isFree(line) ? line : found(line))
    if (!(await untilFree(page)) || data.party_id !== party || lines().every((line) => isAt(line, pricing))) return
    const question = {
      title: '该客户的价格不同',
      content: `是否按“${data.party.name}”的价格更新商品单价？`,
      confirmText: '更新单价',
      cancelText: '保持不变',
    }
    if ((await messages.ask(question)).confirmed) takePrices(pricing)
  }

  async function changed(before: string): Promise<void> {
    const isTurned = /^(sales|purchase):/.test(startedFrom.value)
    if (isTurned) return takeProposedPrices()
    if (ownPrices) {
      if (!before) return offerPrices()
      if (lines().length) return askToClear()
    } else if (form.source) {
      // What one has delivered or bought is no affair of the next.
      dropSource()
      // What one supplier delivered cannot go back to another.
      if (!form.goods.selector) sheet.table()?.clear()
    }
  }
  /** Nothing is saved before it is known at which prices. */
  let settling: Promise<unknown> = Promise.resolve()
  function chooseParty(): void {
    const list = side === 'store' ? routes.store.list : routes.supplier.list
    // What is left with one from whom nothing is bought any more can still go back.
    const which = form.kind === 'purchase' ? '&isOn=true' : ''
    void pages.push(`${list}?select=true${which}`, {
      selectOk(record: Record<string, any>) {
        const before = data.party_id
        takeParty(record)
        sheet.keep()
        if (record._id !== before) settling = toldByRequestLayer(changed(before))
      },
    })
  }

  return { card, rate, loadParty, chooseParty, takeProposedPrices, settled: () => settling }
}
