/*
 * Lists the templates a shop may choose from and hands out the layouts behind them. Compact rows
 * are widened into entries once, when the module loads, and `list` resolves to them. `getTemplate`
 * looks an id up in the records of tickets, pasters or tags. Nothing but the id joins the two, so
 * a row and its layout must be spelled alike.
 */
import { entryOf } from '@/common/entryOf'
import { tradeKinds } from '@/common/orders/kinds'
import type { OrdersType } from '@/records/orders'
import type { PrintPanel } from '@/records/print'
import { pasters, tags } from './labels'
import { tickets } from './tickets'

/** What a shop can print from the start. */
export interface TemplateCatalogueEntry {
  type: string
  name: string
  /** The template's id. */
  value: string
  /**
   * Pasters, full sheets and tags carry none.
   */
  group?: '默认' | '旧版本'
  orders_type: OrdersType[]
  imgUrl: string
}
export interface TemplateCatalogue {
  list(): Promise<TemplateCatalogueEntry[]>
  /** Nothing for the older layouts, which are drawn by code, and for full sheets, which the backend draws. */
  getTemplate(id: string): Promise<PrintPanel | undefined>
}

type Row = [value: string, name: string, kinds: OrdersType[], more?: Partial<TemplateCatalogueEntry>]
const SALES: OrdersType[] = ['sales', 'sales-refund']
const GOODS: OrdersType[] = tradeKinds
/**
 * Pasters borrow only the picture from here and stay without a group.
 */
const OLD = { group: '旧版本', imgUrl: 'x58mm-old.png' } as const

function catalogue(
  type: string,
  rows: Row[],
  usual: Partial<TemplateCatalogueEntry>,
  data: Record<string, PrintPanel> = {},
): TemplateCatalogue {
  // Later spreads win: x58mm first gets the group 默认 from `usual`, then 旧版本 and the older picture
  // from `more`. The array is built once per catalogue, so callers of `list` share it.
  const entries = rows.map(([value, name, orders_type, more]) => ({
    type,
    name,
    value,
    orders_type,
    imgUrl: '',
    ...usual,
    ...more,
  }))
  return {
    list: () => Promise.resolve(entries),
    // The full sheets pass no `data`, so their ids are looked up in an empty record.
    getTemplate: (id) => Promise.resolve(entryOf(data, id)),
  }
}

/**
 * Names may repeat: x58mm, x58mmReceipt and x58mmPayment all read 小票x58mm and are told apart by id
 * and kinds.
 */
export const TEMPLATE_CATALOGUES: Record<'ticket' | 'paster' | 'standard' | 'tag', TemplateCatalogue> = {
  ticket: catalogue(
    'ticket',
    [
      ['x58mmV2', '小票x58mmV2', GOODS],
      ['x80mmV2', '小票x80mmV2', GOODS],
      ['x110mmV2', '小票x110mmV2', GOODS],
      ['x58mmReceipt', '小票x58mm', ['receipt']],
      ['x58mmPayment', '小票x58mm', ['payment']],
      ['x110mmReceipt', '小票x110mmV2', ['receipt']],
      ['x110mmPayment', '小票x110mmV2', ['payment']],
      ['fe58mm', '飞鹅x58mm', GOODS],
      ['fe58mmReceipt', '飞鹅x58mm', ['receipt']],
      ['fe58mmPayment', '飞鹅x58mm', ['payment']],
      ['xh58mm', '芯烨x58mm', GOODS],
      ['xh58mmReceipt', '芯烨x58mm', ['receipt']],
      ['xh58mmPayment', '芯烨x58mm', ['payment']],
      ['x58mm', '小票x58mm', SALES, OLD],
      ['x80mm', '小票x80mm', SALES, OLD],
      ['x110mm', '小票x110mm', [...SALES, 'receipt'], OLD],
    ],
    { group: '默认', imgUrl: 'x58mm-V2.png' },
    tickets,
  ),
  paster: catalogue(
    'paster',
    [
      ['d76x130mmV2', '76x130mmV2', SALES],
      ['d100x150mmV2', '100x150mmV2', SALES],
      ['d76x130mm', '76x130mm', SALES],
      ['d100x150mm', '100x150mm', SALES],
    ],
    { imgUrl: OLD.imgUrl },
    pasters,
  ),
  standard: catalogue(
    'standard',
    [
      ['a4', 'A4(标准)', GOODS],
      ['a4xl', 'A4(横版)', GOODS],
      ['d241x140mm', '241x140mm', GOODS],
      ['d190x130mm', '190x130mm', GOODS],
      ['d241x93mm', '241x93mm', GOODS],
    ],
    { imgUrl: 'a4.png' },
  ),
  tag: catalogue(
    'tag',
    [
      ['t40x50mm', '标签40x50mm', ['sales']],
      ['t50x30mm', '标签50x30mm', ['sales']],
    ],
    {},
    tags,
  ),
}
