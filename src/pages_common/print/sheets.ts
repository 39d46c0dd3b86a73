/*
 * Gives the pages of a document as picture addresses, which the backend is asked to draw only if
 * the cloud printer's languages include 'image'; otherwise one page with an empty address comes
 * back and no request goes out.
 */
import { config } from '@/common/config'
import { cloudPrinterOf } from '@/common/printers'
import { net } from '@/host'
import type { OrdersType } from '@/records/orders'
import type { PrintData, RenderData } from '@/records/print'

interface Request {
  templateId: string
  ordersType: OrdersType
  ordersData: PrintData
  printerType: string
}

/** A document on full sheets of paper, drawn by the backend. */
export async function sheetPictures({ templateId, ...request }: Request): Promise<RenderData[]> {
  const page = (imgUrl: string): RenderData => ({
    templateData: { pageType: templateId, imgUrl },
    commandData: { type: 'image', data: imgUrl },
  })
  // A computer in the shop draws them itself.
  if (!cloudPrinterOf(request.printerType)?.languages.includes('image')) return [page('')]
  const sent = { templateId, templateType: 'standard', buildType: 'image', ...request }
  const { status, body } = await net.post(`${config.shareBaseUrl}/api/print/build`, sent)
  // A 200 without data fails too, with the backend's own message if it sent one.
  if (status !== 200 || !body?.data) throw new Error(body?.message || '远程生成失败')
  return body.data.map(({ imgUrl }: { imgUrl: string }) => page(imgUrl))
}
