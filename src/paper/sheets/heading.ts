/*
 * Lays out the heading of a page with absolute positions in a box whose height is known before the
 * page number is. The places of the blocks are measured from their texts and then moved to edges
 * of the table's columns where that is possible. The nodes gather in one list while `top` runs
 * down the page, so the order of the steps is the order from top to bottom. The caller takes
 * `height` to share out the rows, and calls `draw` once the pages are counted; each call uses the
 * same nodes and adds its own page text.
 */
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

  const party = [ordersType.startsWith('purchase') ? '供应商' : '客户', told(bizInfo.name)] as const
  const address = ['地址', isKnown ? told(bizInfo.address) : ''] as const
  const number = ['单号', told(ordersDetail.orders_no)] as const
  const date = ['日期', told(ordersDetail.orders_date).slice(0, 10)] as const
  const contact = ['联系', isKnown ? told(bizInfo.contact) : ''] as const
  const telephone = ['电话', isKnown ? phone : ''] as const
  const labelled = ([label, text]: readonly [string, string]) => widthOf(`${label}  ${text}`, size) * 1.05
  // The right block must hold the number, and also the kind of document with the page text behind
  // it, measured at "10/10" so that two figures have room. It starts at a column edge, but not
  // before half the width; without such an edge it starts at the measured place itself.
  const right = edgeAt(
    columns,
    width - Math.max(labelled(number), widthOf(kind, title) + widthOf('  第 10/10 页', size)),
    width * 0.5,
  )
  // Contact may not start before this place, or the party and its address would have to break; one
  // letter's size keeps them apart.
  const left = Math.max(labelled(party), labelled(address)) + size
  // Two telephone numbers stand beside each other as long as the address has its line.
  const contactWidth = Math.min(Math.max(labelled(contact), labelled(telephone)), Math.max(width * 0.25, right - left))
  const place = right - contactWidth - size / 2
  const edge = edgeAt(columns, place, width * 0.35)
  // An edge too far left would take room from the party, so the measured place is used then. With
  // neither contact nor telephone the middle block is empty, and the party may run on up to the
  // right block.
  const middle = contact[1] || telephone[1] ? (edge < left ? place : edge) : right

  const nodes: PainterNode[] = []
  /** Lines below each other; answers how many. */
  const add = (left: number, top: number, lines: readonly string[], css = {}, step = line): number => {
    for (const [place, text] of lines.entries()) nodes.push(lineAt(left, top + place * step, text, css))
    return lines.length
  }
  const titleHeight = title * 1.35

  // The title that has been set replaces the company's name, also when the name is longer.
  const name = told(printSet.title || company.name)
  // A long name is set smaller before it takes more lines.
  const nameSize = Math.max(title * 0.6, Math.min(title, (right - size) / widthOf(name, 1.05)))
  // Size and room fit each other: with `right` 400 and letters of 13.9, a name of 20 square
  // letters gets 386.1 / 21 = 18.4 for a title of 27.8. Only below 0.6 of the title, here 16.7,
  // does it break into lines. An empty name divides by zero, and the smaller value is then the
  // title's size.
  const names = fitLines(name, right - size / 2, nameSize * 1.05)
  const nameHeight = names.length > 1 ? nameSize * 1.2 : titleHeight
  const big = (height: number, lineHeight = titleHeight) => ({
    ...{ ...BOLD, fontSize: px(height), lineHeight: px(lineHeight) },
  })
  add(0, 0, names, big(nameSize, nameHeight), nameHeight)
  add(right, 0, [kind], big(title))
  let top = Math.max(titleHeight, names.length * nameHeight) + (isLow ? 0 : gap * 0.6)

  const reached = [company.address, company.telephone].map(told).filter(Boolean)
  if (isFirst && reached.length) {
    // `beside` is where the name ends, with some space after it. If the text would reach the right
    // block, or the name has two lines, it goes below the name and takes height of its own.
    const beside = widthOf(names[0] ?? '', nameSize) * 1.05 + size
    const text = (isLow ? reached.reverse() : reached).join('    ')
    // On the same ground as the large letters.
    if (isLow && names.length < 2 && beside + widthOf(text, size) < right)
      add(beside, titleHeight - line - title * 0.12, [text])
    else top += line * add(0, top, fitLines(text, width, size))
  }
  top += gap * (isLow ? 1 : 1.4)

  const pair = (left: number, [label, text]: readonly [string, string], room: number, css = {}): number => {
    // Without text there is no label either, and the pair adds nothing to the height.
    if (!text) return 0
    const start = widthOf(`${label} `, size)
    add(left, top, [label])
    // Further lines start below the text, not below the label, so the label's width is taken from
    // the room.
    return add(left + start, top, fitLines(text, room - start, size), css)
  }
  // The three pairs are drawn at the old `top`, since it is raised only after they have answered.
  // The one with the most lines sets the height for all three.
  top +=
    line *
    Math.max(
      pair(0, party, middle - size, BOLD),
      pair(middle, contact, right - middle - size / 2),
      pair(right, number, width - right, BOLD),
    )
  if (isFirst) {
    top +=
      line *
      Math.max(
        pair(0, address, middle - size),
        pair(middle, telephone, right - middle - size / 2),
        pair(right, date, width - right),
      )
  }
  const height = top + gap
  return {
    height,
    // The page text stands on the same ground as the large letters, in the room kept for it when
    // `right` was measured.
    draw: (page) =>
      box({ position: 'relative', height: px(height) }, [
        ...nodes,
        box({ position: 'absolute', top: px(titleHeight - line - title * 0.12), right: '0px' }, [
          { type: 'text', text: page, css: { whiteSpace: 'pre', display: 'block' } },
        ]),
      ]),
  }
}
