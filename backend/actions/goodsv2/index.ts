import { action, page, refuse, type Context } from '../../call.ts'
import { mayDo } from '../../accounts/members.ts'
import { newId } from '../../database/index.ts'
import { findByCode, findGoods, GOODS_COLUMNS, readGoods, writeGoods, type GoodsRow } from '../../goods.ts'
import { count, flag, id, kept, list, money, object, optionalCount, paging, text } from '../../input.ts'
import { scalePrice, summarizeSkus, validatForm, type Goods, type GoodsData, type GoodsSku } from '../../shared.ts'

const DAY = 86_400_000
/** How long ago an order still counts as recent. */
const RECENT = 30 * DAY
const MOST_FOUND_WHILE_TYPING = 20

export const listGoods = action({
  access: 'member',
  input: object({
    ...paging,
    cid: id,
    keyword: text(64),
    dataType: text(20),
    storeId: id,
    isStar: flag,
    simple: flag,
    showSkus: flag,
  }),
  run(context, query) {
    const { db, company, member, now } = context
    const filter = {
      company,
      cid: query.cid && ` ${query.cid} `,
      keyword: query.keyword.toLowerCase(),
      since: query.dataType === 'bizsales' ? now - RECENT : -1,
      star: query.isStar,
      member: member.id,
    }
    const conditions = `company = :company and deleted = 0 and order_time > :since
      and (:cid = '' or instr(cids, :cid)) and (:keyword = '' or instr(find, :keyword))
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
       order by is_top desc, create_time desc, id desc limit :size offset :offset`,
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
    const listed = readGoods(context, rows, query.storeId).map(
      ({ desc: _desc, remark: _remark, imgs: _imgs, sku_datas, ...goods }) =>
        query.showSkus ? { ...goods, sku_datas } : goods,
    )
    return page(listed, total)
  },
})

/** One goods for a page of its own. Without a customer it tells what anybody paid last. */
function readOne(context: Context, row: GoodsRow, storeId: string): Goods {
  const [goods] = readGoods(context, [row], storeId)
  return { ...goods!, ...(!storeId && row.last_price !== null && { last_price: row.last_price / 10 }) }
}

export const getGoods = action({
  access: 'member',
  input: object({ goodsId: id, storeId: id }),
  run: (context, { goodsId, storeId }) => readOne(context, findGoods(context.db, context.company, goodsId), storeId),
})

/** A scanned code also chooses unit and combination when it belongs to a price row. */
export const getGoodsByCode = action({
  access: 'member',
  input: object({ code: text(100), storeId: id }),
  run(context, { code, storeId }) {
    const row = (code && findByCode(context.db, context.company, code)) || refuse('未找到该商品')
    const goods = readOne(context, row, storeId)
    const sku = goods.sku_datas.find(({ sku_id }) => sku_id === row.sku)
    return sku ? { ...goods, spec: sku.name, unit: sku.unit } : goods
  },
})

const prices = {
  price: money.default(''),
  market_price: money.default(''),
  bid_price: money.default(''),
  min_price: money.default(''),
}
const unit = text(50)
const number = count.default(0)

/** What the edit page owns. Stock, last prices, pins and times are never taken from the phone. */
const goodsData = object({
  name: text(200),
  code: text(100),
  img: text(1000),
  imgs: list(text(1000), 3).default([]),
  desc: text(2000),
  remark: text(1000),
  unit,
  unit_list: list(object({ unit, scale: count, unit_desc: text(100) })),
  unit_desc: text(200),
  sales_unit: unit,
  purchase_unit: unit,
  stock_unit: unit,
  spec: text(200),
  spec_list: list(object({ name: text(50), code: text(64), values: list(text(50)) })).default([]),
  sku_datas: list(
    object({
      sku_id: id,
      name: text(200),
      skus: list(text(50)).default([]),
      unit,
      unit_desc: text(100),
      scale: number,
      code: text(100),
      img: text(1000),
      ...prices,
      zsort: number,
    }),
    20_000,
  ),
  sku_diff_price: flag,
  pack_list: list(
    object({ name: text(50), pack_unit: unit, unit, value: count, desc: text(200), remark: text(200) }),
  ).default([]),
  ...prices,
  price_title: text(100),
  cids: list(id, 10).default([]),
  cid_names: list(text(50), 10).default([]),
  brand_id: id,
  brand_name: text(50),
  supplier_id: id,
  supplier_name: text(100),
  producer: text(200),
  trace_type: number,
  sn_trace: flag,
  bn_trace: flag,
  bn_period: optionalCount,
  bn_warning: optionalCount,
  weight: kept,
  volume: kept,
  unit_type: kept,
  unit_prices: list(object({ unit, scale: count, ...prices })).optional(),
})

