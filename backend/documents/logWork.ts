import type { Viewer } from '../accounts/viewer.ts'
import { constant } from '../shared.ts'
import { LOG_TYPES, logEntries, seesAllEntries, type LogScope, type LogType } from './storeLog.ts'

type WorkScope = Omit<LogScope, 'memberId' | 'logType'>

interface MemberWork {
  _id: string
  name: string
  work_count?: number
  store_count?: number
}

/**
 * How many entries of the log each member has made, and with how many customers; the busiest first. Who has left is
 * listed as long as there is something of his. Walk-in customers are nobody whom somebody looks after. Who sees a part
 * of what his colleagues have made is told no figures of theirs.
 */
export function memberWorks(viewer: Viewer, scope: WorkScope, logType: LogType | '' = ''): MemberWork[] {
  const { sources, parameters } = logEntries(viewer, { ...scope, memberId: '', logType })
  const works = viewer.db.all<MemberWork>(
    `with entry as materialized (
       select member, maker, party, count(*) entries from (${sources.join(' union all ')}) group by member, maker, party)
     select staff.id _id, staff.name, coalesce(sum(entries), 0) work_count, count(distinct nullif(party, :walkIn)) store_count
     from member staff left join entry on entry.member = staff.id or entry.maker = staff.account
     where staff.company = :company group by staff.id having staff.deleted = 0 or work_count > 0
     order by work_count desc, staff.create_time, staff.id`,
    { ...parameters, walkIn: constant.WALK_IN_STORE_ID },
  )
  if ((logType ? [logType] : LOG_TYPES).every((type) => seesAllEntries(viewer, type))) return works
  const own = works.filter(({ _id }) => _id === viewer.member.id)
  const others = works.filter((work) => !own.includes(work))
  return [...own, ...others.map(({ _id, name }) => ({ _id, name }))]
}

/** What one member has done, by the type of the entries; without a figure where the viewer sees a part of it. */
export function workByType(viewer: Viewer, scope: Omit<LogScope, 'logType'>) {
  const { sources, parameters } = logEntries(viewer, { ...scope, logType: '' })
  const works = viewer.db.all<{ type: LogType; work_count: number }>(
    `select log_type type, count(*) work_count from (${sources.join(' union all ')}) group by 1`,
    parameters,
  )
  const isKnown = (type: LogType) => scope.memberId === viewer.member.id || seesAllEntries(viewer, type)
  return [
    ...works.filter(({ type }) => isKnown(type)),
    ...LOG_TYPES.filter((type) => !isKnown(type)).map((type) => ({ type })),
  ]
}

/** How many different customers were visited. */
export function visitedStores(viewer: Viewer, scope: WorkScope): number {
  const { sources, parameters } = logEntries(viewer, { ...scope, memberId: '', logType: 'visit' })
  return viewer.db.one<{ count: number }>(`select count(distinct party) count from (${sources[0]})`, parameters)!.count
}
