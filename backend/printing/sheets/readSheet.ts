import { z } from 'zod'
import { oneOf, list, object } from '../../input.ts'
import { refuse } from '../../refuse.ts'
import { SHEETS, tradeKinds, type PrintData } from '../../shared.ts'

/** What can be written on paper; anything else leaves its place empty. */
const said = z
  .union([z.string().max(2000), z.number(), z.boolean()])
  .nullish()
  .catch(undefined)
const part = z.record(z.string(), said).default({})

const request = object({
  templateId: z.string().refine((name) => Object.hasOwn(SHEETS, name), '没有这种货单，请选择其他模板'),
  ordersType: oneOf(tradeKinds, '货单只用于销售、进货和退货，请选择其他模板'),
  ordersData: object({
    ordersDetail: object({ orders_goods: list(part, 2000), orders_extend_fees: list(part, 100).default([]) }).catchall(
      said,
    ),
    ...{ company: part, bizInfo: part, printSet: part },
  }),
})

/** A document from anywhere, and the sheet that it is wanted on. */
export function readSheet(body: unknown) {
  const { data, error } = request.safeParse(body)
  if (!data) refuse(/[一-鿿]/.exec(error.issues[0]!.message) ? error.issues[0]!.message : '单据内容有误，无法生成')
  const { templateId, ordersType, ordersData } = data
  return { sheet: SHEETS[templateId]!, document: { ...ordersData, ordersType } as unknown as PrintData }
}
