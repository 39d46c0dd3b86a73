/*
 * Enters four months of regular income and expenses, from the oldest day to today. `entries` says
 * what recurs and how often; each hit is created and, unless it is of today, approved at once.
 */
import type { Caller } from '../../backend/caller.ts'

const DAY = 86_400_000
const INCOME = 51
const EXPENSE = 50

/** What a shop pays and takes beside its trade, by the days between: amounts in yuan. */
const entries = [
  { every: 30, type: EXPENSE, subject: '201', amount: 4200, remark: '仓库租金' },
  { every: 30, type: EXPENSE, subject: '202', amount: 3600, remark: '工资', forMember: true },
  { every: 4, type: EXPENSE, subject: '203', amount: 180, remark: '送货油费' },
  { every: 19, type: EXPENSE, subject: '204', amount: 126.5, remark: '打印纸、标签' },
  { every: 6, type: INCOME, subject: '101', amount: 95.5, remark: '纸箱废品' },
  { every: 15, type: INCOME, subject: '103', amount: 640, remark: '供应商陈列返利' },
]

/** Four months of daily income and expense; those of the last day still wait. */
export async function fillDaily(owner: Caller): Promise<void> {
  const { data: members } = await owner.call<{ data: { _id: string }[] }>('organization/member/list', {})
  const now = Date.now()
  for (let age = 120; age >= 0; age--) {
    for (const [place, { every, type, subject, amount, remark, forMember }] of entries.entries()) {
      // The place in the list staggers the days: rent falls on ages 120, 90 and so on to 0, wages
      // on 119, 89, 59 and 29. Only the rent meets age 0 and stays unapproved.
      if ((age + place) % every) continue
      // Wages are entered once per member; the empty id stands for no member and gives one entry
      // without a party.
      for (const { _id } of forMember ? members : [{ _id: '' }]) {
        // Amounts vary by 0 to 12 yuan and go in as hundredths: 126.5 at age 16 becomes 126.5 +
        // 112 % 13 = 134.5, so 13450.
        const ordersId = await owner.call<string>('finance/dailyacc/createOrders', {
          data: {
            orders_date: now - age * DAY,
            settle_type: type,
            ...(_id && { biz_type: 3, biz_id: _id }),
            subject_id: subject,
            account_id: '13',
            actual_money: Math.round((amount + ((age * 7) % 13)) * 100),
            remark,
          },
        })
        if (age > 0) await owner.call('finance/dailyacc/approvedOrders', { ordersId })
      }
    }
  }
}
