/*
 * Saves and deletes deliveries and shows where a parcel is. The first two pass straight to the
 * delivery documents, while tracing asks the courier in before and merges the reply in run.
 */
import { action } from '../../action.ts'
import { askCourier } from '../../documents/trade/courier.ts'
import { deleteDelivery, deliveryForm, saveDelivery, traceOf } from '../../documents/trade/deliveries.ts'
import { id, object } from '../../input.ts'

const one = object({ ordersId: id })

export const saveOrders = action({
  access: 'sales-orders-deliver',
  writes: true,
  input: deliveryForm,
  run: (context, { data }) => saveDelivery(context, data),
})

export const deleteOrders = action({
  access: 'sales-orders-deliver',
  writes: true,
  input: one,
  run: (context, { ordersId }) => deleteDelivery(context, ordersId),
})

/** Customers follow their parcels in the order that was shared with them. */
export const getOrdersTraces = action({
  access: 'none',
  input: one,
  // What before returns reaches run as its third argument, here the courier's answer.
  before({ db, operator }, { ordersId }) {
    const { shipper_code: code, express_no: number } = traceOf(db, ordersId)
    return askCourier(operator.courierUrl, { code, number })
  },
  // The answer is spread last, so its fields win over stored ones of the same name.
  run: ({ db }, { ordersId }, answer) => ({ ...traceOf(db, ordersId), ...answer }),
})
