/*
 * Times a receipt of 200 lines from the order's data to printer bytes, then has a common encoder
 * produce about as much Latin text. The receipt must be measured first, because its size sets the
 * number of rows for the other.
 */
import ReceiptPrinterEncoder from '@point-of-sale/receipt-printer-encoder'
import { ordersDataFormatter } from '../../src/paper/document.ts'
import { encode } from '../../src/paper/gb18030.ts'
import { PrinterTemplate } from '../../src/paper/template.ts'
import { tickets } from '../../src/paper/templates/tickets.ts'
import { measure } from './measure.ts'

const LINES = 200
const RUNS = 200
const WIDTH = 32

const orders_goods = Array.from({ length: LINES }, (_, place) => ({
  ...{ goods_name: `农夫山泉饮用天然水${place}`, goods_unit: '瓶', goods_cnt: 3 },
  ...{ goods_price: 150, total_money: 450 },
}))
const company = { name: '测量商行', telephone: '0571-88123456', address: '解放路118号' }
const orders = { orders_no: 'XSD20270102001', orders_date: Date.UTC(2027, 0, 2), orders_goods }

/** A long receipt from the document to its bytes, beside what a common library needs for as many Latin letters. */
export async function benchPaper(): Promise<void> {
  encode('一') // the table of the characters is read once
  let bytes = 0
  await measure(`小票 ${LINES} 行到字节`, RUNS, async () => {
    // Each run gets its own copy of the order's top level, so fields set there do not reach the
    // next run.
    const data = ordersDataFormatter.formatOrders('sales', { company, orders: { ...orders } })
    const [page] = await new PrinterTemplate({ template: tickets.x58mmV2! }).getData(data)
    bytes = (page!.commandData.data as number[]).length
  })
  // A receipt of 6400 bytes, for example, would be matched by 200 rows. Each row has 31 letters,
  // one less than the width.
  const rows = Math.ceil(bytes / WIDTH)
  const row = 'receipt line of so many letters '.slice(0, WIDTH - 1)
  await measure(`同样长度的拉丁字母，receipt-printer-encoder`, RUNS, async () => {
    const encoder = new ReceiptPrinterEncoder({ columns: WIDTH })
    encoder.initialize()
    for (let line = 0; line < rows; line++) encoder.line(row)
    encoder.encode()
  })
}
