/** Any record of a table. */
type Entry = object

// Codes arrive as numbers and as their text: "10" must find 10.
const same = (one: unknown, other: unknown): boolean => String(one ?? '') === String(other ?? '')

/** A field of the first entry whose key field equals the value, "" when there is none. */
export function getKeyValue(list: readonly Entry[], value: unknown, key = 'value', field = 'name'): any {
  const fields = list as readonly Readonly<Record<string, unknown>>[]
  return fields.find((entry) => same(entry[key], value))?.[field] ?? ''
}

export const getTypeName = (list: readonly Entry[], value: unknown, key = 'value'): string =>
  getKeyValue(list, value, key, 'name')

/** An object as query text with its "?". */
export function getParams(options: unknown): any {
  if (typeof options === 'string') return options.includes('?') ? options : '?' + options
  if (!options || typeof options !== 'object') return options
  const pairs = Object.entries(options).map(
    ([key, value]) => `${encodeURIComponent(key)}=${encodeURIComponent(String(value))}`,
  )
  return '?' + pairs.join('&')
}

/** Nested data as flat query text: {a: [1]} is "&a[0]=1". */
export function toUrlParam(value: unknown, prefix = '', encode = true): string {
  if (value === null || value === undefined) return ''
  if (typeof value !== 'object') return `&${prefix}=${encode ? escape(String(value)) : String(value)}`
  const inner = Array.isArray(value)
    ? (key: string) => `${prefix}[${key}]`
    : (key: string) => (prefix ? `${prefix}.${key}` : key)
  return Object.entries(value)
    .map(([key, member]) => toUrlParam(member, inner(key), encode))
    .join('')
}

/** Telephone numbers in a text with their middle digits hidden. */
export const secrecyNumbers = (text: unknown): string =>
  String(text ?? '')
    .replace(/(1\d{2}[- ]?)\d{4}[- ]?(\d{4})/g, '$1****$2')
    .replace(/(0\d{2,3}[- ]?)\d{4}(\d{3,4})/g, '$1****$2')

/** Letters and digits, as codes and initials are typed. */
export const isKeyed = (text: string): boolean => /^[\x20-\x7e]+$/.test(text)

/** Blanks and capitals make no other name: 糯米1KG is 糯米 1kg. */
export const isAlike = (one: string, other: string): boolean => trim(one).toLowerCase() === trim(other).toLowerCase()

export const trim = (text: string): string => text.replace(/\s/g, '')

/** Nothing joins such a character to the next: nearly every name begins so. */
const PLAIN = /^[\w\u4e00-\u9fff](?=[ -~\u4e00-\u9fff]|$)/

/** What people see as the first character, be it a rare one or an emoji of several parts. */
export function firstLetter(text: string): string {
  // Making a segmenter takes a tenth of the app's start.
  if (PLAIN.test(text)) return text[0]!
  if (!('Segmenter' in Intl)) return [...text][0] ?? ''
  const [first] = new Intl.Segmenter('zh', { granularity: 'grapheme' }).segment(text)
  return first?.segment ?? ''
}

/** One list for each combination, the first list varying slowest. */
export const toCartesian = <T>(lists: T[][]): T[][] =>
  lists.reduce<T[][]>((all, list) => all.flatMap((row) => list.map((item) => [...row, item])), [[]])

export const getFileName = (path: string): string => /\/([^/]*)$/.exec(path)?.[1] ?? ''
export const getFileSuffix = (path: string): string => /\.[^.]*$/.exec(path)?.[0] ?? ''

/** A random UUID; plain http has only the random bytes to make it from. */
export function generateUUID(): string {
  if (crypto.randomUUID) return crypto.randomUUID()
  const bytes = crypto.getRandomValues(new Uint8Array(16))
  bytes[6] = (bytes[6]! & 0x0f) | 0x40
  bytes[8] = (bytes[8]! & 0x3f) | 0x80
  const hex = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
  return hex.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')
}
export const guid = (): string => generateUUID().replaceAll('-', '')

const LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789'
export const randomStr = (length = 5, alphabet = LETTERS): string =>
  Array.from({ length }, () => alphabet[Math.floor(Math.random() * alphabet.length)]).join('')
