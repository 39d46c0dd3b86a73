import { config } from '@/common/config'
import { net } from '@/host'
import type { OrdersType } from '@/records/orders'
import type { PrintData, RenderData } from '@/records/print'

/** These printers take the pages as pictures. A computer in the shop draws them itself. */
const TAKE_PICTURES = ['lk-cloud-print', 'ym-cloud-print']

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
  if (!TAKE_PICTURES.includes(request.printerType)) return [page('')]
  const sent = { templateId, templateType: 'standard', buildType: 'image', ...request }
  const { status, body } = await net.post(`${config.shareBaseUrl}/api/print/build`, sent)
  if (status !== 200 || !body?.data) throw new Error(body?.message || '远程生成失败')
  return body.data.map(({ imgUrl }: { imgUrl: string }) => page(imgUrl))
}
