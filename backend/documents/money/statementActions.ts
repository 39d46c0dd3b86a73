/*
 * Serves the statement of a customer or supplier as report data and as a spreadsheet. The side
 * chosen when the actions are made settles the wording, the lookup of the party, the access right
 * and the direction of the sums. Each action does its reading in `before` and hands the result to
 * `run`, which adds the share id or stores the finished sheet.
 */
import dayjs from 'dayjs'
import { action, type Context } from '../../action.ts'
import { findStore } from '../../catalogue/stores.ts'
import { findSupplier } from '../../catalogue/suppliers.ts'
import { buildSheet, keepSheet, type SheetCell } from '../../files/sheets.ts'
import { id, object } from '../../input.ts'
import { period, type Period } from '../../period.ts'
import { checkKnown } from '../who.ts'
import { shareId, statement, statementDocuments, type Side } from './statement.ts'

/** What the statements of customers and suppliers say in other words. */
const WORDS = {
  store: { title: '客户对账单', owed: '应收欠款', orders: '销售金额', settled: '本期收款', find: findStore },
  supplier: { title: '供应商对账单', owed: '应付欠款', orders: '进货金额', settled: '本期付款', find: findSupplier },
}

const yuan = (cents: number): number => cents / 100
/**
 * A time of 0 stands for an open end of the period and gives a blank, not a day in 1970.
 */
const day = (time: number): string => (time ? dayjs(time).format('YYYY-MM-DD') : '')

/** The statement with its documents as a spreadsheet: money as numbers, all else as text. */
export async function statementSheet({ db }: Context, company: string, side: Side, party: string, range: Period) {
  const { title, owed, orders, settled, find } = WORDS[side]
  const { name } = find(db, company, party)
  const figures = statement(db, company, side, party, range)
  const documents = statementDocuments(db, company, side, party, range)
  // The waiting line is left blank, not dropped, when nothing waits: the column headings thus stay
  // at index 9 and the documents start at 10.
  const head: SheetCell[][] = [
    [title],
    ['往来单位', name],
    ['账单日期', `${day(range.startDay)} ~ ${day(range.endDay)}`],
    ['期初欠款', yuan(figures.start_unsettle_amount)],
    [orders, yuan(figures.orders_amount)],
    ['退货金额', yuan(figures.refund_amount)],
    [settled, yuan(figures.settled_amount)],
    [owed, yuan(figures.end_unsettle_amount)],
    figures.waiting_count ? ['待审核（未计入）', yuan(figures.waiting_amount)] : [],
    ['日期', '单据类型', '单号', '增加欠款', '其中优惠', '欠款余额', '备注'],
  ]
  // Carries the balance from row to row, so the documents have to come oldest first. Starting at
  // 7000 cents, an order of 5000 shows 120 yuan. Rounding to a tenth of a cent drops the residue
  // that adding fractions in floating point can leave.
  let balance = figures.start_unsettle_amount
  const lines = documents.map(({ date, name, no, owed, discount, remark }): SheetCell[] => {
    balance += owed
    return [
      day(date),
      name,
      no,
      yuan(owed),
      discount ? yuan(discount) : null,
      yuan(Math.round(balance * 10) / 10),
      remark,
    ]
  })
  return {
    name: `${name}-${title}-${day(range.startDay)}.xlsx`,
    content: await buildSheet([...head, ...lines], [14, 24, 24, 12, 12, 12, 30], [0, 7, 9]),
  }
}

/** Reading the statement of one party and taking it along as a spreadsheet. */
export function statementActions(side: Side) {
  // Gives `store-bill` or `supplier-bill`, so the two kinds of statement are granted separately.
  const access = `${side}-bill` as const
  const input = object({ bizId: id, ...period })
  return {
    getBillReportData: action({
      access,
      long: true,
      input,
      async before(context, { bizId, ...range }) {
        const { db, company } = context
        if (side === 'store') checkKnown(context, bizId)
        const { name, contact = '', telephone = '', address = '', imgs = [] } = WORDS[side].find(db, company, bizId)
        return {
          bizInfo: { name, contact, telephone, address, imgs },
          statsData: statement(db, company, side, bizId, range),
        }
      },
      // Only customers get a link; for suppliers the field is there but empty, and no share is
      // recorded.
      run: ({ db, company, now }, { bizId, ...range }, figures) => ({
        ...figures,
        shareId: side === 'store' ? shareId(db, company, bizId, range, now) : '',
      }),
    }),
    exportBillReportData: action({
      access,
      long: true,
      writes: true,
      input,
      // Building the sheet has to be awaited, so it happens here and `run` only stores the
      // finished content.
      before(context, { bizId, ...range }) {
        if (side === 'store') checkKnown(context, bizId)
        return statementSheet(context, context.company, side, bizId, range)
      },
      run: ({ db, now }, _, { name, content }) => keepSheet(db, name, content, now),
    }),
  }
}
