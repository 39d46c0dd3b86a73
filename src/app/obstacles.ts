import { messages, pages } from '@/host'
import type { OrdersLink } from '@/records/orders'
import { common } from '@/common/common'
import { errorRegistry, type ApiReply } from '@/common/http'
import { forPeople } from '@/common/http/transient'
import { routes } from '@/common/routes'
import { $hasPermission } from './authorize'

/** What stands in the way of a step can be opened from the refusal: the stock orders with which the goods have gone. */
async function offerOrders({ message, data }: ApiReply<{ orders: OrdersLink[] }>): Promise<void> {
  const { orders } = data
  if (!orders.length) return common.msg(forPeople(message), 3000)
  const question = { title: '不能撤销', content: forPeople(message), confirmText: '查看单据' }
  if (!(await messages.ask(question)).confirmed) return
  const numbers = orders.map(({ orders_no }) => orders_no)
  const chosen = numbers.length > 1 ? await messages.choose(numbers) : numbers[0]
  const order = orders.find(({ orders_no }) => orders_no === chosen)
  if (order) void pages.push(`${routes.stock.ordersDetail}?ordersId=${order.orders_id}`)
}

/** Whoever may count stock may also open the warehouse again, over the form that waits for it. */
async function offerUnlock({ message }: ApiReply): Promise<void> {
  if (!$hasPermission('stock-invetak-create')) return common.msg(forPeople(message), 3000)
  const question = { title: '仓库已锁定', content: forPeople(message), confirmText: '去解锁' }
  if ((await messages.ask(question)).confirmed) void pages.push(`${routes.stock.invetakList}?locks=true`)
}

export function installObstacles(): void {
  errorRegistry.register('moved-on', (failure) => void offerOrders(failure))
  errorRegistry.register('warehouse-locked', (failure) => void offerUnlock(failure))
}
