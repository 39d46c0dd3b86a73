export interface Address {
  /** Path of the page without the leading "/". */
  route: string
  query: Record<string, string>
}

function decode(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text // a bare "%" stays what it is
  }
}

/** Splits off the query; a "+" stays a "+". */
function parseQuery(text: string): Record<string, string> {
  const query: Record<string, string> = {}
  for (const pair of text.split('&')) {
    if (!pair) continue
    const [, key, value] = /^([^=]*)=?(.*)$/s.exec(pair)!
    query[decode(key!)] = decode(value!)
  }
  return query
}

/** Makes an address whole: "./goods-edit?id=1" seen from "pages_goods/goods-list" is "/pages_goods/goods-edit?id=1". */
export function wholeAddress(address: string, from = ''): string {
  const [, path, rest] = /^([^?]*)(.*)$/s.exec(address)!
  if (!path!.startsWith('.')) return '/' + path!.replace(/^\/+/, '') + rest
  const folders = from.split('/').slice(0, -1)
  for (const step of path!.split('/')) {
    if (step === '..') folders.pop()
    else if (step !== '.') folders.push(step)
  }
  return '/' + folders.join('/') + rest
}

export function parseAddress(whole: string): Address {
  const [, path, query] = /^\/?([^?]*)\??(.*)$/s.exec(whole)!
  return { route: path!, query: parseQuery(query!) }
}

/** The address as the address bar shows it: values encoded afresh, so that a reload reads the same. */
export function writeAddress({ route, query }: Address): string {
  const pairs = Object.entries(query).map(([key, value]) => `${encodeURIComponent(key)}=${encodeURIComponent(value)}`)
  return '/' + route + (pairs.length ? '?' + pairs.join('&') : '')
}
