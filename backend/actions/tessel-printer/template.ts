/*
 * Lists, reads, saves and deletes the print templates of the caller's company, and lays documents
 * out with them. Members may read and print; saving and deleting take an admin. saveTemplate runs
 * the data through onPaper before storing it, and buildRenderData later lays documents out with
 * that stored data. What a before step returns reaches run as its third argument.
 */
import { action, refuse } from '../../action.ts'
import { id, list, longRecord, object, record, text } from '../../input.ts'
import { ownPictures } from '../../printing/ownPictures.ts'
import {
  builtInTemplate,
  findTemplate,
  listTemplates,
  removeTemplate,
  saveTemplate as store,
} from '../../printing/templates.ts'
import { isTooLong, onPaper, PrinterTemplate, type PrintData } from '../../shared.ts'

/** Phones go back to the usual template then. */
const gone = () => refuse('该模板已删除', 'template-gone')
const name = text(50)
const names = list(name, 20)

export const getTemplateList = action({
  access: 'member',
  input: object({ templateType: name, ordersType: name, printerType: name }),
  // An empty ordersType or printerType switches off its own test: with '' and 'label', each
  // template whose printer_types holds 'label' stays.
  run: ({ db, company }, { templateType, ordersType, printerType }) =>
    listTemplates(db, company, templateType).filter(
      ({ orders_types, printer_types }) =>
        (!ordersType || orders_types.includes(ordersType)) && (!printerType || printer_types.includes(printerType)),
    ),
})

export const getTemplate = action({
  access: 'member',
  input: object({ templateId: id }),
  before: (_, { templateId }) => builtInTemplate(templateId),
  // The company's stored template wins over a built-in one with the same id; only when both are
  // lacking does the phone hear 'template-gone'.
  run: ({ db, company }, { templateId }, builtIn) => findTemplate(db, company, templateId) ?? builtIn ?? gone(),
})

/** Lays documents out as phones do, with templates that say so. */
export const buildRenderData = action({
  access: 'member',
  input: object({ templateId: id, ordersData: longRecord.or(list(longRecord, 100)) }),
  async before(context, { templateId, ordersData }) {
    const stored = findTemplate(context.db, context.company, templateId) ?? gone()
    // flat() turns a single document into a list of one and leaves a list as it is. Overlong input
    // is refused before getData starts.
    if (isTooLong(stored.data, [ordersData].flat())) refuse('单据过长，无法打印')
    const template = new PrinterTemplate({ template: stored.data, pictures: ownPictures(context) })
    const pages = await template.getData(ordersData as unknown as PrintData)
    // The bytes of pictures among the lines of a label travel as plain lists.
    const plain = (line: unknown) => (line instanceof Uint8Array ? [...line] : line)
    // JSON would write a Uint8Array as an object keyed by index; spread out, two bytes travel as
    // [1, 2]. Text commands pass unchanged.
    return pages.map(({ templateData, commandData: { type, data } }) => ({
      templateData,
      commandData: { type, data: typeof data === 'string' ? data : (data as unknown[]).map(plain) },
    }))
  },
  run: (_, __, pages) => pages,
})

export const saveTemplate = action({
  access: 'admin',
  writes: true,
  input: object({
    templateId: id,
    templateType: name,
    templateName: name,
    ordersType: names,
    printerType: name,
    imgUrl: text(300),
    data: record.or(list(record, 20)),
  }),
  run({ db, company, now }, { templateId, templateType, templateName, ordersType, printerType, imgUrl, data }) {
    const form = {
      name: templateName,
      orders_types: ordersType,
      printer_types: [printerType],
      imgUrl,
      data: onPaper(data),
    }
    return store(db, company, { id: templateId, type: templateType, ...form }, now)
  },
})

export const deleteTemplate = action({
  access: 'admin',
  writes: true,
  input: object({ templateId: id }),
  run({ db, company }, { templateId }) {
    if (!removeTemplate(db, company, templateId)) refuse('该模板已删除')
  },
})
