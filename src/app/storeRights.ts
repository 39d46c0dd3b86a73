/*
 * Rights and ownership together decide whether this member may edit or delete a customer's record.
 * Both answers share one test of ownership, so a change there moves both.
 */
import { constant } from '@/common/constant'
import type { Store } from '@/records/store'
import { appStore } from '@/store'
import { $hasAdmin, $hasPermission } from './authorize'

type Owned = Pick<Store, '_id' | 'create_uid' | 'create_mid' | 'is_common'>

/**
 * A common record counts as everybody's own; else user or membership must match.
 */
const isOwn = ({ create_uid, create_mid, is_common }: Owned): boolean =>
  is_common || create_uid === appStore.userInfo._id || create_mid === appStore.companyInfo.member_id

/** What the backend lets this member do with a customer's record. */
export const mayEditStore = (store: Owned): boolean =>
  store._id !== constant.WALK_IN_STORE_ID &&
  ($hasPermission('update-store-all') || ($hasPermission('store-edit') && isOwn(store)))
export const mayDeleteStore = (store: Owned): boolean => $hasAdmin() || ($hasPermission('store-delete') && isOwn(store))
