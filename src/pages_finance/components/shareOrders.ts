import { config } from '@/common/config'
import { paperPage } from '@/common/orders/paperPages'
import { routes } from '@/common/routes'
import type { ShareOptions } from '@/components/kit/aux-share/aux-share.vue'
import { pages } from '@/host'

type PrintKind = 'receipt' | 'payment' | 'dailyacc'

export const toPrintOrders = (ordersType: PrintKind, ordersId: string) =>
  pages.push(paperPage('print', ordersType, ordersId))
export const toBuildOrders = (ordersType: PrintKind, ordersId: string) =>
  pages.push(paperPage('picture', ordersType, ordersId))

/** A money document as a link for its party, or as a picture. */
export function shareOptions(
  kind: PrintKind,
  { _id, biz_name = '' }: { _id: string; biz_name?: string },
): ShareOptions {
  const detail = { receipt: 'receiptDetail', payment: 'paymentDetail', dailyacc: 'dailyaccDetail' } as const
  const { build, wechatfriend } = routes.images.sharemenu
  return {
    content: {
      type: 0,
      href: `${config.shareBaseUrl}/app/#${routes.finance[detail[kind]]}?share=true&id=${_id}`,
      title: `您好${biz_name}, 请查收订单`,
      summary: `单号：${_id}`,
      imageUrl: routes.images.share.default,
    },
    menus: [
      { img: wechatfriend, text: '微信分享', share: 'shareSystem' },
      { img: build, text: '单据生图', handle: () => toBuildOrders(kind, _id) },
    ],
    cancelText: '取消',
  }
}
