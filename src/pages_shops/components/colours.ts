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

export const DEFAULT_COLOUR = '#ff6a6c'
const [WHITE, INK, BLACK] = [
  [255, 255, 255],
  [31, 31, 31],
  [0, 0, 0],
]
/**
 * What the colour lies on, and how far it must stand out from it. A bright yellow is seen on white by its hue; in the
 * dark there is none to see.
 */
const GROUNDS = {
  light: { ground: WHITE, away: BLACK, least: 1.5, tint: 0.12 },
  dark: { ground: [39, 39, 39], away: WHITE, least: 2.5, tint: 0.24 },
}

/**
 * The shop's colour, as near to the wanted one as can be seen on the ground, and what can be read on it: white as long as
 * that stands out as well as ink does. What is chosen in forms and popups is marked with it, too.
 */
export function coloursOf(wanted = '', isDark = false) {
  const { ground, away, least, tint } = GROUNDS[isDark ? 'dark' : 'light']
  const start = partsOf(wanted) ?? partsOf(DEFAULT_COLOUR)!
  let colour = start
  for (let share = 0.95; contrast(colour, ground) < least; share -= 0.05) colour = mixed(start, away, share)
  return {
    '--shop': nameOf(colour),
    '--on-shop': nameOf(contrast(WHITE, colour) >= contrast(INK, colour) ? WHITE : INK),
    '--ui-mark': nameOf(colour),
    '--ui-mark-tint': nameOf(mixed(colour, ground, tint)),
  }
}
