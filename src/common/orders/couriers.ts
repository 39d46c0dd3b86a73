import type { ExpressCompany } from '@/records/deliver'

/** `fits` knows the company's own numbers. The first that knows a number wins. */
const COMPANIES: (ExpressCompany & { fits?: RegExp })[] = [
  { name: '顺丰速运', code: 'SF', fits: /^sf.{10}$/i },
  { name: '中通快递', code: 'ZTO', fits: /^(2008|5|010)/ },
  { name: '申通快递', code: 'STO' },
  { name: '圆通速递', code: 'YTO', fits: /^[a-z\d]{10}$/i },
  { name: '韵达速递', code: 'YD', fits: /^1[029].{11}$/ },
  { name: '邮政快递', code: 'YZPY', fits: /^[a-z]\d{11}[a-z]$/i },
  { name: 'EMS', code: 'EMS', fits: /^[Ee].{10}CS$/ },
  { name: '京东快递', code: 'JD', fits: /^jd/i },
  { name: '德邦快递', code: 'DBL', fits: /^dpl/i },
  { name: '百世快递', code: 'HTKY' },
  { name: '优速快递', code: 'UC' },
  { name: '极兔速递', code: 'JTSD', fits: /^jt/i },
  { name: '众邮快递', code: 'ZYE' },
  { name: '宅急送', code: 'ZJS' },
  { name: '其他快递', code: '' },
]

export const expressCompanies: readonly ExpressCompany[] = COMPANIES.map(({ name, code }) => ({ name, code }))

/** Whose number it is: "SF1234567890" is 顺丰速运. Nobody's when no company knows it. */
export function companyOf(number: string): ExpressCompany {
  const { name, code } = COMPANIES.find(({ fits }) => fits?.test(number)) ?? { name: '', code: '' }
  return { name, code }
}
