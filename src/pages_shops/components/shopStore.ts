import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { getShop, listShopCategorys, listShopGoods } from '@/api/ziruzu'
import { log } from '@/common/log'
import { events, place, storage } from '@/host'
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
import { pinia } from '@/store'
import { added, counted, emptyCart, renewed, withTotals } from './cart'
import { coloursOf, DEFAULT_COLOUR } from './colours'

const KEYS = { id: 'app-sps-id', info: 'app-sps-info', styles: 'app-sps-styles', config: 'app-sps-config' }
const SHOP_LIFETIME = 300_000
const CATEGORIES_LIFETIME = 120_000

export const GROUNDS = ['/static/shop-ground-1.svg', '/static/shop-ground-2.svg']
const defaultStyles = (): ShopStyles => ({ mainColor: DEFAULT_COLOUR, bgImages: GROUNDS, bgFilter: true })
const defaultConfig = (): ShopConfig => ({ enableOrder: false, enableStock: false, deliverTypes: [], notices: [] })

export type DeliverAddress = Partial<Omit<UserAddress, '_id'>>

/** The shop that a buyer stands in, and what he has in his cart. */
const useShop = defineStore('shop', () => {
  const shopId = ref<string>(storage.get(KEYS.id) || '')
  const shopInfo = ref<Partial<Omit<Shop, 'styles' | 'config'>>>(storage.get(KEYS.info) || {})
  const styles = ref<Partial<ShopStyles>>({ ...defaultStyles(), ...(storage.get(KEYS.styles) || {}) })
  const config = ref<Partial<ShopConfig>>({ ...defaultConfig(), ...(storage.get(KEYS.config) || {}) })
  let expireTime = 0
  const categoryData = ref<ShopCategory[]>([])
  let categoryExpire = 0
  const cartData = ref(emptyCart())
  /** What has changed in it without the buyer's doing, until he has seen it. */
  const cartNews = ref<string[]>([])
  const deliverData = ref<{ type: DeliverType; addr: DeliverAddress }>({ type: 'takeself', addr: {} })
  const location = ref<ShopPoint>([])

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
    // What was chosen stays, unless the shop does not offer it.
    const { type } = deliverData.value
    if (!merged.deliverTypes.includes(type)) deliverData.value.type = merged.deliverTypes[0] ?? 'takeself'
  }
  function clearShop() {
    shopInfo.value = {}
    styles.value = {}
    config.value = {}
  }

  function clearCart() {
    cartData.value = emptyCart()
    cartNews.value = []
  }
  const addToCart = (line: CartLine) => void (cartData.value = added(cartData.value, line))
  const putLines = (lines: CartLine[]) => void (cartData.value = withTotals(lines))
  const removeToCart = (place: number) => putLines(cartData.value.goodsList.filter((_, other) => other !== place))
  const countInCart = (place: number, count: number) =>
    putLines(cartData.value.goodsList.map((line, other) => (other === place ? counted(line, count) : line)))

  /** The cart follows the goods that have just been read. `asked` are those that were looked for. */
  function renewCart(goods: ShopGoods[], asked?: string[]) {
    const { lines, news } = renewed(cartData.value.goodsList, goods, asked)
    if (!news.length) return
    putLines(lines)
    cartNews.value = [...new Set([...cartNews.value, ...news])]
  }
  async function checkCart(): Promise<void> {
    const { goodsIds: ids } = cartData.value
    if (!ids.length) return
    const shop = shopId.value
    const reply = await listShopGoods({ ids }).catch(() => undefined) // told by the request layer
    if (reply && shop === shopId.value) renewCart(reply.data, ids)
  }

  const updateDeliver = (type: DeliverType, addr: DeliverAddress) => void (deliverData.value = { type, addr })
  /** The next person on this phone must not order to the address of the one before. */
  function forgetBuyer() {
    clearCart()
    updateDeliver('takeself', {})
  }
  events.on('uni-id-pages-logout', forgetBuyer)

  /** Chooses a shop, and fetches it when that is due. `cover` starts afresh, with an empty cart. */
  async function loadShop(id: string, cover = false): Promise<void> {
    updateShopId(id)
    const isOther = id !== shopInfo.value._id
    if (isOther || cover) {
      clearShop()
      clearCart()
    } else if (Date.now() <= expireTime) return
    if (isOther) updateDeliver('takeself', {})
    const reply = await getShop(id).catch(() => undefined) // told by the request layer
    // Another shop has been chosen meanwhile.
    if (!reply || id !== shopId.value) return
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
    const reply = await listShopCategorys().catch(() => undefined)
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
    styles,
    config,
    categoryData,
    cartData,
    cartNews,
    deliverData,
    location,
    colours: computed(() => coloursOf(styles.value.mainColor)),
    shareTitle: computed(() => `快来「${shopInfo.value.name ?? ''}」下单吧！`),
    sharePicture: computed(() => styles.value.bgImages?.[0] ?? ''),
    clearCart,
    addToCart,
    renewCart,
    checkCart,
    removeToCart,
    countInCart,
    updateDeliver,
    loadShop,
    reloadShop: () => loadShop(shopId.value, true),
    loadCategorys,
    loadLocation,
  }
})

export const shopStore = useShop(pinia)
