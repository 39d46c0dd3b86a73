const SEPARATORS = /[\s,，、]+/
const NUMBER = /^-?\d+(\.\d+)?$/

/** The values of a typed list: "1 2,3，4、5". */
export const splitValues = (text: string): string[] => text.trim().split(SEPARATORS).filter(Boolean)

export const wrongValue = (values: readonly string[]): string => {
  const place = values.findIndex((value) => value !== '' && !NUMBER.test(value))
  return place < 0 ? '' : `第${place + 1}项“${values[place]}”不是有效数值`
}

/** What is wrong with a typed list of at most so many values; "" when nothing is. */
export function listFault(text: string, most: number): string {
  const trimmed = text.trim()
  if (!trimmed) return ''
  if (/[,，、]$/.test(trimmed)) return '末尾多了一个分隔符'
  const values = splitValues(trimmed)
  return wrongValue(values) || (values.length > most ? `已超出，最多 ${most} 个数值` : '')
}

/** As many entries as there is room for. */
export const fillValues = (values: readonly unknown[] = [], most: number): string[] =>
  Array.from({ length: most }, (_, place) => String(values[place] ?? ''))
