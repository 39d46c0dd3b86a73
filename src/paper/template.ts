import { entryOf } from '@/common/entryOf'
import type { PrintData, PrintPanel, RenderData } from '@/records/print'
import { printFormatters } from './formatters'
import { onPaper } from './limits'
import { CpclPanelTemplate, TsplPanelTemplate } from './panels/dots'
import { EscPanelTemplate } from './panels/esc'
import { YmHtmlPanelTemplate } from './panels/html'
import { FeTkPanelTemplate, XhTkPanelTemplate } from './panels/markup'
import type { Panel } from './panels/panel'
import type { PictureReader } from './raster'

type PanelMaker = new (panel: PrintPanel, pictures?: PictureReader) => Panel
const PANELS: Record<string, PanelMaker> = {
  esc: EscPanelTemplate,
  cpcl: CpclPanelTemplate,
  tspl: TsplPanelTemplate,
  'xh-tk': XhTkPanelTemplate,
  'fe-tk': FeTkPanelTemplate,
  'ym-html': YmHtmlPanelTemplate,
}

interface Options {
  template?: PrintPanel | PrintPanel[]
  /** Without one, templates with pictures can't be laid out. */
  pictures?: PictureReader
}

/** What a template makes of documents: the commands of a printer, and the same to look at. */
export class PrinterTemplate {
  /** As they were handed in: what laying out writes stays out of them. */
  readonly panels: PrintPanel[] = []
  private readonly pictures?: PictureReader

  constructor({ template = [], pictures }: Options = {}) {
    this.pictures = pictures
    for (const panel of [template].flat()) this.addPanel(panel)
  }

  addPanel(panel: PrintPanel): Panel {
    const own = onPaper(panel)
    const made = this.make(own)
    this.panels.push(own)
    return made
  }
  private make(panel: PrintPanel): Panel {
    const Maker = entryOf(PANELS, String(panel.cmdType).toLowerCase())
    if (!Maker) throw new Error(`不支持该指令类型：${panel.cmdType}`)
    return new Maker(panel, this.pictures)
  }

  /** Document by document, and in each page by page: pictures are read one at a time. */
  async getData(documents: PrintData | readonly PrintData[]): Promise<RenderData[]> {
    const pages: RenderData[] = []
    for (const data of [documents].flat() as PrintData[]) {
      for (const panel of this.panels) pages.push(await this.make(onPaper(panel)).getData(data))
    }
    return pages
  }

  registerFormatter = printFormatters.regiseFormatter
}
