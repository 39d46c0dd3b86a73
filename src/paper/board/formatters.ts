/*
 * Sets up the registry of formatters for painted documents, with settings read from the document's
 * themeSet. It turns the kinds and dates of orders into print, and gives tables their columns and
 * footer rows by the same settings.
 */
import { formatDate } from '@/common/dates'
import { isTradeKind, trades } from '@/common/orders/kinds'
import type { PainterColumn } from '@/records/board'
import type { PrintData } from '@/records/print'
import { formatterRegistry } from '../formatterRegistry'
import { summaryRows } from './summary'

const settingsOf = ({ themeSet }: PrintData): Record<string, any> => themeSet ?? {}
const MONEY: Record<string, string> = { receipt: '(收款单)', payment: '(付款单)' }

/**
 * Trade kinds are tried first, then MONEY: 'receipt' gives '(收款单)'. Another value is printed if it
 * equals text, and otherwise gives an empty string.
 */
export const { formatters: painterFormatters, helpers: painterHelpers } = formatterRegistry(settingsOf, {
  'formatter.ordersType': (value, _, { text }) =>
    isTradeKind(value) ? `(${trades[value].printed})` : (MONEY[value] ?? (value === text ? value : '')),
  'formatter.ordersDate': (value, _, { formatterArgs }) => formatDate(value, formatterArgs),
})

/** The columns that a company wants to show, in their order. */
export const shownColumns = (columns: PainterColumn[], wanted?: string[]): PainterColumn[] =>
  columns.filter(({ name, visible }) => name === '$index' || visible || !wanted || wanted.includes(name))

const { regiseFormatter } = painterFormatters
regiseFormatter('tableFormatter.columns', ({ columns, data }: { columns: PainterColumn[]; data: PrintData }) =>
  shownColumns(columns, settingsOf(data).tableItems),
)
regiseFormatter('tableFormatter.footer', ({ colLen, data }: { colLen: number; data: PrintData }) =>
  summaryRows(colLen, data, settingsOf(data)),
)
