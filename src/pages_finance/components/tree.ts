/** One line of a tree that is shown as a list; a branch is followed by its opened children. */
export interface TreePickerRow {
  id: string
  name: string
  /** 0 at the top. */
  level: number
  isLastLevel: boolean
  isShow: boolean
  isShowChild: boolean
  /** 0 not ticked, 1 in part, 2 whole. */
  checkStatus: 0 | 1 | 2
  parentId: string | -1
  /** Until the branch is opened for the first time. */
  children: readonly object[]
  childCount: number
}

export interface TreeOptions {
  valueKey: string
  textKey: string
  childrenKey: string
  multiple: boolean
  selected: readonly string[]
}

function toRows(nodes: readonly object[], options: TreeOptions, parent?: TreePickerRow): TreePickerRow[] {
  const isTicked = options.multiple && parent?.checkStatus === 2
  return nodes.map((node) => {
    const fields = node as Record<string, any>
    const id = String(fields[options.valueKey])
    const children: object[] = fields[options.childrenKey] ?? []
    return {
      id,
      name: fields[options.textKey],
      level: parent ? parent.level + 1 : 0,
      isLastLevel: !children.length,
      isShow: true,
      isShowChild: false,
      checkStatus: isTicked || options.selected.includes(id) ? 2 : 0,
      parentId: parent?.id ?? -1,
      children,
      childCount: children.length,
    }
  })
}

export const topRows = (nodes: readonly object[], options: TreeOptions): TreePickerRow[] => toRows(nodes, options)

const isBelow = (row: TreePickerRow) => (other: TreePickerRow) => other.level <= row.level
function rowsBelow(rows: readonly TreePickerRow[], row: TreePickerRow): TreePickerRow[] {
  const below = rows.slice(rows.indexOf(row) + 1)
  const end = below.findIndex(isBelow(row))
  return end < 0 ? below : below.slice(0, end)
}

/** A branch is ticked as its children are, up to the top. */
function recount(rows: readonly TreePickerRow[], { parentId }: TreePickerRow): void {
  const parent = rows.find(({ id }) => id === parentId)
  if (!parent) return
  const own = rowsBelow(rows, parent).filter(({ level }) => level === parent.level + 1)
  const isWhole = own.every(({ checkStatus }) => checkStatus === 2)
  parent.checkStatus = isWhole ? 2 : own.some(({ checkStatus }) => checkStatus) ? 1 : 0
  recount(rows, parent)
}

/** Opens a branch or closes it with all that was open in it. */
export function toggleBranch(rows: TreePickerRow[], row: TreePickerRow, options: TreeOptions): void {
  row.isShowChild = !row.isShowChild
  if (row.children.length) {
    const children = toRows(row.children, options, row)
    row.children = []
    rows.splice(rows.indexOf(row) + 1, 0, ...children)
    if (children.some(({ checkStatus }) => checkStatus)) recount(rows, children[0]!)
    return
  }
  for (const below of rowsBelow(rows, row)) {
    below.isShow = row.isShowChild && below.level === row.level + 1
    below.isShowChild = false
  }
}

export function tickLeaf(rows: TreePickerRow[], row: TreePickerRow, multiple: boolean): void {
  if (!multiple) {
    for (const other of rows) other.checkStatus = other === row ? 2 : 0
    return
  }
  row.checkStatus = row.checkStatus ? 0 : 2
  recount(rows, row)
}

/** What is ticked; a whole branch stands for all below it. */
export function pickedRows(rows: readonly TreePickerRow[]): TreePickerRow[] {
  const picked: TreePickerRow[] = []
  let taken = Infinity
  for (const row of rows) {
    if (row.level > taken) continue
    taken = row.checkStatus === 2 ? row.level : Infinity
    if (row.checkStatus === 2) picked.push(row)
  }
  return picked
}
