import type { Database } from '../database/index.ts'
import { piecesIn, toCount, toThousandths } from '../exact.ts'
import { refuse } from '../refuse.ts'
import { isSerial, specCombinations, type GoodsData, type OrdersLine } from '../shared.ts'

/** A line of a document as stock counts it. */
export interface CountedLine {
  /** "" for a line typed by hand, which moves nothing. */
  goods: string
  name: string
  /** The spec values, "红/S"; "" without specs. */
  combination: string
  unit: string
  count: number
  /** Base units in one unit, in thousandths. */
  scale: number
  /** The count in base units. */
  base: number
  trace: number
  /** The name of the base unit. */
  piece?: string
  /** Whether the goods are counted in another base unit by now. */
  closed?: number
}

type Line = Pick<
  OrdersLine,
  'goods_id' | 'goods_sku_id' | 'goods_name' | 'goods_spec' | 'goods_unit' | 'unit_scale' | 'goods_cnt'
>

export const isCombination = ({ spec_list }: Pick<GoodsData, 'spec_list'>, name: string): boolean =>
  specCombinations(spec_list).some((values) => values.join('/') === name)

/** What something is called by now that was renamed since somebody has written it down, perhaps more than once. */
function nameNow(name: string, isKnown: (name: string) => boolean, renamed: Record<string, string> = {}): string {
  const passed = new Set<string>()
  while (!isKnown(name) && Object.hasOwn(renamed, name) && !passed.has(name)) {
    passed.add(name)
    name = renamed[name]!
  }
  return name
}

/** The combination that a line means: boxes and pieces of one article have price rows of their own. */
function combinationOf(goods: GoodsData, { goods_sku_id, goods_spec = '' }: Line): string {
  if (!goods.spec_list.length) return ''
  const isKnown = (name: string) => isCombination(goods, name)
  const sku = goods.sku_datas.find(({ sku_id }) => sku_id && sku_id === goods_sku_id)
  const now = nameNow(goods_spec, isKnown, goods.renamed?.specs)
  // A text that is none of theirs must not move what the price row says, unseen.
  return [goods_spec, goods_spec ? now : (sku?.name ?? '')].find(isKnown) ?? refuse(`请选择“${goods.name}”的规格`)
}

/** Stored lines of the same document or its source: what they name may have gone from the goods since. */
type Known = Pick<CountedLine, 'goods' | 'combination' | 'unit' | 'scale' | 'closed'> & {
  /**
   * Whether its boxes may hold what they do today. All others hold what they did: of two boxes of twelve one comes back
   * as twelve, however big boxes have become.
   */
  isOpen?: boolean
}

/** Goods without combinations may tell their spec in words of their own, such as "500ml". */
function knownLine(
  known: readonly Known[],
  goods: GoodsData,
  { goods_unit = '', goods_spec = '', unit_scale }: Line,
): Known | undefined {
  // A box that was added later holds what boxes do today, beside older ones.
  const isSize = ({ isOpen, scale }: Known) => isOpen || !unit_scale || scale === toThousandths(unit_scale)
  const alike = known.filter((line) => line.unit === goods_unit && isSize(line))
  const named = alike.find(({ combination }) => combination === goods_spec)
  return named ?? (isCombination(goods, goods_spec) ? undefined : alike.find(({ combination }) => !combination))
}

/**
 * A line that was priced for a box of 24 must not sell a box of 20 for the same: the phone works it out anew, and the user
 * sees it before it is saved.
 */
export function checkBoxes(
  lines: readonly Line[],
  counted: readonly CountedLine[],
  advice = '价格已按此换算，请核对后重新提交',
): void {
  const resized = counted.flatMap((line, place) => {
    const { unit_scale, goods_unit } = lines[place]!
    const isOther = line.goods && unit_scale && toThousandths(unit_scale) !== line.scale
    return isOther ? [{ ...line, goods_unit }] : []
  })
  if (!resized.length) return
  const sizes = resized.map(
    ({ name, unit, scale, piece = '' }) => `“${name}”的“${unit}”现在是${toCount(scale)}${piece}`,
  )
  refuse(`${[...new Set(sizes)].join('，')}，${advice}`, 'boxes-changed', {
    // The phone may know the unit by an earlier name.
    units: resized.map(({ goods, goods_unit, scale }) => ({
      goods_id: goods,
      goods_unit,
      today_scale: toCount(scale),
    })),
  })
}

