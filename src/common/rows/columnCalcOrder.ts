import type { TableColumn } from '../tableColumns'
import type { RowFunction } from './rowFunctions'
import { has, type Fields } from './values'

type GetFunc = (name: string) => RowFunction | undefined

export interface CalcOrder {
  order: TableColumn[]
  /** Columns that wait for each other, and those that wait for them. */
  cycle?: string[]
  missing: { column: string; dep: string }[]
  /** For each column those that it waits for. */
  deps: Map<string, string[]>
}

/** "goods_cnt, goods_price" are two fields. */
function normalizeUsing(value: unknown): string[] {
  return String(value ?? '')
    .split(',')
    .map((name) => name.trim())
    .filter(Boolean)
}

function resolveDeps({ name, valueUsing, valueFunc }: TableColumn, getFunc: GetFunc): string[] {
  const named = normalizeUsing(valueUsing)
  const reads = named.length || !valueFunc ? named : (getFunc(valueFunc)?.usings ?? [])
  return [...new Set(reads)].filter((field) => field !== name)
}

/** Fields that a column writes beside its own. */
function sideFields({ valueFunc, refField, refFieldFunc }: TableColumn, getFunc: GetFunc): readonly string[] {
  const fields = (valueFunc && getFunc(valueFunc)?.writes) || []
  return refField && refFieldFunc ? [...fields, refField] : fields
}

function waitsFor(column: string, other: string, deps: CalcOrder['deps']): boolean {
  const seen = new Set([column])
  for (const name of seen) for (const dep of deps.get(name)!) seen.add(dep)
  return seen.has(other)
}

/**
 * A total that reads the price waits for the discount, which may change the price. Where the discount itself waits
 * for the reader, that goes first.
 */
function waitForSideFields(columns: Map<string, TableColumn>, deps: CalcOrder['deps'], getFunc: GetFunc): void {
  const reads = new Map(Array.from(columns, ([name, column]) => [name, resolveDeps(column, getFunc)]))
  for (const [writer, column] of columns) {
    for (const field of sideFields(column, getFunc)) {
      for (const [reader, waits] of deps) {
        if (reads.get(reader)!.includes(field) && !waits.includes(writer) && !waitsFor(writer, reader, deps)) {
          waits.push(writer)
        }
      }
    }
  }
}

/** Columns in the order of the list, except that each comes after those that it waits for. */
function sorted(deps: CalcOrder['deps']): string[] {
  const waiting = new Map<string, string[]>(Array.from(deps.keys(), (name) => [name, []]))
  for (const [name, waits] of deps) for (const dep of waits) waiting.get(dep)!.push(name)
  const open = new Map(Array.from(deps, ([name, waits]) => [name, waits.length]))
  const order = [...deps.keys()].filter((name) => !open.get(name))
  for (const done of order) {
    for (const name of waiting.get(done)!) {
      open.set(name, open.get(name)! - 1)
      if (!open.get(name)) order.push(name)
    }
  }
  return order
}

function buildExecOrder(columns: readonly TableColumn[], getFunc: GetFunc, row?: Fields): CalcOrder {
  const byName = new Map<string, TableColumn>()
  for (const column of Array.isArray(columns) ? columns : []) {
    if (column?.name && !byName.has(column.name)) byName.set(column.name, column)
  }
  const deps: CalcOrder['deps'] = new Map()
  const missing: CalcOrder['missing'] = []
  for (const [name, column] of byName) {
    const reads = resolveDeps(column, getFunc)
    deps.set(
      name,
      reads.filter((field) => byName.has(field)),
    )
    // What a row function itself reads may be absent; a field that the trader names must exist.
    if (!normalizeUsing(column.valueUsing).length) continue
    for (const dep of reads) if (!byName.has(dep) && !has(row, dep)) missing.push({ column: name, dep })
  }
  waitForSideFields(byName, deps, getFunc)
  const order = sorted(deps)
  const cycle = [...byName.keys()].filter((name) => !order.includes(name))
  return { order: order.map((name) => byName.get(name)!), cycle: cycle.length ? cycle : undefined, missing, deps }
}

function describeOrderError(result: CalcOrder | undefined): string | undefined {
  const { cycle, missing = [] } = result ?? {}
  if (cycle?.length) return `字段计算存在循环依赖：${[...cycle, cycle[0]].map((name) => `[${name}]`).join(' → ')}`
  const [first] = missing
  return first && `字段[${first.column}]的计算字段中引用了不存在的字段：[${first.dep}]`
}

/** In which order the calculated columns of a row are computed. */
export const ColumnCalcOrder = { normalizeUsing, resolveDeps, buildExecOrder, describeOrderError }