/** The unit that a stored row is sold in now, since the base unit may have been renamed. */
const unitNow = (row: GoodsSku, before: GoodsData, after: GoodsData) =>
  row.unit === before.unit ? after.unit : row.unit

/**
 * Document lines point at price rows, so a row keeps its id: the one that it was sent with, else that of the stored row
 * of the same unit and combination. Answers the stored row for each row.
 */
function matchSkus(after: GoodsData, before?: GoodsData): (GoodsSku | undefined)[] {
  const free = new Set(before?.sku_datas)
  const take = (fits: (row: GoodsSku) => boolean): GoodsSku | undefined => {
    for (const row of free) {
      if (!fits(row)) continue
      free.delete(row)
      return row
    }
    return undefined
  }
  const named = after.sku_datas.map(({ sku_id }) => (sku_id ? take((row) => row.sku_id === sku_id) : undefined))
  return named.map((found, index) => {
    const { unit, name } = after.sku_datas[index]!
    return found ?? take((row) => row.name === name && unitNow(row, before!, after) === unit)
  })
}

export const saveGoods = action({
  access: 'goods-edit',
  writes: true,
  input: object({ goodsId: id, data: goodsData }),
  run({ db, company, member, now }, { goodsId, data }) {
    const before: GoodsData | undefined = goodsId ? JSON.parse(findGoods(db, company, goodsId).data) : undefined
    const [base] = data.unit_list
    if (data.unit && base?.unit !== data.unit) refuse('基本单位有误，请重新设置单位')
    const scales = new Map(data.unit_list.map(({ unit, scale }, index) => [unit, index ? scale : 1]))
    const goods: GoodsData = {
      ...data,
      scale: 1,
      unit_list: data.unit_list.map((row, index) => (index ? row : { ...row, scale: 1 })),
      cid: data.cids.at(-1) ?? '',
      sku_datas: data.sku_datas.map((row) => ({
        ...row,
        name: row.skus.length ? row.skus.join('/') : row.name,
        scale: scales.get(row.unit) ?? refuse('价格对应的单位已删除，请重新设置价格'),
      })),
    }
    const stored = matchSkus(goods, before)
    const hidden = !mayDo(member, 'bid-price')
    for (const [index, row] of goods.sku_datas.entries()) {
      row.sku_id = stored[index]?.sku_id ?? newId()
      // Who may not see purchase prices sends them empty. New rows cost what the goods did.
      if (hidden && row.bid_price === '') {
        row.bid_price = stored[index]?.bid_price ?? scalePrice(before?.bid_price ?? '', row.scale)
      }
    }
    Object.assign(goods, summarizeSkus(goods.sku_datas, goods.unit))
    const fault = validatForm(goods)
    if (fault) refuse(fault)
    const id = goodsId || newId()
    writeGoods(db, company, id, goods, now)
    if (before && before.unit !== goods.unit) {
      const renamed = { company, id, unit: goods.unit }
      // What a customer paid for a crate is not the price of a piece that is called 箱 from now on.
      db.run('delete from party_price where company = :company and goods = :id and unit = :unit', renamed)
      db.run('update party_price set unit = :unit where company = :company and goods = :id and unit = :before', {
        ...renamed,
        before: before.unit,
      })
    }
    return id
  },
})

/** Hides the goods: old documents still name it. */
export const deleteGoods = action({
  access: 'goods-delete',
  writes: true,
  input: object({ goodsId: id }),
  run: ({ db, company }, { goodsId }) =>
    void db.run('update goods set deleted = 1 where company = :company and id = :goodsId', { company, goodsId }),
})

export const topGoods = action({
  access: 'goods-edit',
  writes: true,
  input: object({ goodsId: id, isTop: flag }),
  run({ db, company }, { goodsId, isTop }) {
    findGoods(db, company, goodsId)
    db.run('update goods set is_top = :isTop where company = :company and id = :goodsId', { company, goodsId, isTop })
  },
})

export const starGoods = action({
  access: 'member',
  writes: true,
  input: object({ goodsId: id, isStar: flag }),
  run({ db, company, member }, { goodsId, isStar }) {
    findGoods(db, company, goodsId)
    db.run(
      isStar
        ? 'insert or ignore into star (company, member, goods) values (:company, :member, :goodsId)'
        : 'delete from star where company = :company and member = :member and goods = :goodsId',
      { company, member: member.id, goodsId },
    )
  },
})
