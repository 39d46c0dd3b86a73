/*
 * Reads, saves, hides and groups customers, and hands them from one member to another. The actions
 * first narrow the customers down to those the member may see or change, with `checkOwn` or
 * `seenStores`, and write afterwards. Groups of three kinds (`cate`, `tag`, `route`) share their
 * code: `counted` makes the actions that list them with their numbers, `filling` those that put
 * customers in or empty a group. Transfers between members work on the owner column alone and are
 * left to an admin.
 */
import { z } from 'zod'
import { mayDo } from '../../accounts/members.ts'
import { action, refuse } from '../../action.ts'
import { clearGroup, fillGroup, setGroups, storesIn, type GroupKind } from '../../catalogue/groups.ts'
import { CHANGED, partyFields, saveParty } from '../../catalogue/parties.ts'
import {
  checkOwn,
  countGroups,
  countOwners,
  listStores,
  readStore,
  seenStores,
  storeFilter,
  storeQuery,
} from '../../catalogue/stores.ts'
import type { PermissionCode } from '../../shared.ts'
import { creditLimit, flag, id, list, object, oneOf, picture, place, text } from '../../input.ts'

export const listStore = action({ access: 'member', input: storeQuery, run: listStores })

export const getStore = action({
  access: 'member',
  input: object({ storeId: id }),
  run: (context, { storeId }) => readStore(context, storeId),
})

/**
 * Optional fields stay undefined when they aren't sent, which differs from being sent empty:
 * without `tag_ids` the tags are left alone, while an empty list reaches `setGroups`. In the
 * discount the empty string has to stand before the number, because coercion would turn it into 0;
 * a text such as "9.5" becomes 9.5.
 */
const storeForm = object({
  ...partyFields,
  state: z.literal([0, 1]).optional(),
  remark: text(1000),
  imgs: list(picture, 4).optional(),
  sale_grade: z.literal([0, 1, 2, 3, 9]).optional(),
  sale_discount_rate: z.union([z.literal(''), z.coerce.number().min(0).max(10, '折扣应小于10折')]).optional(),
  max_debt_amount: creditLimit.optional(),
  area_ids: list(id, 10).optional(),
  location: z.union([z.literal(''), object({ ...place, name: text(200), address: text(200) })]).optional(),
  identity: object({ business_name: text(100), business_no: text(50), bank_name: text(100), bank_accno: text(50) })
    .partial()
    .optional(),
  cate_ids: list(id, 1).optional(),
  tag_ids: list(id, 100).optional(),
  create_mid: id,
})

export const saveStore = action({
  access: ['store-edit', 'update-store-all'],
  writes: true,
  input: object({ storeId: id, data: storeForm }),
  // Groups and owner are taken out of the form because they are saved by steps of their own; the
  // rest goes to `saveParty`.
  run(context, { storeId, data: { cate_ids, tag_ids, create_mid, ...data } }) {
    const { db, company, account, member, now } = context
    // A new customer has no owner to check yet. For an old one the last argument says whether the
    // member may change customers that aren't his.
    if (storeId) checkOwn(context, storeId, mayDo(member, 'update-store-all'))
    // From here on the returned id is used: `storeId` is empty for a new customer.
    const store = saveParty(db, 'store', company, storeId, data, now, { maker: account, owner: member.id })
    // An empty list is truthy in JavaScript, so it gets through and can take the customer out of
    // his group.
    if (cate_ids) setGroups(db, company, store, 'cate', cate_ids)
    if (tag_ids) setGroups(db, company, store, 'tag', tag_ids)
    // From anyone but an admin the wish for another owner is passed over in silence. An id that no
    // member of the company has changes nothing either, and the owner stays.
    if (create_mid && member.isAdmin) {
      db.run(
        `update store set owner = :create_mid where company = :company and id = :store
           and exists (select 1 from member where company = :company and id = :create_mid)`,
        { company, store, create_mid },
      )
    }
    return store
  },
})

export const deleteStore = action({
  access: 'store-delete',
  writes: true,
  input: object({ storeId: id }),
  run(context, { storeId }) {
    const { db, company, member } = context
    checkOwn(context, storeId, member.isAdmin)
    // The row stays and is just marked, so records that refer to the customer still find it.
    db.run('update store set hidden = 1 where company = :company and id = :storeId', { company, storeId })
  },
})

