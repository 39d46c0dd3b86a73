/*
 * Builds a one-line heading in which a long name is cut before the number or the page loses room.
 */
import type { PrintData } from '@/records/print'
import { harmless } from './bind'
import { fillEllipsisText, getStringWidth, inline } from './text'

/** Whose the second and later sheets of a document are: "惠民超市  XSD20270102001        2/3". */
export function sheetTitle(data: PrintData, page: number, pages: number, maxCharLine: number): string {
  const [name, number] = [data.bizInfo.name, data.ordersDetail.orders_no].map((text) => harmless(String(text ?? '')))
  const place = `${page}/${pages}`
  // Four are for blanks: 32 columns less 14, 3 and 4 leave the name 11.
  const room = maxCharLine - getStringWidth(number!) - place.length - 4
  return inline(`${fillEllipsisText(name!, { maxCharLine: room })}  ${number}`, place, { maxCharLine })
}
