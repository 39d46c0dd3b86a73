/*
 * Creates the customers and suppliers of a wholesaler together with the areas, categories, tags
 * and routes that customers are sorted by. The groups come first, because a customer's form holds
 * their ids. Customers are saved in a fixed order, and the list of their ids keeps it: routes,
 * visits and the pinned customer are then chosen by position. Values that vary are worked out from
 * the position as well, so apart from ids and times each run gives the same data.
 */
import type { Caller } from '../../backend/caller.ts'

/** Name, contact, telephone, address, category, area. */
const STORES = [
  ['惠民生活超市', '周建国', '138 5715 2206', '青石镇解放路118号（菜市场东门）', '商超', '菜市场'],
  ['老街口便利店', '吴秀英', '139 5812 0037', '青石镇老街3号', '便利店', '老街片'],
  ['阿坤饭店', '林坤', '136 0571 9942', '青石镇滨河路56号', '餐饮', '滨河片'],
  ['城南农贸市场8号摊', '马大姐', '150 6817 3320', '城南农贸市场', '批发', '农贸市场'],
  ['福满楼酒家', '郑经理', '0571-88236600', '人民东路201号', '餐饮', '文教路'],
  ['小红帽幼儿园食堂', '沈老师', '137 3541 8805', '文教路17号', '食堂', '文教路'],
  ['云栖社区团购', '丁倩', '188 6715 4012', '云栖路9号3幢', '社区团购', '平安路'],
  ['新华副食店', '何新华', '135 8801 7764', '新华街42号', '批发', '溪口'],
  ['平安建筑工地食堂', '老贺', '159 6713 2218', '开发区平安路', '食堂', '平安路'],
  ['好又多连锁（东门店）', '徐敏', '0571-88270915', '东门广场1楼', '商超', '物流园'],
  ['张记面馆', '张师傅', '181 5712 6603', '学院路77号', '餐饮', '文教路'],
  ['溪口供销社', '陶主任', '0571-88410226', '溪口村委旁', '商超', '溪口'],
]
/** Of these the other customers are made. */
const PLACES = ['滨河', '西塘', '学院', '新华', '南门', '石桥', '枫林', '东湖', '建设', '和平', '青山', '长安', '永福']
/**
 * The ending of a customer's name and the category it belongs to, which must be one of CATEGORIES.
 */
const TRADES = [
  ['便利店', '便利店'],
  ['小炒', '餐饮'],
  ['生鲜超市', '商超'],
  ['中学食堂', '食堂'],
  ['粮油店', '批发'],
  ['面馆', '餐饮'],
]
/**
 * Read one character at a time. There are sixteen, and the step of 7 used below shares no divisor
 * with 16, so all of them turn up before one repeats.
 */
const FAMILIES = '王李张刘陈杨黄赵周吴徐孙马朱胡林'
const TITLES = ['老板', '老板娘', '经理', '师傅']
const MOST = 80

const SUPPLIERS = [
  ['丰收粮油厂', '刘厂长', '0571-86330118', '临平工业区丰收路8号'],
  ['海天调味（杭州）配送中心', '孙敏', '0571-85120066', '良渚物流园B2'],
  ['康师傅经销处', '罗军', '138 0571 4470', '勾庄批发市场12号'],
  ['洁柔纸品华东仓', '蒋丽', '021-57660231', '上海市松江区新飞路'],
  ['浙北冷冻食品', '施老板', '139 6720 1183', '湖州市吴兴区'],
  ['老陈干货行', '陈根生', '137 5812 9006', '粮油市场C区9号'],
  ['江南米业', '钱经理', '0572-86110320', '德清县新市镇'],
  ['双塔粉丝办事处', '于海', '135 0535 7721', '勾庄批发市场31号'],
  ['太古可乐余杭配送', '方斌', '0571-89178800', '仓前街道海曙路'],
  ['绿源豆制品', '倪师傅', '158 6812 0439', '塘栖镇工业园'],
  ['千岛湖啤酒总代', '洪飞', '136 5716 6618', '建国北路88号'],
  ['鸿运一次性用品', '谢芳', '151 5801 2270', '小商品市场A区'],
  ['金沙盐业', '杜科长', '0571-88310092', '石祥路盐业大楼'],
  ['天目山茶厂', '汪玉兰', '133 5711 5206', '临安区太湖源镇'],
  ['顺发食品批发', '冯顺发', '139 0571 8835', '粮油市场A区2号'],
]
/**
 * Top areas with the areas below them. A name may occur only once in the whole tree, because the
 * ways down are stored by name.
 */
const AREAS: Record<string, string[]> = {
  青石镇: ['老街片', '滨河片', '菜市场'],
  城南: ['农贸市场', '文教路'],
  开发区: ['平安路', '物流园'],
  溪口: [],
}
const CATEGORIES = ['商超', '便利店', '餐饮', '食堂', '批发', '社区团购']
const TAGS = ['月结', '现结', '早上送货', '要发票']
const ROUTES = ['周一 青石镇', '周三 城南', '周五 开发区']

const DAY = 86_400_000
/** In person (1), by telephone (2) or in a chat (3), what about, and how many days ago; the newest customer first. */
const VISITS: [number, string, number][] = [
  [1, '送新米样品，老板娘觉得不错，下周进货', 3],
  [2, '问了端午粽叶的量，大约要40包', 9],
  [1, '货架重新理过，酱油缺货', 12],
  [3, '发了新价目表', 26],
  [1, '对账，已签字', 34],
  [1, '食堂换了采购，留了名片', 47],
  [2, '打电话催款，答应月底', 63],
]

interface Named {
  _id: string
  name: string
}
type Form = Record<string, unknown>

