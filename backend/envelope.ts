/** The path under which the server hands out stored files. */
export const FILE_PATH = '/file/'
/**
 * What stored addresses begin with in place of today's host. Nobody can type the first character, so a supplier may be
 * called "/file/报价".
 */
export const FILE_PREFIX = `\u0001${FILE_PATH}`

/** Deeper than any form nests. Parsing and checking far deeper data would stop everybody else for seconds. */
const DEEPEST = 24

function isTooDeep(text: string): boolean {
  let depth = 0
  let quoted = false
  for (let place = 0; place < text.length; place++) {
    const code = text.charCodeAt(place)
    if (quoted) {
      if (code === 92) place++
      else if (code === 34) quoted = false
    } else if (code === 34) quoted = true
    else if (code === 91 || code === 123) {
      if (++depth > DEEPEST) return true
    } else if (code === 93 || code === 125) depth--
  }
  return false
}

/** Objects of this kind fail wherever a number or a text is made of them. Within a text the marks are escaped. */
const ODD = /"(?:toString|valueOf)"\s?:/

export interface Envelope {
  action?: unknown
  data?: unknown
  companyId?: unknown
  spsId?: unknown
}

/**
 * A field that takes so many signs may cut a smiley in two. The database ends the whole server when it looks for a value
 * in data that holds such a half.
 */
const HALF = /\p{Cs}/u
const HALVES = /\p{Cs}/gu
const whole = (name: string, value: unknown): unknown =>
  HALF.test(name) ? undefined : typeof value === 'string' ? value.replace(HALVES, '') : value

/** Reads JSON without halves of signs. Written as such they are escaped, and most texts have no escape like theirs. */
export const parseWhole = (text: string): unknown => JSON.parse(text, /\\ud/i.test(text) ? whole : undefined)

/** An object that somebody has sent; nothing when it is none, or an odd one. */
export function readObject(text: string): Record<string, unknown> | undefined {
  if (isTooDeep(text) || ODD.test(text)) return undefined
  try {
    const sent: unknown = parseWhole(text)
    return sent && typeof sent === 'object' && !Array.isArray(sent) ? { ...sent } : undefined
  } catch {
    return undefined
  }
}

/** What a phone has sent; nothing when it is no envelope. */
export function readEnvelope(text: string): Envelope | undefined {
  const envelope: Envelope | undefined = readObject(text)
  const isText = [envelope?.action, envelope?.companyId ?? ''].every((field) => typeof field === 'string')
  return isText ? envelope : undefined
}
