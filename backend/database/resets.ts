/** The kinds of data that a system reset can clear. */
export type Reset = 'sales' | 'purchase' | 'stock' | 'finance' | 'goods' | 'store' | 'supplier' | 'member' | 'config'

/** Which kind empties which table; "never" for tables that no reset touches. */
export const resets: Record<string, Reset | 'never'> = {
  account: 'never',
  session: 'never',
  login_failure: 'never',
  captcha: 'never',
  sms_code: 'never',
  reply: 'never',
  company: 'never',
  member: 'member',
  role: 'member',
  scene: 'never',
  signature: 'never',
  setting: 'config',
  unit: 'goods',
  brand: 'goods',
  category: 'goods',
  area: 'never',
  // All but the walk-in customer, to whom later sales belong.
  store: 'store',
  supplier: 'supplier',
  goods: 'goods',
  goods_code: 'goods',
  party_price: 'goods',
  star: 'goods',
  prop: 'goods',
  warehouse: 'never',
  file: 'never',
  step: 'never',
}