/** The way down to each area, by the area's name. */
async function fillAreas(owner: Caller): Promise<Record<string, string[]>> {
  const paths: Record<string, string[]> = {}
  const listArea = (parentId = '') => owner.call<Named[]>('system/area/listArea', { parentId })
  for (const [name, children] of Object.entries(AREAS)) {
    await owner.call('system/area/saveArea', { data: { name, parent_id: '' } })
    // The list is read again after saving to learn the new id, which the children need as their
    // parent.
    const parent_id = (await listArea()).find((area) => area.name === name)!._id
    paths[name] = [parent_id]
    for (const child of children) await owner.call('system/area/saveArea', { data: { name: child, parent_id } })
    // A lower area gets both ids, top first: 平安路 leads to the id of 开发区 and then its own. A top
    // area such as 溪口 has a way of one id.
    for (const child of await listArea(parent_id)) paths[child.name] = [parent_id, child._id]
  }
  return paths
}

async function fillGroups(owner: Caller) {
  for (const name of CATEGORIES) await owner.call('system/category/saveCategory', { data: { name, type: 'store' } })
  for (const name of TAGS) await owner.call('system/tags/saveTags', { data: { name, type: 'store' } })
  for (const name of ROUTES) await owner.call('system/mapRoute/saveRoute', { data: { name, type: 'store' } })
  // These three only read, so they can run together, but not before the saving above is done.
  const [cates, tags, routes] = await Promise.all(
    ['system/category/listCategory', 'system/tags/listTags', 'storev2/index/listRoutes'].map((action) =>
      owner.call<Named[]>(action),
    ),
  )
  return { cates: cates!, tags: tags!, routes: routes! }
}

/** Newly won customers come first in the list, so that the ones with a story are made last. */
function storeRows(): string[][] {
  const areas = Object.values(AREAS).flat()
  // Makes 68 customers beside the twelve written out. Thirteen places and six trades pair up
  // without a repeat for 78 customers, so the names stay different; a MOST above 90 would bring
  // doubles.
  const made = Array.from({ length: MOST - STORES.length }, (_, place) => {
    const [trade, category] = TRADES[place % TRADES.length]!
    const road = PLACES[place % PLACES.length]!
    const contact = FAMILIES[(place * 7) % FAMILIES.length]! + TITLES[place % TITLES.length]!
    // Each part keeps its four digits: the middle runs from 5710 to 5777 and the last stays
    // between 1000 and 9999. Place 1 gives 131 5711 1761.
    const telephone = `13${place % 10} ${5710 + place} ${String(1000 + ((place * 761) % 9000))}`
    return [road + trade, contact, telephone, `${road}路${place * 3 + 2}号`, category!, areas[place % areas.length]!]
  })
  // Reversed, so that the first of STORES is saved last and is the newest customer.
  return [...made, ...[...STORES].reverse()]
}

/** Customers with their groups, suppliers and sales areas of a wholesaler. Every third customer was won by a salesman. */
export async function fillParties(owner: Caller, salesman: Caller): Promise<void> {
  const areas = await fillAreas(owner)
  const { cates, tags, routes } = await fillGroups(owner)
  const stores: string[] = []
  for (const [place, [name, contact, telephone, address, category, area]] of storeRows().entries()) {
    // A pattern of nine: five customers have grade 0, and one has grade 9, the only grade that
    // comes with a discount rate of its own.
    const sale_grade = [0, 0, 1, 0, 2, 0, 3, 0, 9][place % 9]!
    // Every fourth customer has a debt limit. With four tags a customer gets one or none: place 0
    // has the first, place 1 none, place 2 the fourth. The factors 37 and 53 share no divisor with
    // 100, so no two of the 80 customers land on the same spot.
    const data: Form = {
      name,
      contact,
      telephone,
      address,
      sale_grade,
      sale_discount_rate: sale_grade === 9 ? 8.8 : '',
      max_debt_amount: place % 4 ? '' : 2_000_000,
      area_ids: areas[area!],
      cate_ids: cates.filter(({ name }) => name === category).map(({ _id }) => _id),
      tag_ids: tags.filter((_, tag) => (place + tag) % 5 === 0).map(({ _id }) => _id),
      location: {
        longitude: 120.03 + ((place * 37) % 100) / 1000,
        latitude: 30.24 + ((place * 53) % 100) / 1000,
        name,
        address,
      },
    }
    // Places 0, 3, 6 and so on go to the salesman. The function is taken off its caller here, so
    // it has to work without this.
    const { call } = place % 3 ? owner : salesman
    stores.push(await call<string>('storev2/index/saveStore', { storeId: '', data }))
  }
  for (const [place, { _id }] of routes.entries()) {
    // With three routes the remainders 0, 1 and 2 are used, and two customers in five stay without
    // a route.
    const storeIds = stores.filter((_, index) => index % 5 === place)
    await owner.call('storev2/index/setStoreRoutes', { routeIds: [_id], storeIds })
  }
  for (const [place, [vistype, content, days]] of VISITS.entries()) {
    // Counted from the end, so the first visit belongs to the newest customer, the second to the
    // one saved before it.
    const data = { store_id: stores.at(-1 - place), log_date: Date.now() - days * DAY, vistype, content }
    await owner.call('storev2/bizLog/saveBizLogByVisit', { data })
  }
  // The last id is that of 惠民生活超市, the customer with the newest visit.
  await owner.call('storev2/index/setStoreTop', { storeId: stores.at(-1), isTop: true })
  for (const [name, contact, telephone, address] of SUPPLIERS) {
    await owner.call('supplierv2/index/saveSupplier', { supplierId: '', data: { name, contact, telephone, address } })
  }
}
