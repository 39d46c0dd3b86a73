/*
 * Builds a company with a large catalogue and measures how fast its goods are listed. `goodsData`
 * fills the form of the app's own edit page, so the records have the shape that the app would
 * post, and `makeCatalogue` saves them through `fill`. `benchGoods` then asks the server over HTTP
 * and ends with `benchCategories`, which times taps in a slowed browser. The categories that
 * `makeCatalogue` returns have to be passed on, since the queries pick their ids from them.
 */
import { applySkus, getPostData, newGoodsForm, unitsText } from '../../src/pages_goods/components/edit/rules/form.ts'
import { fillCombinations, newSku } from '../../src/pages_goods/components/edit/rules/rows.ts'
import type { GoodsCategory } from '../../src/records/goods.ts'
import type { Caller } from '../../backend/caller.ts'
import type { Database } from '../../backend/database/index.ts'
import { barcode } from '../demo/goods.ts'
import { openPhone, slowDown, untilPainted } from './browser.ts'
import { fill } from './fill.ts'
import { measure, report } from './measure.ts'

const GOODS = 20_000
const RUNS = 200
const KINDS = ['大米', '酱油', '挂面', '饼干', '啤酒', '抽纸', '香菇', '水饺', '汤锅', '围裙']
const SPECS = [
  { name: '颜色', values: ['红', '黄', '蓝'] },
  { name: '尺码', values: ['S', 'M', 'L', 'XL'] },
]
const UNITS = [
  { unit: '个', scale: 1 },
  { unit: '箱', scale: 12, unit_desc: '(=12个)' },
]

/** Sixty categories: six with nine below each. */
async function makeCategories(owner: Caller): Promise<GoodsCategory[][]> {
  const save = (name: string, pid = '') => owner.call('goodsv2/category/saveCategory', { data: { name, pid }, id: '' })
  for (let top = 1; top <= 6; top++) await save(`大类${top}`)
  const tops = await owner.call<GoodsCategory[]>('goodsv2/category/listCategory', { parentId: '' })
  for (const top of tops) for (let child = 1; child <= 9; child++) await save(`${top.name}-${child}`, top._id)
  const all = await owner.call<GoodsCategory[]>('goodsv2/category/listCategory', { all: true })
  // Each entry is a path: a child gives its parent and itself, a top category only itself. The
  // last element is therefore the category meant.
  return all.map((row) => [...all.filter(({ _id }) => _id === row.pid), row])
}

export function goodsData(index: number, path: GoodsCategory[]) {
  // Prices run from 5.00 to 94.00 and then repeat: goods 95 cost 10.00, like goods 5.
  const price = (5 + (index % 90)).toFixed(2)
  const units = index % 3 ? UNITS.slice(0, 1) : UNITS
  const form = {
    ...newGoodsForm(),
    name: `${KINDS[index % KINDS.length]} ${index}号`,
    code: barcode(index * 100),
    unit: '个',
    unit_list: units,
    unit_desc: unitsText(units),
    price,
    cids: path.map(({ _id }) => _id),
    cid_names: path.map(({ name }) => name),
  }
  // Every tenth goods gets colours and sizes. This comes before the check for two units, so goods
  // 30, which fit both, get combinations in the single unit.
  if (index % 10 === 0) {
    form.spec_list = SPECS
    const rows = fillCombinations([], SPECS, UNITS[0]!)
    applySkus(
      form,
      rows.map((row, place) => ({ ...row, price, code: barcode(index * 100 + place + 1) })),
      true,
    )
  } else if (units.length > 1) {
    // The larger unit costs its scale times the price: goods 3 cost 8.00 each and 96 for the box
    // of 12.
    applySkus(
      form,
      units.map((unit) => newSku(unit, { price: String(Number(price) * unit.scale) })),
    )
  }
  return getPostData(form)
}

