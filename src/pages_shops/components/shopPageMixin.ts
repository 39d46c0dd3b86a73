import { watch } from 'vue'
import { common } from '@/common/common'
import { config } from '@/common/config'
import { routes } from '@/common/routes'
import { events, onBackPress, onLoad, onShow, pages, share, usePage } from '@/host'
import type { DeliverType, ShopRow, UserAddress } from '@/records/shop'
import { appStore } from '@/store'
import { shopStore } from './shopStore'

export const DELIVER_TYPES: Record<DeliverType, { name: string; icon: string }> = {
  takeself: { name: '自提', icon: 'shop' },
  takeout: { name: '配送', icon: 'courier-delivery' },
  delivery: { name: '快递', icon: 'logistics' },
}

/** Who came by a link has no page below this one: going back leads him into the shop, not into the trader's app. */
export function backToShop(shop = () => shopStore.shopId): void {
  onBackPress(() => {
    if (pages.stack().length > 1) return false
    void pages.relaunch(shopPath(routes.shop.home, { spsid: shop() }))
    return true
  })
}

/** How a guest wants his order, while he logs in for it. */
let wished: DeliverType | undefined
events.on('uni-id-pages-login-success', () => {
  if (wished && shopStore.config.deliverTypes?.includes(wished)) shopStore.updateDeliver(wished, {})
  wished = undefined
})

/** The login, and back to this very page with what the buyer has chosen there. */
export function toLogin(uniIdRedirectUrl = '', type?: DeliverType): void {
  wished = type
  const { route, query } = pages.stack().at(-1)!
  const isHere = `/${route}` === uniIdRedirectUrl
  common.toLogin({
    uniIdRedirectUrl: isHere ? uniIdRedirectUrl + common.getParams(query) : shopPath(uniIdRedirectUrl),
  })
}

/** A page for which the buyer must be known. */
export function toPage(path: string, uniIdRedirectUrl: string = routes.shop.mine): void {
  if (!path) common.msg('该功能暂不可用')
  else if (appStore.hasLogin) void pages.push(shopPath(path))
  else toLogin(uniIdRedirectUrl)
}

const shownPage = () => `/${pages.stack().at(-1)?.route}`

export function switchShop(): void {
  const from = shownPage()
  void pages.push(shopPath(routes.shop.selecter, { select: 'true' }), {
    selectOk: ({ _id }: ShopRow) => void pages.replace(`${from}?spsid=${_id}`),
  })
}

/** Where the order is brought. */
export function chooseAddress(type: DeliverType, chosen = () => {}): void {
  void pages.push(shopPath(routes.shop.address, { select: 'true' }), {
    selectOk(address: UserAddress) {
      shopStore.updateDeliver(type, address)
      chosen()
    },
  })
}

/** From the page on which the way was chosen, as long as the buyer is still there. */
function toGoods(from: string): void {
  if (from !== routes.shop.goods && shownPage() === from) void pages.replace(shopPath(routes.shop.goods))
}

/** How the order reaches the buyer. What is brought needs an address, and an address its owner. */
export function switchDeliver(type: DeliverType, force = false): void {
  if (!force && type === shopStore.deliverData.type) return
  const from = shownPage()
  if (type === 'takeself') {
    shopStore.updateDeliver(type, {})
    return toGoods(from)
  }
  if (!appStore.hasLogin) return toLogin(routes.shop.goods, type)
  chooseAddress(type, () => common.delay(100, () => toGoods(from)))
}

/** Sends a card that opens a page of the shop. */
export function shareShop(path: string, title = shopStore.shareTitle): void {
  const { shareAppId: programId, shareProgramType: programType } = config.weixin
  const card = { title, picture: shopStore.sharePicture, link: `#${path}`, path, programId, programType }
  share.card(card).catch(() => {}) // he has changed his mind
}

/** A page of the shop that is open. Its address names the shop, so that it leads there from anywhere. */
export const shopPath = (page: string, query: Record<string, string> = {}): string =>
  page + common.getParams({ ...(shopStore.shopId && { spsid: shopStore.shopId }), ...query })

/** A page inside the shop that its address names. An address without one gets that of the shop that was open last. */
export function inShop(): void {
  const page = usePage()
  onLoad(({ spsid, ...query }) => {
    if (spsid) void shopStore.loadShop(spsid)
    else if (shopStore.shopId) void pages.replace(shopPath(`/${page.route}`, query))
  })
  // On a page in front the buyer may have been in another shop.
  onShow(() => {
    const { spsid } = page.query
    if (spsid && spsid !== shopStore.shopId) void shopStore.loadShop(spsid)
  })
}

/** A page inside a shop that goes by its name. */
export function shopPageMixin(changed: () => unknown = () => {}): void {
  const page = usePage()
  inShop()
  watch(
    () => shopStore.shopInfo.name,
    (name) => name && page.setTitle(name),
    { immediate: true },
  )
  watch(() => shopStore.shopId, changed)
}
