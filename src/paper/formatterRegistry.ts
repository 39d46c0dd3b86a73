import { toBigMoney } from '@/common/money'
import type { PrintData } from '@/records/print'
import { contactLine, telephoneText } from './contact'

export type Formatter = (...values: any[]) => unknown
/** Words an element's value, or decides whether it shows. */
type Wording = (value: any, data: PrintData, element: any) => unknown

export const FAILED = '函数执行错误'

/** Neither blank nor nothing: "0.00" is nothing. */
export const isSomething = (value: any): boolean =>
  /^-?\d+\.?\d*$/.test(value) ? Number(value) !== 0 : String(value ?? '').trim() !== ''

/**
 * What a template may name: text that names none is never run. Paper and pictures have these in common, each under
 * settings of its own, and add theirs.
 */
export function formatterRegistry(settingsOf: (data: PrintData) => Record<string, any>, own: Record<string, Wording>) {
  /** What nobody has decided shows. */
  const isOn = (data: PrintData, name: string): boolean => settingsOf(data)[name] ?? true
  const common: Record<string, Wording> = {
    'formatter.ordersTitle': (value, data) => settingsOf(data).title || value,
    'formatter.bizInfo.contactInfo'(_, data) {
      const { contact, telephone } = data.bizInfo
      return contactLine({ contact, telephone: telephoneText(settingsOf(data), telephone) }, ['联系人', '联系电话'])
    },
    'formatter.bizInfo.telephone': (value, data) => telephoneText(settingsOf(data), value),
    'formatter.toBigMoney': (value) => toBigMoney(value),
    'visibleFormatter.value': isSomething,
    'visibleFormatter.ordersBizInfo': (value, data) => !!value && isOn(data, 'showBizInfo'),
    'visibleFormatter.ordersQrcode': (_, data) => isOn(data, 'showWxQrcode'),
    'visibleFormatter.ordersCreator': (_, data) => !!settingsOf(data).showCreator,
    'visibleFormatter.ordersRemark': (_, data) => isOn(data, 'showRemark'),
  }
  const registry = new Map<string, Formatter>()
  for (const [name, run] of Object.entries({ ...common, ...own })) {
    registry.set(name, (_label, value, element, data) => run(value, data, element ?? {}))
  }

  const createFunction = (formatter: unknown): Formatter | undefined =>
    typeof formatter === 'function' ? (formatter as Formatter) : registry.get(String(formatter))
  return {
    formatters: {
      regiseFormatter: (name: string, formatter: Formatter): void => void registry.set(name, formatter),
      getFormatter: (name: string): Formatter | undefined => registry.get(name),
    },
    helpers: {
      createFunction,
      /** What the formatter makes of the values; `kept` where there is none. */
      callFunction<T>(formatter: unknown, kept: T, ...values: unknown[]): T {
        try {
          const run = createFunction(formatter)
          return run ? (run(...values) as T) : kept
        } catch {
          return FAILED as T
        }
      },
    },
  }
}
