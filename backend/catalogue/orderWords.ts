/** What people count goods in, also where the shop's own list lacks it. */
export const COMMON_UNITS = [
  ...'箱件瓶罐听包袋盒桶提条支根个只双对套组打捆把台张片块枚粒斤吨卷板排筐盘份串壶坛',
  '公斤',
  '千克',
]
/** Typed in a hurry. */
export const TYPOS: Record<string, string> = { 厢: '箱', 平: '瓶' }
export const CASES = ['箱', '件']
export const WEIGHTS = ['斤', '公斤', '千克', '吨', 'kg']
/** "2 L" is a size, whatever stands next to it. */
export const MEASURES = 'ml|l|kg|g|cm|mm|m|克|升|毫升|寸|度|号'

const DIGITS = '零一二三四五六七八九'
const NUMERALS = '零一二两三四五六七八九十百千半'
/** "千张" and "百合" are goods. */
export const NUMBER = String.raw`(?:(?<![\d.])\d{1,7}(?:\.\d{1,3})?|(?<!统)(?![百千])[${NUMERALS}]{1,8})`
/** "3-5箱", "5,6箱", "5箱或6箱" */
export const RANGE = '[-~—–到至或,、]'
const UNSURE = /[一二两三四五六七八九]{2}/

/** Goods that begin like a count. */
export const BRANDS = ['六个核桃', '三只松鼠', '来一桶', '四个圈', '五个农民']
/** Between two goods these only join them. */
export const JOINT = /^(?:[ /+&~.:*×-]|和(?!路雪)|加(?!多宝|碘))+/

// No goods' name begins or ends with these.
const GREETING = '[你您]好|[早中下晚][上午]好|老板娘?好?(?=[ 我给来要]|$)|另外|然后|还有'
const TIME = String.raw`[上下中]午|[早晚]上|\d+点半?之?前?`
const DAY = String.raw`[今明后]天|[今明][早晚]|(?:周|星期)[一二三四五六日天]|\d+月\d+[日号]?`
const ASKING = `${GREETING}|${DAY}|${TIME}|麻烦|帮忙|[帮给]我|[我还再想需]{0,3}要`
export const OPENING = new RegExp(`^(?:${ASKING})(?: ?(?:${ASKING}|再?(?:[送来][货到]?|拿(?!铁))))*[ :]*`)
export const CLOSING =
  / ?(?:(?:谢谢|多谢|感谢|辛苦|麻烦|拜托)[你您啦了哈]?(?:老板娘?)?|就行|就好|就可以|够了|尽快|急)[ ~.]*$/
const LEADING_TO_COUNT = '[再也]?[加要来]|多加|也是?|大概|大约|差不多|最多|至少|还有'
const TAKING_BACK = '[先就都]?(?:不要|不用|取消|别[送发拿])了?'
export const TAKEN_BACK = new RegExp(`^${TAKING_BACK}$`)
export const NAME_END = new RegExp(`(?<=.) ?(?:${LEADING_TO_COUNT}|${TAKING_BACK})$`)
/** These ask only where a count stands next to them: "加多宝5箱" and "带鱼5斤" are goods. */
export const NO_NAME = /^[再要来拿送加带发的零又 ]*$/
export const EMOJI = /\p{Emoji_Presentation}|\p{Extended_Pictographic}\uFE0F|\u200D|\uFE0F/gu

/** "5箱改成3箱", "5箱，不对，3箱" */
export const CORRECTION = '(?:改成|改为|改|换成|不对|[说写]?错了|->|→)'
/** "可乐改成3箱" */
export const CORRECTED = / ?(?:改成?|改为|换成)$/
/** Who writes so orders nothing, or not yet, or says only roughly how much. */
export const DOUBT = new RegExp(
  [
    `或|大概|大约|差不多|左右|最多|至少|如果|的话|多少|比上|吗$|[?]|还剩|还有 ?(?=[\\d${NUMERALS}])`,
    `不要|不用|取消|别[送发拿]|没货|没有就|退(?![热烧])|[少缺漏坏]了|换货|(?:改[成为]|换成)(?! ?[\\d${NUMERALS}])`,
  ].join('|'),
)
/** Its numbers count houses. */
export const STREET = /(?:[路街巷弄村]|小区)$/

/** "两" is 2, "十二" 12, "一百二" 120 and "半" 0.5. Nobody knows what "两三" will be. */
export function numberOf(text: string): number | null {
  if (UNSURE.test(text)) return null
  if (/^\d/.test(text)) return Number(text)
  let [sum, digit, scale] = [0, 0, 1]
  for (const letter of text) {
    const next = { 十: 10, 百: 100, 千: 1000 }[letter]
    if (next) {
      sum += (digit || 1) * next
      scale = next / 10
      digit = 0
    } else if (letter === '半') sum += 0.5
    else if (letter === '零') scale = 1
    else digit = letter === '两' ? 2 : DIGITS.indexOf(letter)
  }
  return sum + digit * scale
}
