import { z } from 'zod'
import { amount, count, date, flag, id, list, givenId, object, oneOf, shownGoods, text, time } from '../../input.ts'
import { lineFields, type TradeKind } from '../../shared.ts'

/** What the backend works out itself, whatever a copied line brings along. */
const OWN = new RegExp(`^__|^(${[...lineFields('progress'), 'cost_price', 'error'].join('|')})$`)

const cents = z.preprocess((value) => value || 0, amount)
const MOST_LINE = 8000

/** A line keeps the company's own columns as they were entered. */
const line = z
  .looseObject({
    ...object(shownGoods).partial().shape,
    goods_id: id,
    goods_sku_id: id,
    goods_name: text(200),
    goods_spec: text(200),
    goods_unit: text(20),
    /** How many pieces the unit held when the line got its price. */
    unit_scale: count.positive().optional().catch(undefined),
    goods_cnt: count,
    goods_price: cents,
    total_money: cents,
    remark: text(500),
    line_id: id,
    source_line: id,
  })
  .refine(({ goods_name, goods_cnt, total_money }) => goods_cnt || !total_money || !goods_name, '商品数量不能为0')
  .transform(
    (fields) => Object.fromEntries(Object.entries(fields).filter(([name]) => !OWN.test(name))) as typeof fields,
  )
  .refine((fields) => JSON.stringify(fields).length < MOST_LINE, '商品明细内容过多')

const party = object({
  name: text(100),
  contact: text(50),
  telephone: text(50),
  address: text(300),
  sale_grade: z.union([z.number(), text(10)]).optional(),
  sale_discount_rate: z.union([z.number(), text(10)]).optional(),
}).partial()

const fees = list(object({ name: text(50), value: cents }), 50).default([])

const common = {
  orders_date: date,
  orders_goods: list(line, 1000),
  orders_total_money: amount,
  remark: text(1000),
  targetWarehouseId: id,
  new_id: givenId,
  /** Names the open form: a held document may be taken up in two. */
  entry_id: text(32).optional(),
  /** When the loaded record was last changed. */
  update_time: time.optional(),
}
const order = {
  ...common,
  orders_discount_money: cents,
  orders_extend_fee: cents,
  orders_extend_fees: fees,
  orders_auto_amtzero: flag,
}
const goodsBack = {
  ...common,
  orders_discount_money: cents,
  rel_orders_id: id,
  reason_type: z.coerce.number().int().min(0).max(99).catch(0),
  reason_content: text(200),
}
const customer = { store_id: id, store: party.catch({}) }
const supplier = { supplier_id: id, supplier: party.catch({}) }

const forms = {
  sales: object({
    ...order,
    ...customer,
    sale_manid: id,
    create_remark: text(1000),
    orders_identifys: list(object({ scan_type: text(30), content: text(500) })).default([]),
  }),
  'sales-refund': object({ ...goodsBack, ...customer, sale_manid: id }),
  purchase: object({ ...order, ...supplier }),
  'purchase-refund': object({ ...goodsBack, ...supplier }),
} satisfies Record<TradeKind, z.ZodType>

type Common = z.infer<z.ZodObject<typeof common>>
/** What any of the four forms sends. */
export type TradeForm = Common &
  Partial<
    z.infer<(typeof forms)['sales']> & z.infer<(typeof forms)['sales-refund']> & z.infer<(typeof forms)['purchase']>
  >

export const tradeForm = (kind: TradeKind) => object({ ordersId: id, data: forms[kind] as z.ZodType<TradeForm> })

export const partyForm = object({ name: text(100), contact: text(50), telephone: text(50), address: text(300) })
const feeChange = (type: 'fee' | 'cost') =>
  object({ type: z.literal(type), items: list(object({ name: text(50), value: cents }), 50) })
export const supplements = list(
  z.discriminatedUnion('type', [
    partyForm.extend({ type: z.literal('bizInfo'), name: text(100).refine(Boolean, '请填写客户名称') }),
    object({ type: z.literal('remark'), remark: text(1000) }),
    feeChange('fee'),
    feeChange('cost'),
  ]),
  10,
)
export type Supplement = z.infer<typeof supplements>[number]
export const undoType = oneOf(['stock', 'deliver', 'complete', 'all'])