export const setStoreTop = action({
  access: 'store-edit',
  writes: true,
  input: object({ storeId: id, isTop: flag }),
  run(context, { storeId, isTop }) {
    // An empty answer covers both a customer that is gone and one that the member doesn't see; the
    // message is the same.
    const [store] = seenStores(context, [storeId])
    if (!store) refuse('该客户已删除')
    const { db, company } = context
    // The mark sits on the customer himself, so it isn't a preference of the member who sets it.
    db.run('update store set top = :isTop where company = :company and id = :store', { company, store, isTop })
  },
})

/**
 * Builds the action for one kind of group; the filters narrow the customers that are counted.
 */
const counted = (kind: GroupKind) =>
  action({
    access: 'store-query',
    input: object({ filters: storeFilter }),
    run: (context, { filters }) => countGroups(context, kind, filters),
  })
export const listCates = counted('cate')
export const listTags = counted('tag')
export const listRoutes = counted('route')
/**
 * Counts by owner instead of by group, and asks for the right to see everybody's customers.
 */
export const listMembers = action({
  access: 'query-store-all',
  input: object({ filters: storeFilter }),
  run: (context, { filters }) => countOwners(context, filters),
})

/**
 * Builds the action that changes the members of one group. `key` is the field in which the phone
 * sends the group, as a list of exactly one id. TypeScript can't follow a computed key through
 * `object`, hence the casts here and in `run`.
 */
const filling = <K extends string>(kind: GroupKind, key: K) =>
  action({
    access: 'store-query' satisfies PermissionCode,
    writes: true,
    input: object({ [key]: z.tuple([id]), storeIds: list(id) } as Record<K, z.ZodType<[string]>> & {
      storeIds: z.ZodType<string[]>
    }),
    run(context, input) {
      const {
        [key]: [group],
        storeIds,
      } = input as Record<K, [string]> & { storeIds: string[] }
      const { db, company, now } = context
      // No customers in the request means: empty the group.
      const isClearing = !storeIds.length
      // A member clears what he sees in the group; the customers of others stay in it.
      const stores = seenStores(context, isClearing ? storesIn(db, company, group) : storeIds)
      // Emptying a group that is empty already is fine, but a choice of which nothing is left is
      // refused.
      if (!isClearing && !stores.length) refuse('所选客户已删除')
      // Both take the same arguments, so one call serves for filling and for clearing.
      const change = isClearing ? clearGroup : fillGroup
      change(db, company, kind, group, stores)
      // The ids travel as one JSON parameter, so the statement is the same for 1 customer or 1000.
      // `now` is there for `CHANGED`, which marks the customers as changed.
      db.run(`update store set ${CHANGED} where company = :company and id in (select value from json_each(:stores))`, {
        company,
        now,
        stores: JSON.stringify(stores),
      })
    },
  })
export const setStoreCates = filling('cate', 'cateIds')
export const setStoreTags = filling('tag', 'tagIds')
export const setStoreRoutes = filling('route', 'routeIds')

/** Gives every customer of one member to another. */
export const transferStore = action({
  access: 'admin',
  writes: true,
  input: object({ type: oneOf(['mb2mb']), source: object({ id }), target: object({ id }) }),
  run({ db, company, now }, { source, target }) {
    // Has to come first: one member named twice would be counted once below and refused as
    // missing.
    if (source.id === target.id) refuse('迁出与迁入不能是同一成员')
    // The giver may be deleted already, so that the customers of someone who left can still be
    // passed on; the receiver may not. Both found makes 2.
    const { found } = db.one<{ found: number }>(
      `select count(*) found from member where company = :company and (id = :source or (id = :target and deleted = 0))`,
      { company, source: source.id, target: target.id },
    )!
    if (found < 2) refuse('所选成员不存在或已删除')
    // There is no condition on `hidden`, so hidden customers change hands as well.
    db.run(`update store set owner = :target, ${CHANGED} where company = :company and owner = :source`, {
      company,
      source: source.id,
      target: target.id,
      now,
    })
  },
})
