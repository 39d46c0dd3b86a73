type Parts = number[]

/** Red, green and blue from 0 to 255 of "#ff6a6c" or "#f66"; nothing for other ways to name a colour. */
function partsOf(colour: string): Parts | undefined {
  const digits = /^#([\da-f]{3}|[\da-f]{6})$/i.exec(colour.trim())?.[1]
  if (!digits) return undefined
  const long = digits.length === 3 ? digits.replace(/./g, '$&$&') : digits
  return [0, 2, 4].map((place) => parseInt(long.slice(place, place + 2), 16))
}
const nameOf = (parts: Parts): string =>
  '#' + parts.map((part) => Math.round(part).toString(16).padStart(2, '0')).join('')

const luminance = (parts: Parts): number =>
  parts
    .map((part) => (part <= 10 ? part / 3295 : ((part / 255 + 0.055) / 1.055) ** 2.4))
    .reduce((sum, part, place) => sum + part * [0.2126, 0.7152, 0.0722][place]!, 0)

function contrast(one: Parts, other: Parts): number {
  const [dark, light] = [luminance(one), luminance(other)].sort((a, b) => a - b) as [number, number]
  return (light + 0.05) / (dark + 0.05)
}
/** `share` of the first colour, the rest of the second. */
const mixed = (one: Parts, other: Parts, share: number): Parts =>
  one.map((part, place) => part * share + other[place]! * (1 - share))

const [WHITE, BLACK] = [
  [255, 255, 255],
  [0, 0, 0],
]
const STYLES = {
  light: { ground: WHITE, away: BLACK, tint: 0.1 },
  dark: { ground: [39, 39, 39], away: WHITE, tint: 0.14 },
}
/** Small words can be read from here on. */
const READABLE = 4.5

/** What a shop's icons, tags and special prices are painted in, on its tint: as near to the wanted colour as can be read. */
export function coloursOf(wanted = '', isDark = false) {
  const start = partsOf(wanted)
  if (!start) return { '--shop': 'var(--ui-stock)', '--shop-tint': 'var(--ui-stock-tint)' }
  const { ground, away, tint: share } = STYLES[isDark ? 'dark' : 'light']
  const tint = mixed(start, ground, share)
  let colour = start
  for (let own = 0.95; contrast(colour, tint) < READABLE; own -= 0.05) colour = mixed(start, away, own)
  return { '--shop': nameOf(colour), '--shop-tint': nameOf(tint) }
}
