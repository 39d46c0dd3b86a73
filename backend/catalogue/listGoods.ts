import type { Viewer } from '../accounts/viewer.ts'
import { holds, soughtFor } from '../database/keyword.ts'
import { page } from '../page.ts'
import { GOODS_COLUMNS, readGoods, type GoodsRow, type Wanted } from './goods.ts'

const DAY = 86_400_000
/** How long ago an order still counts as recent. */
const RECENT = 30 * DAY
const MOST_FOUND_WHILE_TYPING = 20

interface GoodsQuery extends Wanted {
  pageNo: number
  pageSize: number
  totalCount: number
  lastId: string
  cid: string
  keyword: string
  /** "bizsales": only goods of recent orders. */
  dataType: string
  isStar: boolean
  simple: boolean
  showSkus: boolean
}

/** Who types "lc" means 绿茶 before 草菇老抽. */
const BEGINS = 'instr(char(10) || find, char(10) || :plain) > 0 desc,'

export function listGoods(viewer: Viewer, query: GoodsQuery, now: number) {
  const { db, company, member } = viewer
  const filter = {
    company,
    cid: query.cid && ` ${query.cid} `,
    ...soughtFor(query.keyword),
    since: query.dataType === 'bizsales' ? now - RECENT : -1,
    star: query.isStar,
    member: member.id,
  }
  const conditions = `company = :company and deleted = 0 and order_time > :since
    and (:cid = '' or instr(cids, :cid)) and (:keyword = '' or ${holds('find')})
    and (:star = 0 or id in (select goods from star where company = :company and member = :member))`
  // Pinned goods first, then the newest. A page goes on after the last row; without one it is counted off.
  const last = query.lastId
    ? db.one<{ top: number; time: number; id: string }>(
        'select is_top top, create_time time, id from goods where company = :company and id = :lastId',
        { company, lastId: query.lastId },
      )
    : undefined
  const rows = db.all<GoodsRow>(
    `select ${GOODS_COLUMNS} from goods
     where ${conditions} and (is_top, create_time, id) < (:top, :time, :id)
     order by ${query.simple ? BEGINS : ''} is_top desc, create_time desc, id desc limit :size offset :offset`,
    {
      ...filter,
      ...(last ?? { top: 2, time: 0, id: '' }),
      size: query.simple ? MOST_FOUND_WHILE_TYPING : query.pageSize,
      offset: last ? 0 : (query.pageNo - 1) * query.pageSize,
    },
  )
  if (query.simple) {
    const found = rows.map(({ id, name }) => ({ _id: id, goods_id: id, name }))
    return page(found, found.length)
  }
  const total = last
    ? query.totalCount
    : db.one<{ total: number }>(`select count(*) total from goods where ${conditions}`, filter)!.total
  // Lists show no descriptions, and only pickers need price rows; over a slow line both would cost most of the wait.
  const listed = readGoods(viewer, rows, query).map(
    ({ desc: _desc, remark: _remark, imgs: _imgs, sku_datas, ...goods }) =>
      query.showSkus ? { ...goods, sku_datas } : goods,
  )
  return page(listed, total)
}
