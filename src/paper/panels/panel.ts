import type { CommandData, LaidElement, PrintData, PrintElement, PrintPanel, RenderData } from '@/records/print'

type Adder = (element: Omit<PrintElement, 'type'>) => PrintElement

/** One page of a template in one language. It lays out one document: the next one gets a panel of its own. */
export abstract class Panel {
  constructor(protected readonly panel: PrintPanel) {
    panel.elements ??= []
  }

  protected abstract readonly command: { getData(): CommandData }
  /** Fills the elements, and writes what they come to. */
  protected abstract lay(data: PrintData): Promise<LaidElement[]>

  async getData(data: PrintData): Promise<RenderData> {
    const elements = await this.lay(data)
    return { templateData: { ...this.panel, elements }, commandData: this.command.getData() }
  }

  private adder =
    (type: string): Adder =>
    (element) => {
      const added = { ...element, type }
      this.panel.elements!.push(added)
      return added
    }
  addText = this.adder('text')
  addView = this.adder('view')
  addImage = this.adder('image')
  addTable = this.adder('table')
  addQrcode = this.adder('qrcode')
  addBarcode = this.adder('barcode')
  addVline = this.adder('vline')
  addHline = this.adder('hline')
  addCmd = this.adder('cmd')
}
