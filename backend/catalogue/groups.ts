import { newId, type Database } from '../database/index.ts'
import { refuse } from '../refuse.ts'

/** The three ways to group customers. */
export type GroupKind = 'cate' | 'tag' | 'route'
const WHAT: Record<GroupKind, string> = { cate: '分类', tag: '标签', route: '路线' }

export const listGroups = (db: Database, company: string, kind: GroupKind, type: string) =>
  db.all<{ _id: string; name: string }>(
    `select id as _id, name from store_group
     where company = :company and kind = :kind and type = :type order by create_time, id`,
    { company, kind, type },
  )

export function saveGroup(
  db: Database,
  company: string,
  kind: GroupKind,
  id: string,
  { name, type }: { name: string; type: string },
  now: number,
): void {
  if (!name) refuse(`请输入${WHAT[kind]}名称`)
  if (!id) {
    db.run(
      `insert into store_group (company, id, kind, type, name, create_time)
       values (:company, :id, :kind, :type, :name, :now)`,
      { company, id: newId(), kind, type, name, now },
    )
  } else if (
    !db.run('update store_group set name = :name where company = :company and kind = :kind and id = :id', {
      company,
      kind,
      id,
      name,
    })
  ) {
    refuse(`该${WHAT[kind]}已删除`)
  }
}

/** The customers stay; they only leave the group. */
export function deleteGroup(db: Database, company: string, kind: GroupKind, id: string): void {
  if (db.run('delete from store_group where company = :company and kind = :kind and id = :id', { company, kind, id })) {
    db.run('delete from store_in_group where company = :company and member_of = :id', { company, id })
  }
}

function checkGroup(db: Database, company: string, kind: GroupKind, id: string): void {
  if (
    !db.one('select 1 from store_group where company = :company and kind = :kind and id = :id', { company, kind, id })
  )
    refuse(`该${WHAT[kind]}已删除`)
}

/** Puts customers into a group beside those that are in it. */
export function fillGroup(db: Database, company: string, kind: GroupKind, id: string, stores: string[]): void {
  checkGroup(db, company, kind, id)
  for (const store of stores) {
    // A customer has one category.
    if (kind === 'cate') leaveGroups(db, company, store, 'cate')
    db.run('insert or ignore into store_in_group (company, member_of, store) values (:company, :id, :store)', {
      company,
      id,
      store,
    })
  }
}

/** Takes customers out of a group. */
export function clearGroup(db: Database, company: string, kind: GroupKind, id: string, stores: string[]): void {
  checkGroup(db, company, kind, id)
  db.run(
    `delete from store_in_group where company = :company and member_of = :id
       and store in (select value from json_each(:stores))`,
    { company, id, stores: JSON.stringify(stores) },
  )
}

export const storesIn = (db: Database, company: string, group: string): string[] =>
  db
    .all<{ store: string }>('select store from store_in_group where company = :company and member_of = :group', {
      company,
      group,
    })
    .map(({ store }) => store)

const leaveGroups = (db: Database, company: string, store: string, kind: GroupKind) =>
  db.run(
    `delete from store_in_group where company = :company and store = :store
       and member_of in (select id from store_group where company = :company and kind = :kind)`,
    { company, store, kind },
  )

/** The groups of one kind that a customer is in from now on; those deleted meanwhile are left out. */
export function setGroups(db: Database, company: string, store: string, kind: GroupKind, groups: string[]): void {
  leaveGroups(db, company, store, kind)
  db.run(
    `insert into store_in_group (company, member_of, store)
     select company, id, :store from store_group
     where company = :company and kind = :kind and id in (select value from json_each(:groups))`,
    { company, store, kind, groups: JSON.stringify(groups) },
  )
}
