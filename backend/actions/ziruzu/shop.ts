/*
 * Lists, shows, saves and deletes ordering shops.
 */
import { action, refuse } from '../../action.ts'
import { flag, id, object, paging, text } from '../../input.ts'
import { openShops, ownShops, readShop, saveShop as save, shopFields } from '../../shop/shops.ts'

export const listShop = action({
  access: 'none',
  input: object({ ...paging, fav: flag, scope: text(10) }),
  // With access 'none' context.company stays empty, so the ids named by the phone are handed on
  // instead.
  run: (context, { scope, fav, ...query }) =>
    scope === 'manage'
      ? ownShops(context, context.named.company, query)
      : openShops(context, context.named.shop, fav, query),
})

export const getShop = action({
  access: 'none',
  input: object({ shopId: id }),
  run: (context, { shopId }) => readShop(context, shopId),
})

export const saveShop = action({ access: 'admin', writes: true, input: shopFields, run: save })

/** Its orders stay, for buyers and trader. */
export const deleteShop = action({
  access: 'admin',
  writes: true,
  input: id,
  run({ db, company }, shop) {
    // The company in the condition keeps an admin to his own shops, and `deleted = 0` makes a
    // second deletion change no row.
    const deleted = db.run('update shop set deleted = 1 where company = :company and id = :shop and deleted = 0', {
      company,
      shop,
    })
    // No changed row means already deleted, unknown or another company's; all three get this
    // answer.
    if (!deleted) refuse('该门店已删除')
  },
})
