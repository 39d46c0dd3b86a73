import { phoneDigitsOf } from '../shared.ts'

interface Sought {
  keyword: string
  plain: string
  /** Between Chinese signs and figures a blank is up to the writer: "可乐330" is "可乐 330ml". */
  tight: string
  /** A size may be said first: "330可乐" is "可乐330ml", and "DN40弯头" "弯头 DN40". One figure alone is rather a count. */
  turned: string
  digits: string
}
/** What a list is searched for. A Chinese keyboard may type letters and digits wide: names may be so, codes never are. */
export const soughtFor = (keyword: string): Sought => {
  const plain = keyword.normalize('NFKC').toLowerCase()
  const tight = /\p{Script=Han}/u.test(plain) ? plain.replaceAll(' ', '') : ''
  const [, size = '', name = ''] = /^((?:\d{2}|[a-z]+\d)[^\p{Script=Han}]*)(.+)/u.exec(tight) ?? []
  return {
    keyword: keyword.toLowerCase(),
    plain,
    tight,
    turned: name + size,
    digits: /^[\d\s\p{Pd}+().]+$/u.test(plain) ? phoneDigitsOf(plain) : '',
  }
}

/** Whether a text in small letters holds what is sought, for texts that are not asked of the database. */
export const isIn = (text: string, { keyword, plain, tight, turned }: Sought): boolean =>
  text.includes(keyword) ||
  text.includes(plain) ||
  [tight, turned].some((sought) => sought !== '' && text.replaceAll(' ', '').includes(sought))

/** The same as a condition. */
export const holds = (text: string): string =>
  `(instr(${text}, :keyword) or :plain <> :keyword and instr(${text}, :plain)
    or :tight <> '' and instr(replace(${text}, ' ', ''), :tight)
    or :turned <> '' and instr(replace(${text}, ' ', ''), :turned))`

/**
 * Whether goods have these initials, which are the last line of what they are found by. Figures alone are looked for among
 * codes and numbers.
 */
export const holdsInitials = (text: string): string =>
  `(:plain glob '*[a-z]*' and instr(${text}, :plain)
    and instr(substr(${text}, length(rtrim(${text}, replace(${text}, char(10), ''))) + 1), :plain))`

/** A number is found however its digits are grouped: "138 5715 2206" by "+86 13857152206", and the other way round. */
export const holdsNumber = (text: string): string =>
  `(:digits <> '' and instr(replace(replace(${text}, ' ', ''), '-', ''), :digits))`
