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

/** Positions along a path of values, as far as it is found. A number and its text are the same value. */
export function findPath(tree: readonly Option[], valueName: string, path: readonly Value[]): number[] {
  const positions: number[] = []
  let options: readonly Option[] = tree
  for (const value of path) {
    const position = options.findIndex((option) => String(option[valueName]) === String(value))
    if (position < 0) break
    positions.push(position)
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
