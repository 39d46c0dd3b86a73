/*
 * Paints a real sales order with a panel in large letters and stores panel and picture together as
 * the company's own template. The order goes through the same formatter as the printed documents,
 * then through PainterTemplate, which turns the panel into a board to paint. At least one sales
 * order has to exist before this runs.
 */
import type { Database } from '../../backend/database/index.ts'
import type { Caller } from '../../backend/caller.ts'
import { openPainter } from '../../backend/printing/paint/drawBoard.ts'
import { saveOwnTemplates } from '../../backend/printing/paint/templates.ts'
import { PainterTemplate, type PanelOptions } from '../../backend/shared.ts'
import { ordersDataFormatter } from '../../src/paper/document.ts'

/**
 * The flex numbers weigh the columns against each other: of 17.6 in all the goods' name has 6,
 * about a third, so a new column makes the others narrower.
 */
const column = (label: string, name: string, flex: number) => ({ label, name, flex })

/** A note for customers who read badly: few columns in large letters. */
const panel: PanelOptions = {
  width: '750px',
  fontSize: '22px',
  elements: [
    { type: 'text', field: 'company.name', fontSize: '34px', fontWeight: 'bold', textAlign: 'center' },
    { type: 'text', label: '电话：', field: 'company.telephone', textAlign: 'center' },
    { type: 'text', label: '客户：', field: 'bizInfo.name', fontSize: '26px', marginTop: '16px' },
    { type: 'text', label: '单号：', field: 'ordersDetail.orders_no' },
    {
      type: 'table',
      field: 'ordersDetail.orders_goods',
      marginTop: '12px',
      style: {
        td: { lineHeight: '34px', borderBottom: '1px solid black', borderRight: '1px solid black', padding: '6px' },
        th: { fontWeight: 'bold' },
      },
      columns: [
        column('序号', '$index', 1.6),
        column('商品', 'goods_name', 6),
        column('数量', 'goods_cnt', 2),
        column('单位', 'goods_unit', 2),
        column('单价', 'goods_price', 3),
        column('金额', 'total_money', 3),
      ],
      columnsFormatter: 'tableFormatter.columns',
      footerFormatter: 'tableFormatter.footer',
    },
    {
      type: 'view',
      display: 'flex',
      marginTop: '16px',
      views: [
        { type: 'text', text: '收货人签字：', lineHeight: '60px' },
        { type: 'image', field: 'ordersDetail.signature_url', width: '100px', height: '60px' },
      ],
    },
    { type: 'text', field: 'themeSet.footerText' },
  ],
}

/** A picture template of the company's own, beside those that come with the app. */
export async function fillPainter(
  db: Database,
  owner: Caller,
  save: (name: string, content: Buffer) => Promise<string>,
) {
  // One order is enough as a sample. With an empty list the next line fails, as there is no id to
  // read.
  const { data } = await owner.call<{ data: { _id: string }[] }>('salesv2/orders/listOrders', { pageSize: 1 })
  const view = await owner.call('salesv2/orders/getOrdersView', { ordersId: data[0]!._id })
  // The formatter is told the kind of order, which has to agree with the type saved on the
  // template below. Of the boards that come back just the first is used, since a template shows
  // one picture.
  const [board] = new PainterTemplate({ template: panel }).getJson(ordersDataFormatter.formatOrders('sales', view))
  // Painted and saved before the template is written, because the template carries the address of
  // the picture.
  const imgUrl = await save('large.jpg', await openPainter()(board!, async () => undefined))
  saveOwnTemplates(db, owner.company, [{ name: '大字送货单', template: 'large', type: 'sales', imgUrl, panel }])
}
