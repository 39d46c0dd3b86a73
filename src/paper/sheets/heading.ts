import type { PainterNode } from '@/records/board'
import type { PrintData } from '@/records/print'
import { telephoneText } from '../contact'
import { headingName } from '../headingName'
import type { LaidColumn } from './columns'
import type { Paper } from './paper'
import { BOLD, box, fitLines, lineAt, px, widthOf } from './text'

export interface Heading {
  height: number
  /** `page` says which one it is: "第 1/3 页". */
  draw(page: string): PainterNode
}

/** The edge of a column at or before a place: what stands above the table lies in line with it. */
const edgeAt = (columns: readonly LaidColumn[], place: number, least: number): number =>
  columns.filter(({ left }) => left >= least && left <= place).at(-1)?.left ?? place

/** Who sends what to whom. The first page says where they are found, the others what keeps them together. */
export function headingOf(data: PrintData, columns: readonly LaidColumn[], paper: Paper, isFirst: boolean): Heading {
  const { width, letters: size, title, line, gap, isLow } = paper
  const { company, bizInfo, ordersDetail, ordersType, printSet } = data
  const told = (value: unknown) => String(value ?? '').replace(/\s+/g, ' ')
  const phone = told(telephoneText(printSet, bizInfo.telephone))
  const isKnown = printSet.showBizInfo ?? true
  const kind = headingName(ordersType)

  const number = ['单号', told(ordersDetail.orders_no)] as const
  const date = ['日期', told(ordersDetail.orders_date).slice(0, 10)] as const
  const contact = ['联系', isKnown ? told(bizInfo.contact) : ''] as const
  const telephone = ['电话', isKnown ? phone : ''] as const
  const labelled = ([label, text]: readonly [string, string]) => widthOf(`${label}  ${text}`, size) * 1.05
  const right = edgeAt(
    columns,
    width - Math.max(labelled(number), widthOf(kind, title) + widthOf('  第 10/10 页', size)),
    width * 0.5,
  )
  const contactWidth = Math.min(Math.max(labelled(contact), labelled(telephone)), width * 0.25)
  const middle = contact[1] || telephone[1] ? edgeAt(columns, right - contactWidth - size, width * 0.35) : right

  const nodes: PainterNode[] = []
  const add = (left: number, top: number, text: string, css = {}) => nodes.push(lineAt(left, top, text, css))
  const titleHeight = title * 1.35
  let top = titleHeight + (isLow ? 0 : gap * 0.6)

  const name = told(printSet.title || company.name)
  // A long name is set smaller before it is cut.
  const nameSize = Math.max(title * 0.6, Math.min(title, (right - size) / widthOf(name, 1.05)))
  const [shownName = ''] = fitLines(name, right - size / 2, nameSize * 1.05)
  const big = (height: number) => ({ ...BOLD, fontSize: px(height), lineHeight: px(titleHeight) })
  add(0, 0, shownName, big(nameSize))
  add(right, 0, kind, big(title))

  const reached = [company.address, company.telephone].map(told).filter(Boolean)
  if (isFirst && reached.length) {
    const beside = widthOf(shownName, nameSize) * 1.05 + size
    const text = (isLow ? reached.reverse() : reached).join('    ')
    const isBeside = isLow && beside + widthOf(text, size) < right
    const [shown = ''] = fitLines(text, isBeside ? right - beside : width, size)
    // On the same ground as the large letters.
    add(isBeside ? beside : 0, isBeside ? titleHeight - line - title * 0.12 : top, shown)
    if (!isBeside) top += line
  }
  top += gap * (isLow ? 1 : 1.4)

  const pair = (left: number, [label, text]: readonly [string, string], room: number, css = {}, most = 1) => {
    if (!text) return 0
    const start = left + widthOf(`${label} `, size)
    const lines = fitLines(text, room - widthOf(`${label} `, size), size, most)
    add(left, top, label)
    for (const [place, part] of lines.entries()) add(start, top + place * line, part, css)
    return lines.length
  }
  const party = ordersType.startsWith('purchase') ? '供应商' : '客户'
  const nameLines = pair(0, [party, told(bizInfo.name)], middle - size, BOLD, 2)
  pair(middle, contact, right - middle)
  pair(right, number, width - right, BOLD)
  top += line * Math.max(1, nameLines)
  if (isFirst) {
    const lines = pair(0, ['地址', isKnown ? told(bizInfo.address) : ''], middle - size, {}, 4)
    pair(middle, telephone, right - middle)
    pair(right, date, width - right)
    top += line * Math.max(1, lines)
  }
  const height = top + gap
  return {
    height,
    draw: (page) =>
      box({ position: 'relative', height: px(height) }, [
        ...nodes,
        box({ position: 'absolute', top: px(titleHeight - line - title * 0.12), right: '0px' }, [
          { type: 'text', text: page, css: { whiteSpace: 'pre', display: 'block' } },
        ]),
      ]),
  }
}
