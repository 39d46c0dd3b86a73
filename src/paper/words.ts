/** What stays together wherever a line ends: half a size or half a number would be another one. */

const FIGURE = String.raw`[\d½¼¾⅐-⅞]`
const RUN = String.raw`[\w.½¼¾⅐-⅞-]`
/** "1 1/2", "25×1/2", "24/6", "138****8000"; between two telephone numbers a line may end. */
const MIXED = String.raw`(?:\d{1,3} (?=\d{1,2}/\d))?`
const TIMES = String.raw`(?:[×*✕]|\*{4}|/(?=\d{1,3}(?!\d)))(?=${FIGURE})`
const UNIT =
  '(?:公斤|公里|千克|毫克|毫升|毫米|厘米|平方米?|立方米?|[㎎-㎞㎖-㎥个只支条根米件箱瓶袋包盒桶罐卷张片块套台把双对本册听杯提捆扎打吨斤克升寸分尺匹码枚粒颗枝孔芯层号年月日天元度瓦人])'
const COUNT = `x?(?=${FIGURE})${MIXED}(?:${RUN}+${TIMES})*${RUN}*${FIGURE}${UNIT}`
const SIZE = `${MIXED}${RUN}+(?:${TIMES}${RUN}+)*`

/** What ends no line, and what begins none: "）" would stand there alone. */
const OPENING = '[（([「『《〈【“‘#￥¥−×✕*ΦφØø⌀∅]'
const CLOSING = String.raw`[）)\]」』》〉】〕”’，。、！？：；,.!?:;%°℃/]`
const WORDS = new RegExp(`${OPENING}*(?:${COUNT}|${SIZE}|[^])${CLOSING}*`, 'gu')
const SINGLE = new RegExp(`^[^\\w ]${CLOSING}* *$`, 'u')

/** "五金（DN40 1½寸）12箱" is "五", "金", "（DN40", " ", "1½寸）", "12箱". */
export const wordsOf = (text: string): string[] => text.match(WORDS) ?? []

/** What no line can hold is torn before "×24", else where it is. */
export function partsOf(word: string): string[] {
  const parts = word.split(/(?=[×✕*]|x\d)/)
  return parts.length > 1 ? parts : [...word]
}

/** One sign alone on a line reads like something else. */
export const isSingle = (line: string): boolean => SINGLE.test(line)

/** Everybody keeps "52.80" and "店）" whole, but few "12箱", and browsers end a line within "0571-88123456". */
const HELD = new RegExp(`${FIGURE}\\p{L}|^\\p{L}{2}|\\d-\\d`, 'u')

/**
 * For texts whose lines are broken by whoever draws them: signs that nobody sees hold their words together, and let a line
 * end between two telephone numbers.
 */
export function unbroken(text: string): string {
  const words = wordsOf(text)
  if (words.length > 2 && isSingle(words.at(-1)!) && words.at(-2) !== ' ') words.push(words.splice(-2).join(''))
  const hold = (word: string) => (HELD.test(word) ? word.match(/\w+|[^]/gu)!.join('\u2060') : word)
  return words
    .map(hold)
    .join('')
    .replace(/(\d{5}\u2060?\/)(?=\d{5})/g, '$1\u200b')
}
