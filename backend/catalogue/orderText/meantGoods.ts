import { HAN, MEASURES } from './numbers.ts'
import type { Unit } from './quantities.ts'
import { sameSigns } from './signs.ts'

interface NamedGoods {
  branded: { name: string; brand: string }[]
  find(name: string, unit?: string): string
  fullName(name: string): string
  unitsOf(name: string): Unit[]
}

/** "大米10kg东北" and "生抽 (李锦记)" */
const WHICH_BEHIND = new RegExp(`^(\\p{L}.*?(?:\\d ?(?:${MEASURES}|公斤|千克)| |(?=\\()))[ (]*([${HAN}]+)\\)?$`, 'iu')
const SIZES = new RegExp(`[ (]*\\d[\\d.]* ?(?:${MEASURES}|公斤|千克).*$`, 'i')
/** "红牛" is all that anybody says of 红牛维生素功能饮料. */
const DRINK = /(?:维生素|功能|运动|植物|蛋白)*(?:饮料|饮品)$|凉茶$/

/** Whoever orders 盐 means what he cooks with. */
const SALT = /(?<![椒浴机])盐$/

/** The goods of a company, found also where a customer says what kind he wants behind them, or only what they are called. */
export function meantGoods<Named extends NamedGoods>(own: Named): Named {
  const called = own.branded.map(({ name, brand }) => {
    const word = sameSigns(name).replace(SIZES, '').replaceAll(' ', '')
    return { name, word, full: sameSigns(brand) + word }
  })
  const brands = [...new Set(own.branded.map(({ brand }) => sameSigns(brand)))]

  function ownName(name: string): string {
    const said = sameSigns(name).replace(/^7(?=喜)/, '七')
    const [, goods = '', which = ''] = WHICH_BEHIND.exec(said) ?? []
    const salts = /^盐(?!\p{L})/u.test(said)
      ? called.filter(({ word }) => SALT.test(word)).map(({ word }) => said.replace('盐', word))
      : []
    const [salt, other] = new Set(salts.filter((each) => own.find(each)))
    if (salt) return other ? name : salt
    const ways = new Set([
      ...[name, said, which ? which + goods : name, said.replace(/的(?=\p{L})/u, '')],
      // "洗衣液蓝月亮3kg"
      ...brands.filter((brand) => said.indexOf(brand) > 0).map((brand) => brand + said.replace(brand, '')),
    ])
    const found = [...ways].find((each) => own.find(each))
    if (found) return found
    // Signs that only stand scattered in a name, as those of "红牛" in 红烧牛肉面, are no match for one that is called so.
    const [one, more] = said.length > 1 ? called.filter(({ full }) => full.includes(said)) : []
    return one && !more && (one.word === said || one.word.replace(DRINK, '') === said) ? one.name : name
  }
  // An order asks for the same names again and again.
  const ownNames = new Map<string, string>()
  const known = (name: string): string => {
    if (!ownNames.has(name)) ownNames.set(name, ownName(name))
    return ownNames.get(name)!
  }
  return {
    ...own,
    find: (name, unit) => own.find(known(name), unit),
    fullName: (name) => own.fullName(known(name)),
    unitsOf: (name) => own.unitsOf(known(name)),
  }
}
