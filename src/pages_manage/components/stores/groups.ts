/*
 * Describes each way to group customers as data, so that the code using it needs no case for a
 * particular kind. browseStores looks a kind up by the current tab, calls its list request and
 * puts the chosen id under its field. groupActions builds its sheet from edit and onMap. The tabs
 * at the end share their values with the group names, which is how a tab leads to its kind.
 */
import {
  listStoreCates,
  listStoreMembers,
  listStoreRoutes,
  listStoreTags,
  setStoreCates,
  setStoreRoutes,
  setStoreTags,
} from '@/api/storev2'
import {
  deleteMapRoute,
  deleteSystemCategory,
  deleteSystemTags,
  saveMapRoute,
  saveSystemCategory,
  saveSystemTags,
} from '@/api/system'
import type { PermissionCode } from '@/common/permissions'

/**
 * These are keys of groupKinds and values of tabs at once; a name that differed between the two
 * would make its tab list plain customers.
 */
export type GroupName = 'cates' | 'tags' | 'members' | 'routes'
type GroupField = 'cateId' | 'tagId' | 'memberId' | 'routeId'

/** A way to group customers. What can be changed about the groups stands under `edit`; members have a page of their own. */
export interface GroupKind {
  what: string
  icon: string
  /** Under which name the chosen group goes into the query of the customers. */
  field: GroupField
  /**
   * The other list requests have to fit this signature, since they are called with the same
   * filters whatever the kind.
   */
  list: typeof listStoreCates
  /**
   * Left out for categories, whose sheet therefore has no map entry.
   */
  onMap?: boolean
  edit?: {
    add: PermissionCode
    rename: PermissionCode
    delete: PermissionCode
    save(name: string, id?: string): Promise<unknown>
    remove(id: string): Promise<unknown>
    /**
     * An empty storeIds takes all customers out of the group.
     */
    fill(id: string, storeIds: string[]): Promise<unknown>
  }
}

/**
 * The Record type demands an entry for each GroupName, so a new name does not compile until it is
 * described here.
 */
export const groupKinds: Record<GroupName, GroupKind> = {
  cates: {
    what: '分类',
    icon: 'customer-category',
    field: 'cateId',
    list: listStoreCates,
    edit: {
      add: 'store-cates',
      rename: 'store-cates-edit',
      delete: 'store-cates-delete',
      save: saveSystemCategory,
      remove: deleteSystemCategory,
      fill: setStoreCates,
    },
  },
  tags: {
    what: '标签',
    icon: 'customer-tag',
    field: 'tagId',
    list: listStoreTags,
    onMap: true,
    edit: {
      add: 'store-tags',
      rename: 'store-tags-edit',
      delete: 'store-tags-delete',
      save: saveSystemTags,
      remove: deleteSystemTags,
      fill: setStoreTags,
    },
  },
  members: { what: '员工', icon: 'person', field: 'memberId', list: listStoreMembers, onMap: true },
  routes: {
    what: '路线',
    icon: 'location',
    field: 'routeId',
    list: listStoreRoutes,
    onMap: true,
    edit: {
      add: 'store-routes',
      rename: 'store-routes-edit',
      delete: 'store-routes-delete',
      save: saveMapRoute,
      remove: deleteMapRoute,
      fill: setStoreRoutes,
    },
  },
}

export interface StoreListTab {
  value: 'all' | GroupName | 'location' | 'warning'
  name: string
  /**
   * Only what the tab itself asks for; browseStores adds 'store-query' for tabs that stand for
   * groups.
   */
  permission?: PermissionCode
}

/**
 * The order counts: visible tabs keep it, and the first of them is the fallback when a tab
 * disappears.
 */
export const storeListTabs: readonly StoreListTab[] = [
  { value: 'all', name: '全 部' },
  { value: 'cates', name: '按分类' },
  { value: 'tags', name: '按标签' },
  { value: 'members', name: '按员工', permission: 'query-store-all' },
  { value: 'routes', name: '按路线' },
  { value: 'location', name: '附近客户' },
  { value: 'warning', name: '预警客户' },
]
