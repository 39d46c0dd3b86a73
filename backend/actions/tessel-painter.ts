import { action, refuse } from '../action.ts'
import { longRecord, object, record, text } from '../input.ts'
import { FONT_FILES } from '../printing/paint/fontFiles.ts'
import { listOwnTemplates } from '../printing/paint/templates.ts'
import { chosenTemplate, PAINTER_TEMPLATES, PainterTemplate, type PrintData } from '../shared.ts'

const name = text(100)

/** Lays a document out with a template of the company's own, as phones do with those that come with the app. */
export const build = action({
  access: 'member',
  input: object({ template: name, data: longRecord, options: record }),
  run({ db, company }, { template, data, options }) {
    const printData = data as unknown as PrintData
    // Older settings name the template of returns so.
    if (template === 'refundDefault') {
      return PAINTER_TEMPLATES[chosenTemplate('sales-refund', template)]!.build(printData, options)
    }
    const own = listOwnTemplates(db, company).find((each) => each.template === template)
    if (!own) refuse('没有这个模板，请选择其他模板')
    return { data: new PainterTemplate({ template: own.panel }).getJson(printData)[0]! }
  },
})

export const getTemplates = action({
  access: 'member',
  input: object({ ordersType: name }),
  run: ({ db, company }, { ordersType }) => ({
    data: listOwnTemplates(db, company)
      .filter(({ type }) => type === ordersType)
      .map(({ panel: _, ...entry }) => entry),
  }),
})

export const getFontInfo = action({
  access: 'member',
  input: object({ fontName: name }),
  run({ origin }, { fontName }) {
    if (!Object.hasOwn(FONT_FILES, fontName)) refuse('没有这种字体')
    return { url: `${origin}/api/paint/font/${fontName}` }
  },
})
