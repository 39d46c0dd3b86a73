import { constant } from '@/common/constant'
import { getTypeName } from '@/common/text'
import type { PrintData } from '@/records/print'
import { harmless } from '../bind'
import { fillText, fillTextOverflow, getStringWidth } from '../text'

/** A copy in which no text can act as a command. */
export const harmlessData = <T>(value: T): T =>
  typeof value === 'string'
    ? (harmless(value) as T)
    : Array.isArray(value)
      ? (value.map(harmlessData) as T)
      : value && typeof value === 'object'
        ? (Object.fromEntries(Object.entries(value).map(([key, part]) => [key, harmlessData(part)])) as T)
        : value

export const getOrdersTypeName = (ordersType: string): string => getTypeName(constant.ORDERS_TYPES, ordersType, 'type')

export interface OldColumn {
  text: string
  /** Its width in characters. */
  weight: number
  textAlign?: string
  textOverflow?: 'wrap' | 'ellipsis'
}
export interface OldTable {
  headers: OldColumn[]
  data: string[][]
}
export const oldColumn = (
  text: string,
  weight: number,
  textAlign = 'left',
  textOverflow?: OldColumn['textOverflow'],
): OldColumn => ({ text, weight, textAlign, textOverflow })

/**
 * The cells of a row side by side, each in its column. A figure that needs more room takes it from the name, which is cut
 * anyway.
 */
export function rowText(headers: readonly OldColumn[], cells: readonly string[], fontWidth = 1): string {
  const weights = headers.map(({ weight }) => Math.ceil(weight / fontWidth))
  const needed = headers.map(({ textOverflow }, place) =>
    textOverflow ? weights[place]! : Math.max(weights[place]!, getStringWidth(cells[place] ?? '') + (place ? 1 : 0)),
  )
  const more = needed.reduce((sum, width, place) => sum + width - weights[place]!, 0)
  const name = headers.findIndex(({ textOverflow }) => textOverflow)
  if (more && name >= 0) needed[name] = Math.max(needed[name]! - more, 4)
  return headers
    .map(({ textAlign, textOverflow }, place) => {
      const size = { maxCharLine: needed[place] }
      const cell = cells[place] ?? ''
      return fillText(textOverflow ? fillTextOverflow(cell, 'ellipsis', size).text : cell, textAlign, size)
    })
    .join('')
}

export interface Party {
  name?: string
  contact?: string
  telephone?: string
  address?: string
}
/** "联系人：老何  电话：139…", as far as both are known. */
export const contactLine = ({ contact, telephone }: Party, [who, number]: [string, string], gap = '  '): string =>
  (contact ? `${who}：${contact}${gap}` : '') + (telephone ? `${number}：${telephone}` : '')

export const isAbove0 = (yuan: unknown): boolean => Number(yuan) > 0
export const settledWord = ({ ordersType }: PrintData): string =>
  ordersType === 'sales-refund' ? '退款' : ordersType.startsWith('purchase') ? '付款' : '收款'
