/*
 * Holds the four kinds of money entry as tabs and takes each from an empty form to the request
 * that saves it. All tabs share one form shape, so a field may be filled that the current tab
 * never checks. dailyFault is to be asked before saveDaily, which checks nothing itself. Amounts
 * stay in yuan as typed until saveDaily converts them.
 */
import { dailyApi, modifyAccountBalance, transferApi } from '@/api/finance'
import { yuan2cent } from '@/common/money'
import type { PermissionCode } from '@/common/permissions'
import type { Subject } from '@/records/settle'
import { toNumber, type Typed } from './amounts'

export type DailyType = 'income' | 'expense' | 'transfer' | 'adjust'

/** The kinds of money that moves beside trade, as tabs of form and list. */
export interface DailyTab {
  name: string
  type: DailyType
  /**
   * Goes into a new form as its settle_type.
   */
  value: number
  direction?: Subject['direction']
  create: PermissionCode
  query: PermissionCode
}
export const dailyTabs: readonly DailyTab[] = [
  {
    name: '收入',
    type: 'income',
    value: 51,
    direction: 'credit',
    create: 'incpay-orders-create',
    query: 'incpay-orders-query',
  },
  {
    name: '支出',
    type: 'expense',
    value: 50,
    direction: 'debit',
    create: 'incpay-orders-create',
    query: 'incpay-orders-query',
  },
  { name: '转账', type: 'transfer', value: 70, create: 'transf-orders-create', query: 'transf-orders-query' },
  { name: '调账', type: 'adjust', value: 60, create: 'account-create', query: 'account-query' },
]

/** What all tabs enter; amounts in yuan as typed. */
export function newDailyForm({ type, value }: DailyTab) {
  const isAdjustment = type === 'adjust'
  return {
    orders_date: Date.now(),
    orders_no: '',
    settle_type: value,
    biz_type: 0,
    biz_id: '',
    biz_name: '',
    subject_id: '',
    subject_name: '',
    actual_money: '' as Typed,
    // A balance is looked up for the account that was picked.
    account_id: isAdjustment ? '' : '10',
    account_name: isAdjustment ? '' : '微信',
    rec_orders_date: Date.now(),
    rec_account_id: '11',
    rec_account_name: '支付宝',
    fee_money: '' as Typed,
    fee_paytype: 0,
    old_balance: 0 as Typed,
    old_balance_check: false,
    balance: '' as Typed,
    vouchers: [] as string[],
    remark: '',
  }
}
export type DailyForm = ReturnType<typeof newDailyForm>

/** Why an entry cannot be saved, "" when it can. */
export function dailyFault({ type }: DailyTab, form: DailyForm): string {
  // Text becomes NaN, which is greater than nothing, so it fails here just as an empty field, 0 or
  // -5 does. The fee is compared with >= 0 instead: left empty it counts as 0 and passes.
  const isMoney = toNumber(form.actual_money) > 0
  const checks: Record<DailyType, [wrong: boolean, message: string][]> = {
    income: entryChecks('收款'),
    expense: entryChecks('付款'),
    transfer: [
      [!form.orders_date, '请选择转出日期'],
      [!form.account_id, '请选择转出账户'],
      [!form.rec_orders_date, '请选择转入日期'],
      [!form.rec_account_id, '请选择转入账户'],
      [form.rec_account_id === form.account_id, '转出和转入账户不能相同'],
      [!isMoney, '请填写转账金额'],
      [!(toNumber(form.fee_money) >= 0), '请填写手续费'],
    ],
    adjust: [
      [!form.account_id, '请填写账户名称'],
      [form.balance === '' || Number.isNaN(toNumber(form.balance)), '请填写实际余额'],
      [!form.old_balance_check, '原账户余额检查错误，请重新获取'],
    ],
  }
  // Declared below its use, which works because function declarations are hoisted.
  function entryChecks(word: string): [boolean, string][] {
    return [
      [!form.orders_date, '请选择业务日期'],
      [!form.subject_id, '请选择账目类型'],
      [!isMoney, `请填写${word}金额`],
      [!form.account_id, '请选择结算账户'],
    ]
  }
  // The first row that is wrong gives the message, so the order of the rows decides what the user
  // is told first.
  return checks[type].find(([wrong]) => wrong)?.[1] ?? ''
}

export function saveDaily({ type }: DailyTab, form: DailyForm): Promise<unknown> {
  const actual_money = yuan2cent(form.actual_money || 0)
  if (type === 'transfer') {
    // The converted amounts stand after the spread, or the typed yuan would overwrite them.
    return transferApi.saveOrders({ ...form, actual_money, fee_money: yuan2cent(form.fee_money || 0) })
  }
  if (type === 'adjust') {
    // An adjustment sends only these fields, with the account's id apart from the data. The new
    // balance has no fallback to 0, as dailyFault turns an empty one away; a typed 0 is a valid
    // balance.
    const { account_id, account_name: name, old_balance, balance, remark } = form
    const data = { name, old_balance: yuan2cent(old_balance), balance: yuan2cent(balance), remark }
    return modifyAccountBalance(data, account_id)
  }
  return dailyApi.createOrders({ ...form, actual_money, discount_money: 0, subject_list: [] }, type)
}
