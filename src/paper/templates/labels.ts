/*
 * Holds the layouts of pasters and tags as data. `sheet` gives both pasters the same order of
 * elements, which differ in font, columns and the heights of the bottom lines; `tag` gives both
 * tags a barcode of the order number with the date after it. The keys of `pasters` and `tags` are
 * the ids by which the catalogue finds them.
 */
import type { PrintElement, PrintPanel } from '@/records/print'
import { column, contact, rule, shownBy, table, text, worded } from './elements'

const right = { align: 'right' }

/** Sheets of fixed height: the totals stand at the bottom of each. */
const sheet = (size: string | undefined, columns: PrintElement, bottom: [number, number, number]): PrintElement[] => {
  // Without a size this is undefined, and spreading that adds nothing: the customer then falls
  // back to sd-h-md and the total to sd-w-md.
  const font = size && { fontSize: size }
  // The three heights belong to rule, total and date in this order; 880, 916 and 952 stay below
  // the pageHeight of 1040.
  const at = (y: number) => ({ display: 'absolute', x: 0, y })
  return [
    text('客户', 'bizInfo.name', { fontSize: size ?? 'sd-h-md' }),
    { ...contact(), ...font },
    text('联系地址', 'bizInfo.address', { ...font, ...shownBy('ordersBizInfo') }),
    rule(),
    columns,
    rule('-', at(bottom[0])),
    text('合计', 'ordersDetail.orders_total_money', { ...at(bottom[1]), ...right, fontSize: size ?? 'sd-w-md' }),
    text('日期', 'ordersDetail.orders_date', { ...at(bottom[2]), ...right, ...font }),
  ]
}
/**
 * It takes what the counted columns leave: 46 - 7 - 9 - 10 = 20 on the smaller paster, 64 - 12 -
 * 14 - 14 = 24 on the larger.
 */
const name = column('商品名称', 'goods_name', {
  flex: 1,
  align: 'left',
  overflow: 'newline',
  ...worded('ordersGoods.goodsTitle'),
})
const count = worded('ordersGoods.goodsNumber')
const fixed = { charNum: 14, ...right, ...worded('ordersGoods.goodsPriceFixed') }

export const pasters: Record<string, PrintPanel> = {
  d76x130mmV2: {
    cmdType: 'cpcl',
    type: 'paster',
    pageType: 'd76x130mm',
    maxCharLine: 46,
    maxDotsLine: 552,
    pageHeight: 1040,
    elements: sheet(
      undefined,
      table(
        [
          name,
          column('数量', 'goods_cnt', { charNum: 7, ...right, ...count }),
          column('单价', 'goods_price', { charNum: 9, ...right }),
          column('小计', 'total_money', { charNum: 10, ...right }),
        ],
        { lineWidth: 1, fontSize: 'sd', border: false, tdPadding: [6, 0] },
      ),
      [880, 916, 952],
    ),
  },
  d100x150mmV2: {
    cmdType: 'cpcl',
    type: 'ticket',
    pageType: 'd100x150mm',
    maxCharLine: 64,
    maxDotsLine: 768,
    pageHeight: 1200,
    elements: sheet(
      'md',
      table(
        [
          name,
          column('数量', 'goods_cnt', { charNum: 12, ...right, ...count }),
          column('单价', 'goods_price', fixed),
          column('小计', 'total_money', fixed),
        ],
        { fontSize: 'md', border: false, tdPadding: [8, 0] },
      ),
      [1010, 1050, 1110],
    ),
  },
}

const tag = (barType: string): PrintElement[] => [
  { type: 'barcode', label: '条码', field: 'ordersDetail.orders_no', barType, height: 60, align: 'center' },
  text('日期', 'ordersDetail.orders_date', { align: 'left' }),
]
const label: PrintPanel = { cmdType: 'tspl', type: 'tag' }
/**
 * Here maxDotsLine stays below pageWidth: 380 to 400 and 280 to 320.
 */
export const tags: Record<string, PrintPanel> = {
  t50x30mm: {
    ...label,
    pageType: 't50x30mm',
    ...{ maxCharLine: 30, maxDotsLine: 380, pageWidth: 400, pageHeight: 240 },
    elements: tag('128'),
  },
  t40x50mm: {
    ...label,
    pageType: 't40x50mm',
    ...{ maxCharLine: 22, maxDotsLine: 280, pageWidth: 320, pageHeight: 400 },
    elements: tag('128M'),
  },
}
