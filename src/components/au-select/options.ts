export type Value = string | number
export type Option = Record<string, any>

/** A chosen option, as pages receive it. */
export interface SelectOption {
  value?: Value
  label?: string
  extra?: unknown
}

/** How many wheels a tree needs: as many as the chain of first options is deep. */
export function countWheels(tree: readonly Option[], childName: string): number {
  let count = 1
  for (let options = tree; options[0]?.[childName]; options = options[0][childName]) count++
  return count
}

/** The options of each wheel: below the first, the children of what the wheel before has chosen. */
export function cascade(tree: readonly Option[], childName: string, positions: readonly number[]): Option[][] {
  const wheels: Option[][] = []
  let options = tree
  for (const position of positions) {
    wheels.push([...options])
    options = options[position]?.[childName] ?? []
  }
  return wheels
}

/** Positions along a path of values; wheels beyond the first value that is not found stay at the top. */
export function findPath(tree: readonly Option[], valueName: string, path: readonly Value[]): number[] {
  const positions = path.map(() => 0)
  let options: readonly Option[] = tree
  for (const [wheel, value] of path.entries()) {
    const position = options.findIndex((option) => option[valueName] === value)
    if (position < 0) break
    positions[wheel] = position
    options = options[position]!.children ?? []
  }
  return positions
}

/** The wheels below the one that was moved start again at the top. */
export function moved(before: readonly number[], after: readonly number[]): number[] {
  const changed = after.map((position, index) => position !== before[index])
  const wheel = changed.lastIndexOf(true)
  return after.map((position, index) => (wheel >= 0 && index > wheel ? 0 : position))
}
