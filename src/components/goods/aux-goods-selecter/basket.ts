import { computed, onBeforeUnmount, shallowReactive, type Ref } from 'vue'
import type { SelectedGoods } from '@/records/selected'
import type { ListedGoods } from './picks'

export type BizType = 'return' | 'exchange'

export const idOf = ({ _id, goods_id }: SelectedGoods): string => _id ?? goods_id ?? ''

/** What has been picked of each goods, in the order of picking, until the form has taken it over. */
export function pickBasket(bizType: Ref<BizType | undefined>) {
  /** Lines are replaced, never changed: cards compare them. */
  const newPicks = () => shallowReactive(new Map<string, SelectedGoods[]>())
  /** What was picked to be sold must not come back as a return, nor the other way round. */
  const all = { sale: newPicks(), return: newPicks(), exchange: newPicks() }
  const picks = computed(() => all[bizType.value ?? 'sale'])
  const records = new Map<string, ListedGoods>()

  function pick(goods: ListedGoods, lines: SelectedGoods[]) {
    records.set(idOf(goods), goods)
    if (lines.length) picks.value.set(idOf(goods), lines)
    else picks.value.delete(idOf(goods))
  }

  let handedOver: ReturnType<typeof setTimeout> | undefined
  /** What was handed over belongs to the form and must not be counted again. */
  function settle() {
    if (!handedOver) return
    clearTimeout(handedOver)
    handedOver = undefined
    picks.value.clear()
  }
  onBeforeUnmount(() => clearTimeout(handedOver))

  return {
    picks,
    pick,
    settle,
    /** The goods that a picked line is of. */
    recordOf: (line: SelectedGoods) => records.get(idOf(line))!,
    isHandedOver: () => !!handedOver,
    /** The counts stay while the popup sinks. */
    handOver: () => void (handedOver = setTimeout(settle, 500)),
    clear: () => Object.values(all).forEach((some) => some.clear()),
    /** Takes out what was picked to be sold of a goods. */
    takeSale(goods: ListedGoods): SelectedGoods[] | undefined {
      const lines = all.sale.get(idOf(goods))
      all.sale.delete(idOf(goods))
      return lines
    },
  }
}
