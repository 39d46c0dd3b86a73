import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { getDateRange } from '@/common/dates'
import { choicesOf, ownRange, toFilter, type FilterChoices } from './filter'

const none: FilterChoices = {
  dateType: '',
  own: { startDay: 1, endDay: 2 },
  settleState: [],
  picked: { bizId: { value: '' } },
  keyword: '',
  keytype: '',
}
const day = (text: string) => {
  const [year, month, day] = text.split('-')
  return { year: year!, month, day }
}

test('nothing chosen asks for everything; what is chosen goes by the names of the request', () => {
  expect(toFilter(none)).toEqual({ startDay: '', endDay: '' })
  const all = { ...none, settleState: [0], picked: { bizId: { value: 'a' } }, keyword: '大米', keytype: 'goods' }
  expect(toFilter({ ...all, dateType: 'today' })).toEqual({
    settleState: [0],
    bizId: 'a',
    keyword: '大米',
    keytype: 'goods',
    startDay: dayjs().startOf('day').valueOf(),
    endDay: dayjs().endOf('day').valueOf(),
    dateType: 'day',
    period: 'today',
  })
})

const [lastMonth, lastYear] = [getDateRange('prevMonth')!, getDateRange('prevYear')!]
test.each([
  [{ memberId: 'm', ...lastMonth }, 'prevMonth', {}],
  [{ memberId: 'm', ...lastYear, period: 'prevYear' }, 'other', {}],
  [{ memberId: 'm', goodsId: 'g', state: [1] }, '', { goodsId: 'g', state: [1] }],
])('the filter %j of a link is chosen as %j, and what has no choice stays', (given, dateType, others) => {
  const pickers = [{ name: 'memberId', label: '', choose: '', open: () => {} }]
  const { ids, own = none.own, ...choices } = choicesOf(given, pickers)
  expect([choices.dateType, choices.others]).toEqual([dateType, others])
  const filter = toFilter({ ...choices, own, picked: { memberId: { value: ids.memberId! } } })
  const { period: _, ...wanted } = { period: '', ...given }
  expect(filter).toMatchObject(wanted)
})

test.each([
  ['2027-01-01', '2027-01-31', '2027-01-31', 'day'],
  ['2027-01-01', '2027-02-15', '2027-02-15', 'month'],
  ['2027-01-10', '2027-01-05', '2027-01-11', 'day'],
])('%s to %s ends on %s, by the %s', (first, last, end, dateType) => {
  const own = ownRange(day(first), day(last))
  expect(toFilter({ ...none, dateType: 'other', own })).toEqual({
    startDay: dayjs(first).valueOf(),
    endDay: dayjs(end).endOf('day').valueOf(),
    dateType,
  })
})
