/** Red, green and blue from 0 to 1 of "#ff6a6c" or "#f66"; nothing for other ways to name a colour. */
function partsOf(colour: string): number[] | undefined {
  const digits = /^#([\da-f]{3}|[\da-f]{6})$/i.exec(colour.trim())?.[1]
  if (!digits) return undefined
  const long = digits.length === 3 ? digits.replace(/./g, '$&$&') : digits
  return [0, 2, 4].map((place) => parseInt(long.slice(place, place + 2), 16) / 255)
}

const luminance = (parts: number[]): number =>
  parts
    .map((part) => (part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4))
    .reduce((sum, part, place) => sum + part * [0.2126, 0.7152, 0.0722][place]!, 0)

export const DEFAULT_COLOUR = '#ff6a6c'

/** The shop's colour, and what can be read on it: white as long as that stands out as well as ink does. */
export function coloursOf(wanted = ''): { '--shop': string; '--on-shop': string } {
  const colour = partsOf(wanted) ? wanted : DEFAULT_COLOUR
  const light = luminance(partsOf(colour)!)
  return { '--shop': colour, '--on-shop': 1.05 / (light + 0.05) >= (light + 0.05) / 0.063 ? '#ffffff' : '#1f1f1f' }
}
