import { tradeKinds, trades } from '../shared.ts'

/** The kinds of data that a system reset can clear. */
export const RESETS = [
  'sales',
  'purchase',
  'stock',
  'finance',
  'goods',
  'store',
  'supplier',
  'member',
  'config',
] as const
export type Reset = (typeof RESETS)[number]

const ALL = 'true'
const tradesWith = (party: 'store' | 'supplier') => {
  const kinds = tradeKinds.filter((kind) => trades[kind].party === party)
  return `kind in (${kinds.map((kind) => `'${kind}'`).join(', ')})`
}
const SALES = tradesWith('store')
const PURCHASE = tradesWith('supplier')
const NO_TRADE = 'trade not in (select id from trade where company = :company)'
const NO_LINE = 'line not in (select id from trade_line where company = :company)'
const NO_MONEY = 'money not in (select id from money_order where company = :company)'
const NEVER = {}

/** Which rows of a table go with which kind of reset; tables without a kind outlive every one. */
export const resets: Record<string, Partial<Record<Reset, string>>> = {
  account: NEVER,
  session: NEVER,
  login_failure: NEVER,
  captcha: NEVER,
  sms_code: NEVER,
  reply: NEVER,
  print_job: NEVER,
  company: NEVER,
  member: { member: `role <> 'creator'` },
  role: { member: ALL },
  // Invitations would bring the cleared staff back.
  scene: { member: `kind in ('mbjoin', 'mbbind')` },
  signature: NEVER,
  setting: { config: ALL },
  printer: { config: ALL },
  template: { config: ALL },
  unit: { goods: ALL },
  brand: { goods: ALL },
  category: { goods: ALL },
  area: { store: ALL },
  // The walk-in customer stays: later sales belong to him.
  store: { store: `id <> 'walkin'` },
  store_group: { store: ALL },
  store_in_group: { store: ALL },
  visit: { store: ALL },
  billdoc: { store: ALL },
  share: { store: ALL, supplier: ALL },
  supplier: { supplier: ALL },
  goods: { goods: ALL },
  goods_code: { goods: ALL },
  party_price: { goods: ALL, store: ALL },
  star: { goods: ALL },
  prop: { goods: ALL },
  // Its link hangs in customers' chats.
  shop: NEVER,
  shop_order: { sales: ALL },
  address: NEVER,
  warehouse: NEVER,
  counter: NEVER,
  trade: { sales: SALES, purchase: PURCHASE },
  trade_line: { sales: SALES, purchase: PURCHASE },
  // Goods that have moved have done so, also when the stock is cleared.
  moved_part: { sales: NO_LINE, purchase: NO_LINE },
  trade_code: { sales: ALL },
  delivery: { sales: ALL },
  pending: { sales: SALES, purchase: PURCHASE },
  stock: { stock: ALL },
  stock_order: { stock: ALL },
  stock_move: { stock: ALL },
  batch: { stock: ALL },
  serial: { stock: ALL },
  pick: { stock: ALL },
  transfer: { stock: ALL },
  transfer_line: { stock: ALL },
  stocktaking: { stock: ALL },
  // The accounts themselves stay, with what they were opened with.
  money_account: NEVER,
  money_order: { finance: ALL },
  money_transfer: { finance: ALL },
  // What was paid stays paid, as long as its document is there.
  settle_line: {
    sales: `${NO_TRADE} and ${NO_MONEY}`,
    purchase: `${NO_TRADE} and ${NO_MONEY}`,
    finance: `live = 0 or ${NO_TRADE}`,
  },
  subject: NEVER,
  file: NEVER,
  sheet: NEVER,
  step: NEVER,
}
