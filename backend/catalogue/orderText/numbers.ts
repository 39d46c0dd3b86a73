export const HAN = String.raw`\u4e00-\u9fff`

/** What people count goods in, also where the shop's own list lacks it. */
const COMMON_UNITS = [
  ...'箱件瓶罐听包袋盒桶提条支根个只双对套组打捆把台张片块枚粒斤吨卷板排筐盘份串壶坛顶颗棵朵扎头杯筒本束株副篮篓碗枝杆架扇',
  '市斤',
  '公斤',
  '千克',
]
/** Typed in a hurry. */
export const TYPOS: Record<string, string> = { 厢: '箱', 平: '瓶' }
export const CASES = ['箱', '件']
export const WEIGHTS = ['斤', '市斤', '两', '公斤', '千克', '吨', 'kg']
export const isCase = ({ unit }: { unit: string }) => CASES.includes(unit)
export const isWeight = ({ unit }: { unit: string }) => WEIGHTS.includes(unit.toLowerCase())
export const isKilo = ({ unit }: { unit: string }) => unit.toLowerCase() === 'kg'
/** Tells whether a weight turns out to be a size by the next count, as in "绿豆5kg，要2袋". */
export const isSize = (counts: { unit: string }[], next?: { unit: string }) =>
  counts.length === 1 && isKilo(counts[0]!) && next !== undefined && !isWeight(next) && next.unit !== '块'

/** "2 L" is a size, whatever stands next to it. */
export const MEASURES = 'ml|l|kg|g|cm|mm|m|克|升|毫升|寸|度|号'

const DIGITS = ['零〇', '一壹', '二贰两兩俩', '三叁仨', '四肆', '五伍', '六陆', '七柒', '八捌', '九玖']
const SCALES: Record<string, number> = { 十: 10, 拾: 10, 百: 100, 佰: 100, 千: 1000, 仟: 1000 }
export const NUMERALS = [...DIGITS, ...Object.keys(SCALES), '半'].join('')
/** "千张" and "百合" are goods, and "A4" is a size of paper. */
export const NUMBER = String.raw`(?:(?<![\d.]|(?<![a-zA-Z])[abAB](?=[3-6]))\d{1,7}(?:\.\d{1,3})?|(?<!统)(?![百千佰仟])[${NUMERALS}]{1,8})`
/** Earlier goods by their place: "第二个", "最后一个", "前两个", "后面那个"; "水龙头两个" are goods. */
export const PLACE = String.raw`(?:(?:[前后]面)?那[个种]|(?:(?:倒数)?第|最后|前面?|(?<![${HAN}])头) ?(?:\d{1,2}|[${NUMERALS}]{1,3}) ?[个种样项行款])`
const UNSURE = /[^零〇十百千拾佰仟][^十百千拾佰仟]/

/** "两" is 2, "十二" 12, "一百二" 120 and "半" 0.5. Nobody knows what "两三" will be. */
export function numberOf(text: string): number | null {
  if (/^\d/.test(text)) return Number(text)
  if (UNSURE.test(text)) return null
  let [sum, digit, scale] = [0, 0, 1]
  for (const letter of text) {
    const next = SCALES[letter]
    if (next) {
      sum += (digit || 1) * next
      scale = next / 10
      digit = 0
    } else if (letter === '半') sum += 0.5
    else {
      digit = DIGITS.findIndex((same) => same.includes(letter))
      if (!digit) scale = 1
    }
  }
  return sum + digit * scale
}

/** Any of these: the longest comes first, and blanks are up to the writer. */
export const anyOf = (texts: string[]) =>
  [...new Set(texts)]
    .sort((one, other) => other.length - one.length)
    .map((text) => text.replace(/\s/g, '').replace(/[^\w\u4e00-\u9fff]/g, String.raw`\$&`))
    .map((text) => text.replace(/(?<!^|\\)(?=.)/g, ' ?'))
    .join('|')

/** "一两箱" is one or two, and "6个月" and "230对吧" are no pieces. */
export function anyUnit(own: string[]): string {
  // Elsewhere "5kg" is a size.
  const units = anyOf([...own, ...COMMON_UNITS, ...(own.some((unit) => WEIGHTS.includes(unit)) ? ['kg'] : [])])
  return `(?:(?!个(?:[月人都各]|小时|工人)|对[吧吗不么]|kg的)(?:${units})|两(?! ?(?:${units}))|[${Object.keys(TYPOS).join('')}](?![${HAN}]))`
}
