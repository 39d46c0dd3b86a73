/*
 * Opens the print and picture pages of a money document and builds the options for sharing one.
 * The share menu leads to the same picture page as `toBuildOrders`.
 */
import { paperPage } from '@/common/orders/paperPages'
import { routes } from '@/common/routes'
import type { ShareOptions } from '@/components/kit/aux-share/aux-share.vue'
import { pages } from '@/host'

type PrintKind = 'receipt' | 'payment' | 'dailyacc'

export const toPrintOrders = (ordersType: PrintKind, ordersId: string) =>
  pages.push(paperPage('print', ordersType, ordersId))
export const toBuildOrders = (ordersType: PrintKind, ordersId: string) =>
  pages.push(paperPage('picture', ordersType, ordersId))

/** A money document goes to its party as a picture: its page opens for members only. */
export function shareOptions(
  kind: PrintKind,
  { _id, biz_name = '' }: { _id: string; biz_name?: string },
): ShareOptions {
  // Without a party name the greeting in the title simply has none; the number in the summary is
  // the record's `_id`.
  return {
    content: {
      type: 0,
      title: `您好${biz_name}, 请查收订单`,
      summary: `单号：${_id}`,
      imageUrl: routes.images.share.default,
    },
    menus: [{ img: routes.images.sharemenu.build, text: '单据生图', handle: () => toBuildOrders(kind, _id) }],
    cancelText: '取消',
  }
}
