import type { Goods, GoodsSpec } from '@/records/goods'
import { toCartesian } from '../text'

/** How many combinations the values of all specs give; a spec without values leaves none. */
export const countCombinations = (specs: readonly GoodsSpec[]): number =>
  specs.reduce((count, { values }) => count * values.length, 1)

/** All combinations of the spec values, the first dimension varying slowest: 红/S, 红/M, 蓝/S, 蓝/M. */
export function specCombinations(specs: GoodsSpec[]): string[][] {
  const values = specs.map((spec) => spec.values).filter((list) => list.length)
  return values.length ? toCartesian(values) : []
}

/** Where each value of the specs comes from, by its place and name in the stored goods. */
export const withOrigins = (specs: readonly GoodsSpec[]): GoodsSpec[] =>
  specs.map((spec, place) => ({
    ...spec,
    origins: spec.origins ?? spec.values.map((value) => `${place}/${value}`),
  }))

/** Dimensions that a goods did not have before, by their places: it gets flavours, or colours also get sizes. */
export const addedSpecs = (before: readonly GoodsSpec[], after: readonly GoodsSpec[]): number[] => {
  const known = new Set(withOrigins(before).flatMap(({ origins }) => origins!))
  return withOrigins(after).flatMap(({ origins, values }, place) =>
    values.length && !origins!.some((origin) => known.has(origin)) ? [place] : [],
  )
}

/**
 * The combinations that are still there after a change of the specs, under their old names: where 红 was renamed 大红,
 * "红/S" answers ["大红", "S"]. A value that was deleted, with another added in its place, is another value. Where a goods
 * gets another dimension, `belongs` says which of its values all that was there has.
 */
export function keptCombinations(
  before: readonly GoodsSpec[],
  after: readonly GoodsSpec[],
  belongs: readonly string[] = [],
): Map<string, string[]> {
  const added = addedSpecs(before, after)
  const isGrown = added.length > 0 && added.length === after.length - before.length && added.length === belongs.length
  const places = new Map(
    withOrigins(before).flatMap(({ values, origins }, place) =>
      values.map((value, index) => [origins![index], { place, value }] as const),
    ),
  )
  const kept = new Map<string, string[]>()
  if ((before.length !== after.length && !isGrown) || !after.length) return kept
  const values = withOrigins(after).map((spec) =>
    spec.values.map((value, index) => ({ value, from: places.get(spec.origins![index]) })),
  )
  for (const combination of toCartesian(values)) {
    if (isGrown && added.some((place, index) => combination[place]!.value !== belongs[index])) continue
    const old: string[] = []
    for (const { from } of combination) if (from) old[from.place] = from.value
    // Each of the old specs has given one value, else this is another kind of goods.
    if (Object.keys(old).length === before.length)
      kept.set(
        old.join('/'),
        combination.map(({ value }) => value),
      )
  }
  return kept
}

/** The row of the base unit that prices the same combination, or all of them. */
export function baseRowOf<Row extends { unit?: string; name?: string }>(
  rows: readonly Row[],
  { name = '' }: { name?: string },
  baseUnit: string,
): Row | undefined {
  const base = rows.filter(({ unit }) => unit === baseUnit)
  return base.find((row) => (row.name ?? '') === name) ?? base.find((row) => !row.name)
}

/** The spec of a goods, one line for each dimension: "颜色: 红 / 蓝". */
export function specLines({ spec_list, spec }: Partial<Pick<Goods, 'spec_list' | 'spec'>>): string[] {
  if (spec_list?.length) return spec_list.map(({ name, values }) => `${name}: ${values.join(' / ')}`)
  return spec ? [spec] : []
}
