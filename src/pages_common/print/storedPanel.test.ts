/*
 * Edits one label of a built-in ticket template by way of its laid out page, and checks that the
 * form to be stored differs from the original in that label alone.
 */
import { expect, test } from 'vitest'
import { PrinterTemplate } from '@/paper/template'
import { TEMPLATE_CATALOGUES } from '@/paper/templates/catalogues'
import type { LaidElement, PrintData, PrintElement } from '@/records/print'
import { hiddenIn, nameElements, placeOf, storedForm } from './storedPanel'

const data: PrintData = {
  ordersType: 'sales',
  ordersDetail: { orders_no: 'XSD1', create_uname: '小李', orders_goods: [] },
  company: { name: '宏达' },
  bizInfo: {},
  themeSet: {},
  printSet: {},
}

test('a change leaves everything else of a template as it was, hidden elements and further pages too', async () => {
  const original = (await TEMPLATE_CATALOGUES.ticket.getTemplate('x110mmV2'))!
  const panel = structuredClone(original)
  // Names come before the layout: the page repeats them, and stored() finds an element by nothing
  // else.
  nameElements(panel.elements)
  const [page] = await new PrinterTemplate({ template: panel }).getData(data)
  const stored = ({ elId = '' }: LaidElement): PrintElement => {
    const { list, place } = placeOf(panel.elements!, elId)!
    return list[place]!
  }
  const row = page!.templateData.elements!.find((item) => (item as LaidElement).label === '日期单号') as LaidElement
  expect(row.children!.map(({ label }) => label)).toEqual(['日期', '单号'])
  expect(hiddenIn(stored(row), row).map(({ label }) => label)).toEqual(['经办人'])

  // On the page this is child 1, in the template child 2, since the hidden element keeps its place
  // there; so the index can't lead back, only elId can.
  stored(row.children![1]).label = '编号'
  const changed = structuredClone(original)
  changed.elements!.find(({ label }) => label === '日期单号')!.children![2]!.label = '编号'
  expect(storedForm([panel, original])).toEqual([{ ...changed, hasCustomFunction: false }, original])
})
