/*
 * Serves the goods catalogue: listing, lookup by id or scanned code, saving, hiding, pinning and
 * starring. Each action states who may call it and what shape its input has, then hands over to
 * the catalogue modules or runs one short statement. Queries written here are bound to the company
 * from the context, never to one from the input. The hiding step first consults the stock and
 * document ledgers.
 */
import { action, refuse } from '../../action.ts'
import { findByCode, findGoods, readOne } from '../../catalogue/goods.ts'
import { goodsFields } from '../../catalogue/goodsFields.ts'
import { listGoods as listed } from '../../catalogue/listGoods.ts'
import { saveGoods as save } from '../../catalogue/saveGoods.ts'
import { flag, id, list, object, paging, text } from '../../input.ts'
import { awaitedBy } from '../../ledgers/holding.ts'
import { holdsStock } from '../../ledgers/stock.ts'

export const listGoods = action({
  access: 'member',
  input: object({
    ...paging,
    cid: id,
    // As long as a name: forms look for what was typed as one.
    keyword: text(200),
    dataType: text(20),
    storeId: id,
    warehouseId: id,
    showStock: flag,
    isStar: flag,
    simple: flag,
    showSkus: flag,
  }),
  run: (context, query) => listed(context, query, context.now),
})

export const getGoods = action({
  access: 'member',
  input: object({ goodsId: id, storeId: id, warehouseId: id }),
  run: (context, { goodsId, ...wanted }) => readOne(context, findGoods(context.db, context.company, goodsId), wanted),
})

/** A scanned code also chooses unit and combination when it belongs to a price row. */
export const getGoodsByCode = action({
  access: 'member',
  input: object({ code: text(100), storeId: id, warehouseId: id }),
  run(context, { code, ...wanted }) {
    // An empty code skips the search and is refused like an unknown one. What follows needs a row,
    // so it relies on refuse ending the run.
    const row = (code && findByCode(context.db, context.company, code)) || refuse('未找到该商品')
    const goods = readOne(context, row, wanted)
    // The row's sku tells which combination the code belongs to. Without a match the goods go out
    // unchanged; with one, its unit replaces the goods' unit, and its name replaces spec unless
    // that name is empty.
    const sku = goods.sku_datas.find(({ sku_id }) => sku_id === row.sku)
    return sku ? { ...goods, spec: sku.name || goods.spec, unit: sku.unit } : goods
  },
})

export const saveGoods = action({
  access: 'goods-edit',
  writes: true,
  input: object({
    goodsId: id,
    data: goodsFields,
    isOtherMeasure: flag.optional(),
    belongs: list(text(50), 10).optional(),
    sharesCodes: flag.optional(),
  }),
  run: (context, { goodsId, data, ...answers }) => save(context, goodsId, data, context.now, answers),
})

/** Hides the goods: old documents still name it. */
export const deleteGoods = action({
  access: 'goods-delete',
  writes: true,
  input: object({ goodsId: id, isSure: flag.optional() }),
  run({ db, company }, { goodsId, isSure }) {
    // Remaining stock blocks even a confirmed call, as isSure lifts only the check on waiting
    // documents below.
    if (holdsStock(db, company, goodsId)) refuse('该商品仍有库存，请先清空库存再删除')
    const waiting = isSure ? [] : awaitedBy(db, company, goodsId)
    if (waiting.length) refuse(`以下单据还有该商品未出入库：${waiting.join('、')}`, 'goods-awaited')
    db.run('update goods set deleted = 1 where company = :company and id = :goodsId', { company, goodsId })
  },
})

export const topGoods = action({
  access: 'goods-edit',
  writes: true,
  input: object({ goodsId: id, isTop: flag }),
  run({ db, company }, { goodsId, isTop }) {
    // The update alone would pass silently over an id that matches no row.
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
    // Stars are kept per member, so one member's choice leaves the others' alone. Removing a star
    // that is not there does nothing.
    db.run(
      isStar
        ? 'insert or ignore into star (company, member, goods) values (:company, :member, :goodsId)'
        : 'delete from star where company = :company and member = :member and goods = :goodsId',
      { company, member: member.id, goodsId },
    )
  },
})
