import { phoneDigitsOf } from '../shared.ts'

/** What a list is searched for. A Chinese keyboard may type letters and digits wide: names may be so, codes never are. */
export const soughtFor = (keyword: string): { keyword: string; plain: string; digits: string } => {
  const plain = keyword.normalize('NFKC').toLowerCase()
  return {
    keyword: keyword.toLowerCase(),
    plain,
    digits: /^[\d\s\p{Pd}+().]+$/u.test(plain) ? phoneDigitsOf(plain) : '',
  }
}

/** Whether a text in small letters holds what is sought, for texts that are not asked of the database. */
export const isIn = (text: string, { keyword, plain }: ReturnType<typeof soughtFor>): boolean =>
  text.includes(keyword) || text.includes(plain)

/** The same as a condition. */
export const holds = (text: string): string =>
  `(instr(${text}, :keyword) or :plain <> :keyword and instr(${text}, :plain))`

/** A number is found however its digits are grouped: "138 5715 2206" by "+86 13857152206", and the other way round. */
export const holdsNumber = (text: string): string =>
  `(:digits <> '' and instr(replace(replace(${text}, ' ', ''), '-', ''), :digits))`
