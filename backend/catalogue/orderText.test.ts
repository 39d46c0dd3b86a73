import { expect, test } from 'vitest'
import { readOrder } from './orderText.ts'

const read = (order: string, units?: string[]) =>
  readOrder(order, units).map(({ name, quantity, unit }) => `${name}|${quantity ?? ''}|${unit}`)

test.each([
  ['可乐300ml 5箱', '可乐300ml|5|箱'],
  ['白桃乌龙气泡水6瓶', '白桃乌龙气泡水|6|瓶'],
  ['喜茶8瓶', '喜茶|8|瓶'],
  ['青提气泡水300ml20瓶', '青提气泡水300ml|20|瓶'],
  ['宝矿力5件', '宝矿力|5|件'],
  ['纤茶3箱', '纤茶|3|箱'],
  ['可口可乐2L10件，红牛1件', '可口可乐2L|10|件', '红牛|1|件'],
  ['牛肉丸和肥牛T恤各5件', '牛肉丸|5|件', '肥牛T恤|5|件'],
  ['和路雪各5件', '和路雪|5|件'],
  ['可乐两箱，雪碧 3 瓶、红牛一箱半', '可乐|2|箱', '雪碧|3|瓶', '红牛|1.5|箱'],
  ['百威两箱 百事３瓶 五粮液 十二瓶', '百威|2|箱', '百事|3|瓶', '五粮液|12|瓶'],
  [
    '惠民超市 周建国，明早送：\n1、可乐*5箱\n2. 大米 10斤 5袋',
    '惠民超市 周建国||',
    '明早送||',
    '可乐|5|箱',
    '大米 10斤|5|袋',
  ],
  ['①六个核桃 2箱②可乐330ml*24 一百零五箱', '六个核桃|2|箱', '可乐330ml*24|105|箱'],
  ['5箱 可乐; 来两瓶酱油', '可乐|5|箱', '酱油|2|瓶'],
  ['可乐 x5\n十三香 一百二十包\n半箱苹果', '可乐|5|', '十三香|120|包', '苹果|0.5|箱'],
  ['可乐330ml\n可乐(330ml)', '可乐330ml||', '可乐(330ml)||'],
  ['酱油 3瓶（急）\n再来一箱半二锅头', '酱油|3|瓶', '二锅头|1.5|箱'],
  ['  \n，。', ...[]],
])('%s', (order, ...goods) => expect(read(order)).toEqual(goods))

test('a shop that weighs its goods counts in its own units', () => {
  expect(read('排骨2.5kg', ['kg'])).toEqual(['排骨|2.5|kg'])
  expect(read('排骨2.5kg')).toEqual(['排骨2.5kg||'])
})

test('nonsense costs no time', () => {
  const begun = performance.now()
  for (const part of ['1', '一', ' ', '1箱', '箱 ', 'x ', '1 ', ',1', '(a)', '()'])
    readOrder(part.repeat(20_000 / part.length))
  expect(performance.now() - begun).toBeLessThan(2000)
})
