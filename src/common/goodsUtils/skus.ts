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

const SEPARATORS = /[\s/,，、+-]+/g
const spoken = (text: string): string => text.normalize('NFKC').toLowerCase().replace(SEPARATORS, ' ').trim()
/**
 * Which values a text names, one for each spec and "" where it names none: "酒红 XL" and "XL酒红" are 酒红/XL. `isWhole`
 * when it says all of them, and nothing else.
 */
export function saidSpecs(specs: GoodsSpec[], text: string): { values: string[]; isWhole: boolean } {
  const exact = specCombinations(specs).find((values) => spoken(values.join('/')) === spoken(text))
  if (exact) return { values: exact, isWhole: true }
  let rest = spoken(text)
  const values = specs.map(() => '')
  // XL is said before the L in it.
  const longest = specs
    .flatMap((spec, place) => spec.values.map((value) => ({ value, place, word: spoken(value) })))
    .sort((one, other) => other.word.length - one.word.length)
  for (const { value, place, word } of longest) {
    if (values[place] || !word || !rest.includes(word)) continue
    values[place] = value
    rest = rest.replace(word, ' ')
  }
  return { values, isWhole: values.every(Boolean) && !rest.trim() }
}

/** Where each value of the specs comes from, by its place and name in the stored goods. */
export const withOrigins = (specs: readonly GoodsSpec[]): GoodsSpec[] =>
  specs.map((spec, place) => ({
    ...spec,
    origins: spec.origins ?? spec.values.map((value) => `${place}/${value}`),
  }))

/** The changed specs with where their values come from: one that was deleted and added again by its name is the same. */
function tracedSpecs(before: readonly GoodsSpec[], after: readonly GoodsSpec[]): GoodsSpec[] {
  const [old, now] = [withOrigins(before), withOrigins(after)]
  const isFrom = (one: GoodsSpec, other: GoodsSpec) => one.origins!.some((origin) => other.origins!.includes(origin))
  return now.map((spec) => {
    if (old.some((one) => isFrom(spec, one))) return spec
    const again = old.find((one) => one.name === spec.name && !now.some((other) => isFrom(other, one)))
    const originOf = (value: string) => again?.origins![again.values.indexOf(value)]
    return { ...spec, origins: spec.values.map((value, place) => originOf(value) ?? spec.origins![place]!) }
  })
}

/** Dimensions that a goods did not have before, by their places: it gets flavours, or sizes in place of colours. */
export const addedSpecs = (before: readonly GoodsSpec[], after: readonly GoodsSpec[]): number[] => {
  const known = new Set(withOrigins(before).flatMap(({ origins }) => origins!))
  return tracedSpecs(before, after).flatMap(({ origins, values }, place) =>
    values.length && !origins!.some((origin) => known.has(origin)) ? [place] : [],
  )
}

/**
 * What becomes of each combination when the specs change, under its old name: where 红 was renamed 大红, "红/S" answers
 * ["大红", "S"]. A value that was deleted, with another added in its place, is another value. Of new dimensions `belongs`
 * says which value all that was there has. Without a dimension several combinations become one.
 */
export function keptCombinations(
  before: readonly GoodsSpec[],
  after: readonly GoodsSpec[],
  belongs: readonly string[] = [],
): Map<string, string[]> {
  const added = addedSpecs(before, after)
  const specs = tracedSpecs(before, after)
  const kept = new Map<string, string[]>()
  if (added.length !== belongs.length) return kept
  const old = withOrigins(before)
    .filter(({ values }) => values.length)
    .map(({ values, origins }) => values.map((value, place) => ({ value, origin: origins![place]! })))
  for (const combination of toCartesian(old)) {
    const values = specs.map((spec, place) => {
      const isNew = added.indexOf(place)
      if (isNew >= 0) return spec.values.find((value) => value === belongs[isNew])
      return spec.values[spec.origins!.findIndex((from) => combination.some(({ origin }) => origin === from))]
    })
    if (values.every((value) => value !== undefined)) kept.set(combination.map(({ value }) => value).join('/'), values)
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
