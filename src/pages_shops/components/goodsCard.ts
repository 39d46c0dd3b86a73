/*
 * Builds a share sheet with a single entry, which sends a WeChat mini program card. Picture and
 * path are read from the open shop at the moment of the call.
 */
import { config } from '@/common/config'
import { routes } from '@/common/routes'
import type { ShareOptions } from '@/components/kit/aux-share/aux-share.vue'
import type { ShopGoods } from '@/records/shop'
import { shopPath, shopStore } from './front'

/** One goods for a friend: the card opens the shop with it. */
export function goodsCard({ name, goods_id }: ShopGoods): ShareOptions {
  const { shareAppId: id, shareProgramType: type } = config.weixin
  // shopPath puts the open shop's spsid before buyGoodsId, so the goods must be one of that
  // shop's.
  const path = shopPath(routes.shop.goods, { buyGoodsId: goods_id })
  const miniProgram = { id, type, path }
  return {
    content: { type: 0, title: name, summary: name, imageUrl: shopStore.sharePicture },
    menus: [
      {
        img: routes.images.sharemenu.wechatfriend,
        text: '微信分享',
        share: { provider: 'weixin', scene: 'WXSceneSession', type: 5, miniProgram },
      },
    ],
    cancelText: '取消',
  }
}
