import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { listAddress } from '@/api/user'
import { getShop, listShopCategorys, listShopGoods, type ShopGoodsQuery } from '@/api/ziruzu'
import { toldByRequestLayer, type ApiReply } from '@/common/http'
import { log } from '@/common/log'
import { device, events, place, storage } from '@/host'
import type {
  CartLine,
  DeliverType,
  Shop,
  ShopCategory,
  ShopConfig,
  ShopGoods,
  ShopPoint,
  ShopStyles,
  UserAddress,
} from '@/records/shop'
import { appStore, pinia } from '@/store'
import { added, counted, emptyCart, withoutOrdered, withTotals, type Cart, type Learned, type News } from './cart'
import { coloursOf } from './colours'

const KEYS = { id: 'app-sps-id', info: 'app-sps-info', styles: 'app-sps-styles', config: 'app-sps-config' }
const SHOP_LIFETIME = 300_000
const CATEGORIES_LIFETIME = 120_000

export const BANNERS = ['/static/shop-banner-1.jpg', '/static/shop-banner-2.jpg']
const defaultStyles = (): ShopStyles => ({ bgImages: BANNERS, bgFilter: true })
const defaultConfig = (): ShopConfig => ({ enableOrder: false, enableStock: false, deliverTypes: [], notices: [] })

export type DeliverAddress = Partial<UserAddress>

