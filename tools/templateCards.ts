/*
 * Renders every listed picture template with made-up business data and saves each result as a
 * small PNG under public. The logo and the signature are drawn first with the same painter,
 * because the example data contains them as finished data URLs. For each template the example is
 * formatted, built into a board, painted and shrunk.
 */
import sharp from 'sharp'
import { openPainter } from '../backend/printing/paint/drawBoard.ts'
import { PAINTER_TEMPLATES } from '../backend/shared.ts'
import { PAINTER_TEMPLATE_LIST } from '../src/paper/board/index.ts'
import { ordersDataFormatter } from '../src/paper/document.ts'
import type { PainterNode } from '../src/records/board.ts'
import type { OrdersViewData } from '../src/records/print.ts'

/** Draws what the cards of the picture templates show, from an example: they would soon differ from real pictures. */
const draw = openPainter()

/** A few letters as a picture of their own. */
async function stamp(text: string, css: PainterNode['css']): Promise<string> {
  // The board is as wide as the text's own box, so the picture has no margin beside it.
  const { width } = css
  const board = { name: 'root', css: { width }, views: [{ type: 'text' as const, text, css }] }
  const picture = await draw(board, async () => undefined, 'png')
  return `data:image/png;base64,${picture.toString('base64')}`
}
/**
 * One line as high as the box is wide makes a 70 by 70 tile with the letter centred from top to
 * bottom.
 */
const square = { display: 'block', width: '70px', lineHeight: '70px', fontSize: '40px', fontWeight: 'bold' }
const logoUrl = await stamp('宏', { ...square, textAlign: 'center', background: '#e8505b', color: 'white' })
const create_signurl = await stamp('陈存', {
  ...{ display: 'block', width: '100px', lineHeight: '50px' },
  ...{ fontSize: '42px', fontFamily: 'LingHaiLiShu', background: 'white' },
})

const goods = (goods_name: string, goods_spec: string, goods_unit: string, goods_cnt: number, goods_price: number) => ({
  ...{ goods_name, goods_spec, goods_unit, goods_cnt, goods_price },
  total_money: goods_cnt * goods_price,
})
const GOODS = [
  goods('冰红茶', '500ml', '箱', 10, 3450),
  goods('可乐', '330ml', '箱', 8, 4560),
  goods('天然水', '550ml', '箱', 12, 2880),
  goods('奶油花生', '150g', '袋', 20, 480),
  goods('苏打饼干', '400g', '包', 15, 980),
]
/**
 * The five lengths add up to 148.5, the count that each cloth line is given below; change them
 * together.
 */
const pieces = { goods_cnt_items: [30, 28.5, 31, 29, 30], bh_size_cnt: 162.4 }
const CLOTH = ['纯棉斜纹布', '亚麻混纺', '牛津布'].map((name) => ({
  ...goods(name, '1.5m', '米', 148.5, 1600),
  ...pieces,
}))

/** Money that comes for goods, goes for goods, and comes in otherwise. */
const SETTLE_TYPES: Record<string, number> = { receipt: 10, payment: 20, dailyacc: 51 }

/**
 * Builds one document that suits all templates, with cloth for 'bhTempl' and groceries for the
 * others. The groceries come to 65 pieces and 129840 in money.
 */
function example(template: string, type: string): OrdersViewData {
  const lines = template === 'bhTempl' ? CLOTH : GOODS
  const sum = (name: 'goods_cnt' | 'total_money') => lines.reduce((total, line) => total + line[name], 0)
  const total = sum('total_money')
  // Undefined for types that are not about money; only those get a paintSet, whose table items are
  // all the fields of the first line.
  const settle_type = SETTLE_TYPES[type]
  const shown = { showGoodsSummary: true, showUnSettleAccumulate: true, showWxQrcode: false }
  return {
    company: { name: '宏达饮品零食', telephone: '0571-88236011', address: '青石镇农贸市场B区26号', logoUrl },
    bizInfo: {
      ...{ name: '惠民生活超市', contact: '周建国', telephone: '13857152206' },
      address: '青石镇解放路118号（菜市场东门）',
    },
    ...(!settle_type && {
      paintSet: { ...shown, tableItems: Object.keys(lines[0]!) },
    }),
    orders: {
      ...{ orders_no: 'XSD20250318005', orders_date: Date.parse('2025-03-18T12:00') },
      ...{ create_uname: '陈存', approved_name: '李梅', create_signurl, reason_type: 11 },
      ...{ orders_goods: lines, goods_total_count: sum('goods_cnt'), orders_total_money: total, actual_money: total },
      ...{ prev_unsettle_money: 260000, settle_money: 100000, total_unsettle_money: 160000 + total },
      ...{ account_name: '微信', settle_type, subject_name: '其他收入' },
    },
  }
}

// One after another, each picture overwriting the file that the list names for its card.
for (const { template, type, imgUrl } of PAINTER_TEMPLATE_LIST) {
  const data = ordersDataFormatter.formatOrders(type, example(template, type))
  const { data: board } = PAINTER_TEMPLATES[template]!.build(data, { themeData: data.themeSet })
  const picture = await draw(board, async () => undefined, 'png')
  // A width of 520 and a palette of 32 colours keep the files small; the path counts from the
  // folder the script is run in.
  await sharp(picture).resize({ width: 520 }).png({ palette: true, colours: 32 }).toFile(`public${imgUrl}`)
}
