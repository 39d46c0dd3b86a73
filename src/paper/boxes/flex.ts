/*
 * Places boxes one after another along a main axis inside a view and aligns each on the cross
 * axis. `layout` first shares out the main size among flexible children, then spreads what is
 * still free, and writes sizes and positions straight into the children. Children without flex
 * therefore need their size before it runs, and `getContentBoundingBox` reflects the layout only
 * afterwards.
 */
import type { BaseElement } from './element'

interface FlexOptions {
  direction?: string
  justifyContent?: string
  alignItems?: string
}

/** Boxes side by side, or below each other, as the web's flexible boxes. */
export class FlexLayout {
  constructor(
    private readonly view: BaseElement,
    private readonly children: readonly BaseElement[],
    private readonly options: FlexOptions = {},
  ) {}

  layout(): void {
    const { direction = 'row', justifyContent = 'flex-start', alignItems = 'flex-start' } = this.options
    const isRow = direction.includes('row')
    const [main, cross] = isRow ? (['width', 'height'] as const) : (['height', 'width'] as const)
    const box = this.view.getContentBox()
    // Missing, negative or non-numeric flex counts as 0, so such a child keeps its own size.
    const flexOf = ({ record }: BaseElement) => Math.max(Number(record.flex) || 0, 0)
    const shares = this.children.reduce((sum, child) => sum + flexOf(child), 0)
    const fixed = this.children.reduce((sum, child) => sum + (flexOf(child) ? 0 : child.size[main]), 0)
    // With 300 to fill, 100 fixed and flex 1 and 3, a unit is 50 and the two get 50 and 150.
    const unit = shares ? (box[main] - fixed) / shares : 0
    for (const child of this.children) if (flexOf(child)) child.size[main] = unit * flexOf(child)

    // Summed again because flexible children have just changed size.
    const free = box[main] - this.children.reduce((sum, child) => sum + child.size[main], 0)
    const [start, step] = free > 0 ? spread(justifyContent, free, this.children.length) : [0, 0]
    let offset = start
    for (const child of this.children) {
      const align = child.record.alignSelf ?? alignItems
      // Has to come before `room`, which is then 0.
      if (align === 'stretch') child.size[cross] = box[cross]
      const room = box[cross] - child.size[cross]
      const side = align === 'flex-start' || align === 'stretch' ? 0 : align === 'flex-end' ? room : room / 2
      const [x, y] = isRow ? [offset, side] : [side, offset]
      // Only the position is cut to whole numbers; `offset` keeps its fraction, so rounding
      // doesn't add up along the row.
      child.setPosition(Math.trunc(box.x + x), Math.trunc(box.y + y))
      offset += child.size[main] + step
    }
  }

  /** What the children cover. */
  getContentBoundingBox(): { width: number; height: number } {
    const boxes = this.children.map((child) => child.getBoundingBox())
    const extent = (from: 'left' | 'top', to: 'right' | 'bottom') =>
      Math.max(...boxes.map((box) => box[to])) - Math.min(...boxes.map((box) => box[from]))
    return { width: extent('left', 'right'), height: extent('top', 'bottom') }
  }
}

/** Where the first one stands, and how much more room than its own each leaves. */
function spread(justify: string, free: number, count: number): [start: number, step: number] {
  // With 60 free and 3 children, 'space-between' gives [0, 30], 'space-around' [10, 20] and
  // 'space-evenly' [15, 15].
  const ways: Record<string, [number, number]> = {
    'flex-end': [free, 0],
    center: [free / 2, 0],
    'space-between': [0, count > 1 ? free / (count - 1) : 0],
    'space-around': [free / (2 * count), free / count],
    'space-evenly': [free / (count + 1), free / (count + 1)],
  }
  return ways[justify] ?? [0, 0]
}
