import { expect, test } from 'vitest'
import { shopOf } from '../shopTesting.ts'
import { testBackend } from '../testing.ts'
import { namedGoods } from './namedGoods.ts'
import { meantGoods } from './orderText/meantGoods.ts'

const NAMES = [
  ...['二锅头 56度 100ml', '二锅头 56度 500ml', '午餐肉罐头 198g', '黑木耳 250g', '黑木耳 100g', '加碘精制盐 350g'],
  ...['白米醋 500ml', '纯生啤酒 500ml', '葵花籽油 5L', '玉米胚芽油 5L', '高筋小麦粉 25kg', '五常稻花香米 5kg'],
  ...['东北长粒香大米 5kg', '奶油花生 500g', '花生牛轧糖 500g', '奶油花生 150g', '零添加酱油 500ml', '金标生抽 500ml'],
  ...[
    '厨房纸巾 4卷',
    '厨房纸巾 2卷',
    'A4纸 70g',
    '糯米 1kg',
    '糯米粉 500g',
    '鸡蛋挂面 500g',
    '可乐 330ml',
    '冰红茶 500ml',
    '果汁软糖',
  ],
  ...['雪碧330ml罐装', '雪碧500ml', '芬达330ml罐装', '芬达330ml听装', '芬达500ml'],
]

test('size and name of goods are two things: the size must be theirs, and the name may fit one only', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const shop = shopOf(owner)
  for (const name of NAMES) await shop.goods(name)
  const { find } = namedGoods(backend.db, owner.company)
  const nameOf = new Map(
    backend.db.all<{ id: string; name: string }>('select id, name from goods').map((one) => [one.id, one.name]),
  )
  const found = (names: string) => names.split(' ').map((name) => nameOf.get(find(name)) ?? '')

  expect(
    found('二锅头100ml 午餐肉198g 木耳250g 加碘盐350g 白醋500ml 纯生500ml 葵花油5升 玉米油5升 高筋粉25公斤'),
  ).toEqual([
    ...['二锅头 56度 100ml', '午餐肉罐头 198g', '黑木耳 250g', '加碘精制盐 350g', '白米醋 500ml', '纯生啤酒 500ml'],
    ...['葵花籽油 5L', '玉米胚芽油 5L', '高筋小麦粉 25kg'],
  ])
  expect(found('五常稻花香5kg 稻花香5kg 厨房纸巾4卷装 高筋面粉50斤 可乐330ml12瓶装 A4')).toEqual([
    ...['五常稻花香米 5kg', '五常稻花香米 5kg', '厨房纸巾 4卷', '高筋小麦粉 25kg', '可乐 330ml', 'A4纸 70g'],
  ])
  expect(found('雪碧330ml')).toEqual(['雪碧330ml罐装'])
  // Here a person would ask.
  const doubtful =
    '花生500g 花生150g 酱油500ml 香米5kg 大米5kg 糯米500g 鸡蛋500g 红茶500ml 可乐500ml 可乐330ml24瓶装 可乐12kg 木耳 果汁 芬达330ml 雪碧330ml瓶装 听装'
  expect(found(doubtful).join('')).toBe('')
})

test('what a box holds is no size where the name tells one, and never a 连包', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const shop = shopOf(owner)
  const unit_list = [
    { unit: '包', scale: 1 },
    { unit: '箱', scale: 6 },
  ]
  const noodles = await shop.goods('红烧牛肉面 五连包', { unit_list })
  await shop.goods('红烧牛肉面 桶装', { unit_list })
  const tissues = await shop.goods('手帕纸 18包', { unit_list })
  const { find } = namedGoods(backend.db, owner.company)
  const names = ['红烧牛肉面5连包', '红烧牛肉面六连包', '手帕纸18包装', '手帕纸6包装']
  expect(names.map((name) => find(name))).toEqual([noodles, '', tissues, ''])
})

test('what belongs to goods that the shop lacks is not taken for them', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const shop = shopOf(owner)
  const soldBy = (unit: string) => ({ unit, unit_list: [{ unit, scale: 1 }] })
  const nails = await shop.goods('水泥钢钉', soldBy('盒'))
  const milk = await shop.goods('旺仔牛奶 245ml', soldBy('罐'))
  const sockets = await shop.goods('五孔插座', soldBy('个'))
  await shop.goods('面盆龙头', soldBy('个'))
  await shop.goods('冰箱除味剂', soldBy('盒'))
  const { find } = namedGoods(backend.db, owner.company)
  const asked = [
    ['水泥钢钉', '盒'],
    ['旺仔', '瓶'],
    ['旺仔', '提'],
    ['五孔', '个'],
    ['水泥', '包'],
    ['面盆', '个'],
    ['冰箱', '台'],
  ]
  expect(asked.map(([name, unit]) => find(name!, unit))).toEqual([nails, milk, milk, sockets, '', '', ''])
})

test('a brand is that of its goods, whether their name says so or not', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const shop = shopOf(owner)
  for (const name of ['天然水 550ml', '天然水 1.5L']) await shop.goods(name, { brand_name: '农夫山泉' })
  for (const name of ['冰红茶 500ml', '冰红茶 1L']) await shop.goods(name, { brand_name: '康师傅' })
  const tea = await shop.goods('农夫山泉茶π 500ml')
  const small = await shop.goods('康师傅冰红茶 250ml')
  const bull = await shop.goods('红牛 250ml', { brand_name: '红牛' })
  const { find } = meantGoods(namedGoods(backend.db, owner.company))
  const names = ['农夫山泉', '农夫山泉茶π', '康师傅冰红茶', '康师傅冰红茶250ml', '冰红茶康师傅250ml', '红牛']
  expect(names.map((name) => find(name))).toEqual(['', tea, '', small, small, bull])
})