/** How fast the goods of a category stand on the screen after a tap on it. */
async function benchCategories(address: string, username: string): Promise<void> {
  const { browser, page } = await openPhone(address, username)
  await page.evaluate(() => (window.location.hash = '/pages_goods/goods-list'))
  const column = page.locator('.category-navs')
  await column.getByText('大类1').waitFor()
  await slowDown(page, 4)
  const times: number[] = []
  for (let run = 0; run < 30; run++) {
    await page.waitForTimeout(500)
    const name = `大类${(run % 6) + 1}`
    // Both must hold: the breadcrumb shows that the tap has arrived, the 15 rows that the page of
    // goods is full again.
    const shown = `document.querySelector('.breadcrumb').innerText.includes('${name}')
      && document.querySelectorAll('.goods-row').length === 15`
    times.push(await untilPainted(page, () => column.getByText(name).tap(), shown))
    // Back to all goods, so that each run starts from the same place.
    await column.getByText('全部').tap()
  }
  report(`从点击分类到商品画好（${GOODS} 种，CPU 放慢 4 倍）`, times)
  await browser.close()
}

/** A company of its own with a large catalogue; later measurements go on with it. */
export async function makeCatalogue(db: Database, owner: Caller, count = GOODS): Promise<GoodsCategory[][]> {
  const form = { name: `${count}种商品`, contact: '测量', telephone: '', trade: 10 }
  // This changes the caller's object: whatever uses `owner` afterwards works in the new company.
  owner.company = (await owner.call('company/createCompany', form)).id
  const categories = await makeCategories(owner)
  await fill(db, owner, (call) => {
    for (let index = 0; index < count; index++) {
      // Goods go round the 60 categories in turn, which gives each 333 or 334 of the 20,000.
      const data = goodsData(index, categories[index % categories.length]!)
      call('goodsv2/index/saveGoods', { goodsId: '', data })
    }
  })
  return categories
}

/** How fast the list of a large catalogue answers, asked in the way that the phone asks, and shows. */
export async function benchGoods(
  address: string,
  owner: Caller,
  username: string,
  categories: GoodsCategory[][],
): Promise<void> {
  // A plain request keeps the network, the parsing and the JSON in the measured time.
  async function list(query: object) {
    const reply = await fetch(`${address}/call/tessel`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', authorization: owner.token },
      body: JSON.stringify({
        action: 'goodsv2/index/listGoods',
        data: { pageSize: 15, ...query },
        companyId: owner.company,
      }),
    })
    const { data, message } = await reply.json()
    // An empty answer would come back quickly and flatter the figures, so it stops the run.
    if (!data?.data?.length) throw new Error(`no goods: ${message}`)
    return data as { data: { _id: string }[]; total: number }
  }
  let ninth = { lastId: '', totalCount: 0 }
  // Each page is asked for with the last id of the one before. After nine rounds `ninth` holds
  // what the tenth page needs, and the timed query can repeat it unchanged.
  for (let page = 1; page <= 9; page++) {
    const { data, total } = await list(ninth)
    ninth = { lastId: data.at(-1)!._id, totalCount: total }
  }
  // Keywords take turns: odd runs search for a name, such as 90号 in run 1, and even runs for the
  // first 11 characters of a barcode. Run 2 uses `barcode(2000)`, the code of goods 20. With 200
  // runs the highest name is 17910号, still inside the catalogue.
  const queries: [string, (run: number) => object][] = [
    ['第一页', () => ({})],
    ['第十页', () => ninth],
    ['分类的第一页', (run) => ({ cid: categories[run % categories.length]!.at(-1)!._id })],
    ['关键字搜索', (run) => ({ keyword: run % 2 ? `${run * 90}号` : barcode(run * 1000).slice(0, 11) })],
  ]
  for (const [what, query] of queries) {
    await measure(`商品列表（${GOODS} 种）${what}`, RUNS, (run) => list(query(run)))
  }
  await benchCategories(address, username)
}
