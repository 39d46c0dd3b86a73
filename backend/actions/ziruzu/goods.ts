/*
 * Serves goods and categories to the buyers of an ordering shop. The shop is resolved and must be
 * open before any of these run, and the company is the shop's own. The goods queries also get the
 * customer behind the account and the shop's stock setting. No login is asked for, so the account
 * may be empty.
 */
import { action, type Context } from '../../action.ts'
import { categories } from '../../catalogue/categories.ts'
import { listTree } from '../../catalogue/trees.ts'
import { flag, id, list, object, paging, text } from '../../input.ts'
import { customerBehind } from '../../shop/customers.ts'
import { findRows, hotGoods, listShopGoods, oneShopGoods, readShopGoods } from '../../shop/goods.ts'
import { configOf } from '../../shop/shops.ts'

/** The first goods are asked for before the phone knows the shop: whether stock shows is the shop's own affair. */
const asked = ({ db, company, account, shop }: Context) => ({
  customer: customerBehind(db, company, account),
  showStock: configOf(shop).enableStock,
})

export const listGoods = action({
  access: 'none',
  buyers: true,
  input: object({
    ...paging,
    pageSize: paging.pageSize.default(12),
    cid: id,
    keyword: text(64),
    hot: flag,
    ids: list(id, 500).default([]),
  }),
  // The order decides: hot wins over ids, and ids over the paged search. With hot set and ids
  // ['a'] only the hot goods are answered.
  run(context, { hot, ids, ...query }) {
    const { db, company, now } = context
    if (hot) return hotGoods(db, company, now, asked(context))
    if (ids.length) return readShopGoods(db, company, findRows(db, company, ids), asked(context))
    return listShopGoods(db, company, query, asked(context))
  },
})

export const getGoods = action({
  access: 'none',
  buyers: true,
  input: object({ goodsId: id }),
  run: (context, { goodsId }) => oneShopGoods(context.db, context.company, goodsId, asked(context)),
})

export const listCategorys = action({
  access: 'none',
  buyers: true,
  run: ({ db, company }) => listTree(db, categories, company),
})
