/** What people count goods in, also where the shop's own list lacks it. */
export const COMMON_UNITS = [
  ...'箱件瓶罐听包袋盒桶提条支根个只双对套组打捆把台张片块枚粒斤吨卷板排筐盘份串壶坛',
  '公斤',
  '千克',
]

const DIGITS = '零一二三四五六七八九'
const NUMERALS = '零一二两三四五六七八九十百千半'
export const NUMBER = String.raw`\d{1,7}(?:\.\d{1,3})?|(?<!统)[${NUMERALS}]{1,8}`
export const RANGE = '[-~—–到至]'
const UNSURE = new RegExp(`${RANGE}|[一二两三四五六七八九]{2}`)
/** Of these a few more may come loose: "两箱3瓶" are both, but "10斤5袋" are 5 袋 of 10斤. */
export const CASES = '箱件'
export const WEIGHTS = ['斤', '公斤', '千克', '吨', 'kg']
/** What follows a size, not a count: "24瓶装", "三件套". */
export const OF_A_SIZE = /^[装套的]/
export const JOINT = /^(?:[ /+]|和(?!路雪)|加(?!多宝))+/
export const LIKE_A_COUNT = /六个核桃|三只松鼠|来一桶/

// No goods' name begins or ends with these.
const ASKING = '麻烦|帮忙|[帮给]我|[今明后]天(?:[上下]午|[早晚]上)?|[今明][早晚]|[我还再想需]{0,3}要'
export const OPENING = new RegExp(`^(?:${ASKING})(?: ?(?:${ASKING}|再?(?:[送来]|拿(?!铁))))*[ :]*`)
export const CLOSING = / ?(?:谢谢|多谢|感谢|辛苦|麻烦|拜托)[你您啦了哈]?(?:老板娘?)?[ ~.]*$/
/** These ask only where a count stands next to them: "加多宝5箱" and "带鱼5斤" are goods. */
export const VERBS = '再要来拿送加带发'
export const EMOJI = /\p{Emoji_Presentation}|\p{Extended_Pictographic}\uFE0F|\u200D|\uFE0F/gu

/** "两" is 2, "十二" 12, "一百二" 120 and "半" 0.5. Nobody knows what "3-5" or "两三" will be. */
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
