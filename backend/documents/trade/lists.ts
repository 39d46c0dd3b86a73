import { z } from 'zod'
import { mayDo } from '../../accounts/members.ts'
import type { Viewer } from '../../accounts/viewer.ts'
import { holds, holdsInitials, soughtFor } from '../../database/keyword.ts'
import { newestRows } from '../../database/newestRows.ts'
import { flag, id, list, object, paging, states, text } from '../../input.ts'
import { page, type Page } from '../../page.ts'
import { dates, period } from '../../period.ts'
import { entryOf, trades, type TradeKind } from '../../shared.ts'
import { asKnown } from './sight.ts'
import { readTrades, SETTLE_STATE, TRADE_COLUMNS, type TradeRow } from './trade.ts'
import { tradeRights } from '../rights.ts'
import { ownTrades, seenTrades } from '../who.ts'

export const tradeQuery = object({
  ...paging,
  ...period,
  pageMode: text(20),
  state: states,
  storeId: id,
  supplierId: id,
  bizId: id,
  memberId: id,
  /** Whose sales they are, where a colleague may have entered them: what reports count. */
  bySeller: flag,
  goodsId: id,
  warehouseId: id,
  ids: list(id, 500).optional(),
  settleState: z.union([z.literal('unsettle'), states]),
  keyword: text(64),
  keytype: text(20),
  viewMode: text(20),
  dateSort: text(10),
  orderby: list(text(40), 5).catch([]),
})

/** Documents whose goods fit a keyword: also by their initials, as people type them. */
const OF_GOODS = `id in (
  select orders from trade_line where company = :company and find <> '' and ${holds('find')}
  union all
  select orders from trade_line where company = :company and goods <> '' and goods in (
    select id from goods where company = :company and ${holdsInitials('find')}))`
const FIELDS: Record<string, string> = {
  any: `(${holds('find')} or ${OF_GOODS})`,
  orderno: holds('lower(no)'),
  store: `(${holds(`lower(data ->> '$.party.name')`)}
    or party in (select id from store where company = :company and ${holdsInitials('find')}))`,
  remark: holds(`lower(data ->> '$.remark')`),
  goods: OF_GOODS,
}

export function listTrades(viewer: Viewer, kind: TradeKind, query: z.infer<typeof tradeQuery>): Page {
  const { company, member } = viewer
  const party = query.bizId || (trades[kind].party === 'store' ? query.storeId : query.supplierId)
  const isBehindFigures = query.viewMode === 'settle' && (party || mayDo(member, tradeRights[kind].count))
  const own = isBehindFigures ? seenTrades(viewer, kind) : ownTrades(viewer, kind)
  const time = dates(query)
  const isOwing = query.settleState === 'unsettle'
  const settleStates = isOwing ? [] : query.settleState
  const field = entryOf(FIELDS, query.keytype) ?? holds('find')
  const conditions = [
    'company = :company and kind = :kind',
    own.condition,
    time.condition,
    // Voided documents come only where no state is asked for.
    query.state.length && 'state in (select value from json_each(:states))',
    settleStates.length && `${SETTLE_STATE} in (select value from json_each(:settleStates)) and state >= 0`,
    isOwing && 'open <> 0 and state > 0',
    party && 'party = :party',
    query.memberId &&
      (query.bySeller
        ? 'seller = :memberId'
        : '(member = :memberId or maker = (select account from member where company = :company and id = :memberId))'),
    query.goodsId &&
      `id in (select orders from trade_line where company = :company and goods = :goodsId and goods <> '')`,
    query.ids && 'id in (select value from json_each(:ids))',
    query.warehouseId &&
      `exists (select 1 from stock_order booked where booked.company = trade.company
         and booked.source = trade.id and booked.state = 1 and booked.warehouse = :warehouseId)`,
    query.keyword && field,
  ]
    .filter(Boolean)
    .join(' and ')
  const parameters = {
    ...own.parameters,
    ...time.parameters,
    company,
    kind,
    party,
    states: JSON.stringify(query.state),
    settleStates: JSON.stringify(settleStates),
    memberId: query.memberId,
    goodsId: query.goodsId,
    warehouseId: query.warehouseId,
    ids: JSON.stringify(query.ids ?? []),
    ...soughtFor(query.keyword),
  }
  // Old debts are entered late: by their dates they come before what was sold since.
  const age = query.dateSort ? ['orders_date', 'create_time', 'id'] : undefined
  const isOldestFirst = query.dateSort === 'asc' || query.orderby.some((order) => /^create_date asc$/i.test(order))
  return pageOf(viewer, conditions, parameters, query, { isOldestFirst, age })
}

/** One page of the trade documents that fit the conditions. */
function pageOf(
  viewer: Viewer,
  conditions: string,
  values: { company: string } & Parameters<Viewer['db']['all']>[1],
  query: z.infer<z.ZodObject<typeof paging>>,
  order: { isOldestFirst?: boolean; age?: readonly string[] } = {},
): Page {
  const wanted = { columns: TRADE_COLUMNS, table: 'trade', conditions, values, page: query, ...order }
  const { rows, total } = newestRows<TradeRow>(viewer.db, wanted)
  const shown = readTrades(viewer, rows).map((orders, place) => asKnown(viewer.member, rows[place]!, orders))
  return page(shown, total)
}

export const codeQuery = object({ ...paging, code: text(500) })

/** What a code can name: a mark read off the goods when they were sold, a goods or price row, a serial or batch number. */
const WITH_CODE = `
  select orders from trade_code where company = :company and code = :code
  union
  select line.orders from goods_code coded
    join goods on goods.company = coded.company and goods.id = coded.goods
    join trade_line line on line.company = coded.company and line.goods = coded.goods
  where coded.company = :company and coded.code = :code and (goods.data ->> '$.code' = :code or exists (
    select 1 from json_each(goods.data, '$.sku_datas') sku where sku.value ->> 'code' = :code
      and sku.value ->> 'unit' = line.unit and line.combination in ('', sku.value ->> 'name')))
  union
  select booked.source from pick
    join stock_order booked on booked.company = pick.company and booked.id = pick.orders and booked.state = 1
  where pick.company = :company and (pick.sn = :code
    or pick.batch in (select id from batch where company = :company and no = :code))`

/** The sales orders by which goods with this code have left, the newest first. */
export function listSalesWithCode(viewer: Viewer, query: z.infer<typeof codeQuery>): Page {
  const { company } = viewer
  if (!query.code) return page([], 0)
  const own = ownTrades(viewer, 'sales')
  const conditions = `company = :company and kind = 'sales' and state >= 0 and ${own.condition} and id in (${WITH_CODE})`
  return pageOf(viewer, conditions, { ...own.parameters, company, code: query.code }, query)
}
