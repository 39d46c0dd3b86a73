/*
 * Orders are read as plain text first, then against a catalogue in a test backend. The reading
 * cases compare name, quantity and unit per line; the matching case expects an id only where one
 * goods of the same company is meant. The last case bounds the time that long, repetitive texts
 * may take.
 */
import { expect, test } from 'vitest'
import { shopOf } from '../shopTesting.ts'
import { testBackend } from '../testing.ts'
import { orderedGoods, readOrder } from './orderText.ts'

/**
 * A line that is not understood keeps its whole text as name, with no quantity and no unit.
 */
const OPEN = (text: string) => `${text}||`

test.each([
  ['可乐300ml 5箱\n白桃乌龙气泡水6瓶', ['可乐300ml|5|箱', '白桃乌龙气泡水|6|瓶']],
  ['青提气泡水300ml20瓶；宝矿力5件', ['青提气泡水300ml|20|瓶', '宝矿力|5|件']],
  [
    '可口可乐2L10件，雪碧 两箱半、红牛半箱，五粮液 十二瓶。',
    ['可口可乐2L|10|件', '雪碧|2.5|箱', '红牛|0.5|箱', '五粮液|12|瓶'],
  ],
  ['大米 10斤 5袋, 盐２.５斤, 7号电池 二十节', ['大米 10斤|5|袋', '盐|2.5|斤', '7号电池|20|节']],
  // Two counts, a price, and what may be read in two ways
  ['可乐5箱3瓶\n可乐两箱雪碧3箱\n可乐 45元一箱\n可乐45一箱\n可乐3-5箱\n可乐3到5箱\n雪碧两三箱\n统一两箱', 'all'],
  ['退可乐5箱\n可乐退货5箱\n可乐不要5箱\n可乐还有5箱\n可乐改成3箱\n可乐和雪碧各5箱\n五花肉三斤二两', 'all'],
  ['明早送\n可乐300ml\n5箱\n可乐 5\n可乐 0箱\n330 5箱\n可乐5箱（急）', 'all'],
])('%j', (order, lines) => {
  // A null quantity prints as nothing. "可乐 0箱" ends so too, since a quantity of zero counts as not
  // read.
  const read = readOrder(order).map(({ name, quantity, unit }) => `${name}|${quantity ?? ''}|${unit}`)
  // For "all" the order is split at line breaks alone, while `readOrder` also splits at commas and
  // the like, so those orders must hold none.
  expect(read).toEqual(lines === 'all' ? order.split('\n').map(OPEN) : lines)
})

test('a line has its goods where a search finds no other, or no other is called so', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const shop = shopOf(owner)
  const cola = await shop.goods('可乐 330ml')
  const tea = await shop.goods('绿茶')
  await shop.goods('绿茶 大瓶')
  await shop.goods('红茶 大瓶')
  await shop.goods('红茶 小瓶')
  const stranger = await backend.owner()
  await shopOf(stranger).goods('雪碧')

  // "绿茶" is also found in "绿茶 大瓶", but one goods is called exactly so. "红茶" finds two and neither
  // is, "雪碧" belongs to another company, and "不要" leaves no quantity, so nothing is looked up.
  const order = '可乐330ML 5箱\n绿茶3箱\n红茶3箱\n雪碧3箱\n绿茶不要3箱'
  const found = await orderedGoods(backend.db, owner.company, order)
  expect(found.map(({ goods_id }) => goods_id)).toEqual([cola, tea, '', '', ''])
})

test('no text holds the server up', async () => {
  using backend = testBackend()
  const owner = await backend.owner()
  const shop = shopOf(owner)
  await shop.goods('糖果'.repeat(60))
  const most = 5000
  const texts = [
    `都${'⇢提周三'.repeat(130)}公斤开`,
    `${'糖'.repeat(40)} 5箱`,
    '糖1箱 '.repeat(most / 5),
    Array.from({ length: 800 }, (_, place) => `${place}茶1箱`).join(),
    ...['一', '1', ' ', '1 ', '1.', '糖', '1ml', '半箱'].map((sign) => sign.repeat(most / sign.length)),
  ]
  // Runs untimed, so that work done only on a first call does not count against the first text.
  await orderedGoods(backend.db, owner.company, '可乐 5箱')
  for (const text of texts) {
    const start = performance.now()
    await orderedGoods(backend.db, owner.company, text)
    // The start of the text stands on both sides so that a failure shows which one was slow.
    expect([text.slice(0, 9), performance.now() - start < 10_000]).toEqual([text.slice(0, 9), true])
  }
})
