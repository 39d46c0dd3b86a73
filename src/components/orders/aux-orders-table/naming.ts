import { watch } from 'vue'
import type { GoodsRow } from '@/records/selected'

/** What goods are found by. */
export const NAMES = ['goods_name', 'goods_no']

/**
 * Puts other goods into a line that was given their name, or the same ones in another spec; answers the id of those that the
 * text stands for.
 */
export type Rename = (row: GoodsRow, text: string, field: string) => Promise<string | undefined>

/** Whether a text that is typed there says which of the picked goods is sold, as its name does. */
export const isSpecOfGoods = (row: GoodsRow, field: string): boolean => field === 'goods_spec' && !!row.goods_id

/** A line must not name one article and sell another. */
export function naming(underWay: () => number, rename: () => Rename | undefined) {
  /** Goods that were found or scanned stand in their lines. */
  const arrived = (): Promise<void> =>
    new Promise((resolve) => {
      if (!underWay()) return resolve()
      const stop = watch(underWay, (left) => {
        if (left) return
        stop()
        resolve()
      })
    })

  /**
   * After a name was typed: what is called like goods is these goods. Where it is not known which are meant, the changed
   * name of picked goods comes back, and so does their spec.
   */
  async function checkName(row: GoodsRow, field: string, before: unknown): Promise<void> {
    const { goods_id, [field]: typed } = row
    const text = String(typed ?? '').trim()
    const ask = rename()
    const isAsked = isSpecOfGoods(row, field) || (NAMES.includes(field) && text)
    if (!ask || !isAsked || typed === before) return
    const meant = await ask(row, text, field)
    await arrived()
    if (goods_id && meant !== goods_id && row.goods_id === goods_id && row[field] === typed) row[field] = before
  }
  return { arrived, checkName }
}
