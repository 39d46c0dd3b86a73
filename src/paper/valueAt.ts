/** What a path such as "ordersDetail.orders_goods[0].goods_name" reaches. */
export function valueAt(data: unknown, path = ''): unknown {
  if (!path) return undefined
  return path
    .split(/[.[\]]+/)
    .filter(Boolean)
    .reduce<any>((part, key) => (part === null || part === undefined ? undefined : part[key]), data)
}
