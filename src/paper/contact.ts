import { secrecyNumbers } from '@/common/text'

export interface Party {
  name?: string
  contact?: string
  telephone?: string
  address?: string
}

/** A customer's telephone number, masked where the company wants that on its documents. */
export const telephoneText = (settings: Record<string, any> | undefined, number: unknown): string =>
  settings?.showRecrecy ? secrecyNumbers(number) : String(number ?? '')

/** "联系人：老何  电话：139…", as far as both are known. */
export const contactLine = ({ contact, telephone }: Party, [who, number]: [string, string], gap = '  '): string =>
  (contact ? `${who}：${contact}${gap}` : '') + (telephone ? `${number}：${telephone}` : '')