/** The shop that a buyer stands in, and what he has in his cart. */
const useShop = defineStore('shop', () => {
  const shopId = ref<string>(storage.get(KEYS.id) || '')
  const shopInfo = ref<Partial<Omit<Shop, 'styles' | 'config'>>>(storage.get(KEYS.info) || {})
  const styles = ref<Partial<ShopStyles>>({ ...defaultStyles(), ...(storage.get(KEYS.styles) || {}) })
  const config = ref<Partial<ShopConfig>>({ ...defaultConfig(), ...(storage.get(KEYS.config) || {}) })
  /** Why nobody can order here, "" while the shop is open. */
  const closed = ref(shopId.value ? '' : '请打开商家发给您的店铺链接')
  /** Another shop is on its way: until then nobody knows what it offers. */
  const isArriving = ref(false)
  let expireTime = 0
  const categoryData = ref<ShopCategory[]>([])
  let categoryExpire = 0
  /** One for each shop: whoever has looked into another finds his cart again. */
  const carts = ref<Record<string, Cart>>({})
  const cartData = computed({
    get: () => carts.value[shopId.value] ?? emptyCart(),
    set: (cart) => void (carts.value[shopId.value] = cart),
  })
  /** What has changed in it without the buyer's doing, until he has seen it. */
  const cartNews = ref<News[]>([])
  /** What was read for the cart: pages that show the same goods follow it. */
  const learned = shallowRef<Learned>({ goods: [], gone: [] })
  const colours = computed(() => {
    const { appTheme } = appStore.appSets
    return coloursOf(styles.value.mainColor, (appTheme === 'auto' ? device.info().theme : appTheme) === 'dark')
  })
  const deliverData = ref<{ type: DeliverType; addr: DeliverAddress }>({ type: 'takeself', addr: {} })
  const location = ref<ShopPoint>([])

  /** What was chosen stays, unless the shop does not offer it. */
  function offered(type: DeliverType): DeliverType {
    const { deliverTypes = [] } = config.value
    return deliverTypes.includes(type) ? type : (deliverTypes[0] ?? 'takeself')
  }

  function updateShopId(id: string) {
    shopId.value = id
    storage.set(KEYS.id, id)
  }
  function updateShopInfo(info: Omit<Shop, 'styles' | 'config'>) {
    updateShopId(info._id)
    shopInfo.value = info
    expireTime = Date.now() + SHOP_LIFETIME
    storage.set(KEYS.info, info)
  }
  function updateStyles(sent: Partial<ShopStyles> = {}) {
    styles.value = { ...defaultStyles(), ...sent }
    storage.set(KEYS.styles, styles.value)
  }
  function updateConfig(sent: Partial<ShopConfig> = {}) {
    const merged = { ...defaultConfig(), ...sent }
    config.value = merged
    storage.set(KEYS.config, merged)
    deliverData.value.type = offered(deliverData.value.type)
  }
  function clearShop() {
    shopInfo.value = {}
    styles.value = {}
    config.value = {}
  }

  const heedClosed = ({ code, message }: ApiReply) => {
    if (code === 'shop-closed' || code === 'shop-gone') closed.value = message
  }
  async function listGoods(query: ShopGoodsQuery) {
    const shop = shopId.value
    try {
      const reply = await listShopGoods(shop, query)
      if (shop === shopId.value) closed.value = ''
      return reply
    } catch (failure) {
      if (shop === shopId.value) heedClosed(failure as ApiReply)
      throw failure
    }
  }

  function clearCart() {
    cartData.value = emptyCart()
    cartNews.value = []
  }
  const forgetNews = (isOver: (news: News) => boolean) =>
    void (cartNews.value = cartNews.value.filter((news) => !isOver(news)))
  function addToCart(line: CartLine) {
    cartData.value = added(cartData.value, line)
    // What had been thrown out has been chosen anew.
    forgetNews(({ goods_id, kind }) => goods_id === line.goods_id && (kind === 'gone' || kind === 'unfit'))
  }
  const putLines = (lines: CartLine[]) => void (cartData.value = withTotals(lines))
  function removeToCart(place: number) {
    const id = cartData.value.goodsList[place]?.goods_id
    putLines(cartData.value.goodsList.filter((_, other) => other !== place))
    if (!cartData.value.goodsIds.includes(id!)) forgetNews(({ goods_id }) => goods_id === id)
  }
  function takeOrdered(lines: CartLine[]) {
    putLines(withoutOrdered(cartData.value.goodsList, lines))
    cartNews.value = []
  }
  const countInCart = (place: number, count: number) =>
    putLines(cartData.value.goodsList.map((line, other) => (other === place ? counted(line, count) : line)))

  /** The cart follows the goods that have just been read. `asked` are those that were looked for. */
  async function renewCart(goods: ShopGoods[], asked?: string[]): Promise<void> {
    if (!cartData.value.totalCount) return
    // Over a slow line the first goods had better not wait for it. Whoever has filled a cart has it.
    const { renewed, withLatest } = await import('./renewal')
    const { lines, news } = renewed(cartData.value.goodsList, goods, asked)
    if (!news.length) return
    putLines(lines)
    cartNews.value = withLatest(cartNews.value, news)
  }
  /** Goods were looked for by their ids: what is not there any more is gone everywhere. */
  async function learn(goods: ShopGoods[], asked: string[]): Promise<void> {
    await renewCart(goods, asked)
    learned.value = { goods, gone: asked.filter((id) => !goods.some(({ goods_id }) => goods_id === id)) }
  }
  async function checkCart(): Promise<void> {
    const { goodsIds: ids } = cartData.value
    if (!ids.length) return
    const shop = shopId.value
    const reply = await toldByRequestLayer(listGoods({ ids }))
    if (reply && shop === shopId.value) await learn(reply.data, ids)
  }

  const updateDeliver = (type: DeliverType, addr: DeliverAddress) => void (deliverData.value = { type, addr })
  /** The chosen address follows the buyer's list: one that he has deleted must be chosen anew. */
  function renewAddress(known: UserAddress[]) {
    const { type, addr } = deliverData.value
    if (addr._id) updateDeliver(type, known.find(({ _id }) => _id === addr._id) ?? {})
  }
  /** Fails when nobody answers: the order could go to an address that is no longer there. */
  async function checkAddress(): Promise<void> {
    const { addr } = deliverData.value
    if (!addr._id) return
    // Nobody has more.
    const { data } = await listAddress({ pageNo: 1, pageSize: 50 })
    if (addr === deliverData.value.addr) renewAddress(data)
  }
  /** The next person on this phone must not order to the address of the one before. */
  function forgetBuyer() {
    carts.value = {}
    cartNews.value = []
    updateDeliver(offered('takeself'), {})
  }
  events.on('uni-id-pages-logout', forgetBuyer)

  /** Chooses a shop, and fetches it when that is due. `cover` starts afresh, with an empty cart. */
  async function loadShop(id: string, cover = false): Promise<void> {
    if (id !== shopId.value) {
      updateShopId(id)
      updateDeliver('takeself', {})
      cartNews.value = []
    }
    if (cover || id !== shopInfo.value._id) clearShop()
    else if (Date.now() <= expireTime) return
    closed.value = ''
    isArriving.value = !shopInfo.value._id
    const reply = await getShop(id).catch((failure: ApiReply) => {
      if (id === shopId.value) heedClosed(failure)
    })
    // Another shop has been chosen meanwhile.
    if (id !== shopId.value) return
    isArriving.value = false
    if (!reply) return
    const { styles: look, config: ways, ...info } = reply.data
    updateStyles(look)
    updateConfig(ways)
    updateShopInfo(info)
  }

  /** Whose categories they are, or will be. */
  let categoryShop = ''
  async function loadCategorys(): Promise<void> {
    const shop = shopId.value
    if (shop === categoryShop && Date.now() <= categoryExpire) return
    if (shop !== categoryShop) categoryData.value = []
    categoryShop = shop
    categoryExpire = Date.now() + CATEGORIES_LIFETIME
    const reply = await listShopCategorys(shop).catch(() => undefined)
    if (shop !== shopId.value) return
    if (reply) categoryData.value = reply.data
    else categoryExpire = 0
  }

  const loadLocation = () =>
    place.current().then(
      ({ longitude, latitude }) => void (location.value = [longitude, latitude]),
      (failure) => log('warn', 'getLocation', failure.message),
    )

  return {
    shopId,
    shopInfo,
    closed,
    isArriving,
    styles,
    config,
    categoryData,
    cartData,
    cartNews,
    learned,
    deliverData,
    location,
    colours,
    shareTitle: computed(() => `快来「${shopInfo.value.name ?? ''}」下单吧！`),
    sharePicture: computed(() => styles.value.bgImages?.[0] ?? ''),
    listGoods,
    clearCart,
    takeOrdered,
    addToCart,
    renewCart,
    learn,
    checkCart,
    removeToCart,
    countInCart,
    updateDeliver,
    renewAddress,
    checkAddress,
    loadShop,
    reloadShop: () => loadShop(shopId.value, true),
    loadCategorys,
    loadLocation,
  }
})

export const shopStore = useShop(pinia)