/**
 * Whoever has begun to enter goods before they got serial numbers or batches finds a plain quantity there. The phone reads
 * them anew, and lets him pick.
 */
export function checkTraces(lines: readonly { trace_type?: number }[], counted: readonly CountedLine[]): void {
  const changed = counted.filter(({ trace }, place) => trace && (lines[place]!.trace_type ?? trace) !== trace)
  if (!changed.length) return
  const names = changed.map(({ name, trace }) => `“${name}”现在按${isSerial(trace) ? '序列号' : '批次'}管理`)
  const text = `${[...new Set(names)].join('，')}，请点击数量选择后重新提交`
  refuse(text, 'traces-changed', { goods: changed.map(({ goods }) => goods) })
}

function goodsOf(db: Database, company: string, lines: readonly Pick<Line, 'goods_id'>[]) {
  const ids = JSON.stringify([...new Set(lines.map(({ goods_id }) => goods_id).filter(Boolean))])
  const rows = db.all<{ id: string; deleted: number; data: string }>(
    'select id, deleted, data from goods where company = :company and id in (select value from json_each(:ids))',
    { company, ids },
  )
  return new Map(rows.map((row) => [row.id, { ...row, goods: JSON.parse(row.data) as GoodsData }]))
}

const isUnitOf =
  ({ unit_list }: GoodsData) =>
  (name: string) =>
    unit_list.some(({ unit }) => unit === name)

/** Lines that were put aside, with their units and specs as those are called by now. */
export function inTodaysNames(db: Database, company: string, lines: readonly OrdersLine[]): OrdersLine[] {
  const found = goodsOf(db, company, lines)
  return lines.map((line) => {
    const goods = found.get(line.goods_id ?? '')?.goods
    if (!goods) return line
    const { goods_unit, goods_spec } = line
    const isKnown = (name: string) => isCombination(goods, name)
    return {
      ...line,
      ...(goods_unit && { goods_unit: nameNow(goods_unit, isUnitOf(goods), goods.renamed?.units) }),
      ...(goods_spec && { goods_spec: nameNow(goods_spec, isKnown, goods.renamed?.specs) }),
    }
  })
}

/** Looks up what the lines of a document name: goods, combination and unit. */
export function countLines(db: Database, company: string, lines: readonly Line[], known: readonly Known[] = []) {
  const found = goodsOf(db, company, lines)
  return lines.map((line): CountedLine => {
    const { goods_id: id = '', goods_name: name, goods_unit: sent = '' } = line
    const count = toThousandths(line.goods_cnt)
    if (!id) return { goods: '', name, combination: '', unit: sent, count, scale: 1000, base: count, trace: 0 }
    const row = found.get(id)
    const before = known.filter(({ goods }) => goods === id)
    if (!row || (row.deleted && !before.length)) refuse(`商品“${name}”已删除，请移除后重试`)
    const same = knownLine(before, row.goods, line)
    const unit = same ? sent : nameNow(sent, isUnitOf(row.goods), row.goods.renamed?.units)
    const today = toThousandths(row.goods.unit_list.find((entry) => entry.unit === unit)?.scale)
    const isBound = same && (!same.isOpen || !today)
    const scale = isBound ? same.scale : today
    if (!scale) refuse(`“${row.goods.name}”没有单位“${unit}”，请删除该行后重新选择商品`)
    const base = piecesIn(scale, count)
    if (!Number.isSafeInteger(base)) refuse('数字过大')
    return {
      goods: id,
      name: row.goods.name,
      combination: same ? same.combination : combinationOf(row.goods, line),
      unit,
      count,
      scale,
      base,
      trace: row.goods.trace_type ?? 0,
      piece: row.goods.unit_list.find((entry) => entry.scale === 1)?.unit,
      closed: isBound ? same.closed : 0,
    }
  })
}
