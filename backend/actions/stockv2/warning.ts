/*
 * Lists the goods and batches that call for a warning, and sets the bounds that the warnings of
 * goods go by. The lists are left to the catalogue. Both updates look the goods up with
 * `findGoods` before they write, and both take their bounds through `threshold`, so the columns
 * hold thousandths whichever way they were set.
 */
import { action } from '../../action.ts'
import { listBatchWarnings } from '../../catalogue/batchWarnings.ts'
import { findGoods } from '../../catalogue/goods.ts'
import { listStockGoods, warningQuery } from '../../catalogue/listStock.ts'
import { toThousandths } from '../../exact.ts'
import { count, flag, id, list, object } from '../../input.ts'
import { refuse } from '../../refuse.ts'

export const listGoodsWarn = action({
  access: 'stock-warning',
  input: warningQuery,
  // `cid` and `warning` stand after the spread, so they win over anything of the same name in the
  // query.
  run: (context, { type, ...query }) => listStockGoods(context, { ...query, cid: '', warning: type }),
})

export const listBatchWarn = action({ access: 'stock-warning', input: warningQuery, run: listBatchWarnings })

/**
 * The minimum is tested on the number as it was typed, before it is scaled: 3 is stored as 3000.
 */
const threshold = count.min(0, '预警阀值不能小于零').transform(toThousandths)

export const updateGoodsWarn = action({
  access: 'admin',
  writes: true,
  input: object({ goodsId: id, enableWarn: flag, thresholdMax: threshold, thresholdMin: threshold }),
  run({ db, company }, { goodsId, enableWarn, thresholdMax, thresholdMin }) {
    findGoods(db, company, goodsId)
    // Equal bounds are refused as well. With the warning off the pair isn't compared, so 0 and 0
    // can be stored.
    if (enableWarn && thresholdMax <= thresholdMin) refuse('需满足（上限值 > 下限值）条件')
    db.run(
      `update goods set warning = :enableWarn, threshold_max = :thresholdMax, threshold_min = :thresholdMin
       where company = :company and id = :goodsId`,
      { company, goodsId, enableWarn, thresholdMax, thresholdMin },
    )
  },
})

export const batchUpdateGoodsWarn = action({
  access: 'stock-manage',
  writes: true,
  input: object({
    datas: object({ datas: list(object({ goodsId: id, thresholdMax: threshold, thresholdMin: threshold })) }),
  }),
  run({ db, company }, { datas: { datas } }) {
    // Goods that are named twice end up with the bounds of the later entry.
    for (const { goodsId, thresholdMax, thresholdMin } of datas) {
      // In the update below SQL reads the old row on the right-hand side, so `iif` sees the bounds
      // from before. Old bounds of 0 and 0 give warning 1; old bounds of 5000 and 1000 with
      // warning 0 keep 0.
      findGoods(db, company, goodsId)
      // Goods that never had bounds are warned of from now on; a warning that was switched off stays off.
      db.run(
        `update goods set warning = iif(threshold_max = 0 and threshold_min = 0, 1, warning),
           threshold_max = :thresholdMax, threshold_min = :thresholdMin where company = :company and id = :goodsId`,
        { company, goodsId, thresholdMax, thresholdMin },
      )
    }
  },
})
