const order = new Intl.Collator('zh-CN-u-co-pinyin')
const LETTERS = 'abcdefghjklmnopqrstwxyz'
/** The first character of each letter, in the order of their sounds. */
const FIRST = [...'阿八嚓哒妸发旮哈讥咔垃痳拏噢妑七呥扨它穵夕丫帀']

const known = new Map<string, string>()
function initial(character: string): string {
  if (!/\p{Script=Han}/u.test(character)) return character.toLowerCase()
  const letter = LETTERS[FIRST.filter((first) => order.compare(first, character) <= 0).length - 1] ?? ''
  known.set(character, letter)
  return letter
}

/** What people type for a name in a hurry: 惠民超市 is "hmcs". */
export const pinyinCode = (name: string): string =>
  [...name].map((character) => known.get(character) ?? initial(character)).join('')
