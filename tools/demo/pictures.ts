/*
 * Draws simple product pictures as SVG and turns them into PNG with sharp. Each shape is a
 * function from one colour to SVG markup, and tone derives the shades for folds, labels and
 * shadows from that colour, so a whole picture can be recoloured with a single value. drawPicture
 * puts the shape on a light ground with a shadow under it. Elements paint in the order they are
 * written, so what should lie in front comes later.
 */
import sharp from 'sharp'

/** A colour made darker (below 1) or lighter (above 1). */
function tone(colour: string, factor: number): string {
  // Expects a hash and six hex digits. A short form such as #fff or a colour name would give NaN
  // in the result.
  const channels = [1, 3, 5].map((at) => parseInt(colour.slice(at, at + 2), 16))
  // Lightening shrinks the distance to white, so a channel cannot pass 255: 200 with factor 2
  // becomes 255 - 55 / 2, rounded to 228. Darkening simply multiplies: 200 with 0.8 becomes 160.
  const shaded = channels.map((value) => Math.round(factor > 1 ? 255 - (255 - value) / factor : value * factor))
  return `rgb(${shaded.join(',')})`
}

const WHITE = '#ffffff'
/**
 * A bar that stands for a line of print. The radius is half the height, which makes the ends
 * round; x and y are its upper left corner.
 */
const line = (x: number, y: number, width: number, fill: string) =>
  `<rect x="${x}" y="${y}" width="${width}" height="3.6" rx="1.8" fill="${fill}"/>`

/** How goods are packed, each drawn on a field of 120 × 120. */
const shapes = {
  // The folded top is a little darker than the body, and the dashed line along the edge between
  // them looks like a seam.
  sack: (colour: string) => `
    <path d="M37 22H83L80 32H40Z" fill="${tone(colour, 0.88)}"/>
    <path d="M40 32H80L87 97Q87 101 83 101H37Q33 101 33 97Z" fill="${colour}"/>
    <path d="M41 32H79" stroke="${WHITE}" stroke-width="1.4" stroke-dasharray="2.4 1.8"/>
    <circle cx="60" cy="61" r="16.5" fill="${WHITE}"/>
    <path d="M51 69Q53 55 60 51Q67 55 69 69" fill="none" stroke="${tone(colour, 0.8)}" stroke-width="2.8" stroke-linecap="round"/>
    ${line(46, 86, 28, WHITE)}`,
  // The opening at the handle is filled with the same #fbfaf8 as the ground in drawPicture, so it
  // looks cut out; the two have to change together. The cap stays red for every colour.
  jug: (colour: string) => `
    <rect x="61" y="16" width="17" height="10" rx="2" fill="#c8403a"/>
    <path d="M61 26H78Q86 34 86 44V96Q86 102 80 102H40Q34 102 34 96V58Q34 46 44 38Z" fill="${colour}"/>
    <path d="M42 58Q42 50 49 45L56 40V56Q56 58 54 58Z" fill="#fbfaf8"/>
    <rect x="41" y="63" width="38" height="31" rx="3" fill="${WHITE}"/>
    <circle cx="60" cy="74" r="7" fill="${tone(colour, 0.9)}"/>
    ${line(49, 86, 22, tone(colour, 1.8))}`,
  // The label runs from 41 to 79, exactly the width of the body, so it seems to go round the
  // bottle.
  bottle: (colour: string) => `
    <rect x="51" y="15" width="18" height="11" rx="2" fill="#4d4f54"/>
    <path d="M53 26H67V35Q67 42 75 46Q79 49 79 56V96Q79 102 73 102H47Q41 102 41 96V56Q41 49 45 46Q53 42 53 35Z" fill="${colour}"/>
    <rect x="41" y="60" width="38" height="27" fill="#f6f3ee"/>
    ${line(48, 67, 24, tone(colour, 0.9))}${line(51, 77, 18, tone(colour, 1.7))}`,
  // The wave across the middle begins and ends on the sides at 37 and 83. The name of this shape
  // matters to the goods too: unitsOf gives cans in crates of 24 an extra unit.
  can: (colour: string) => `
    <path d="M42 20H78L83 28V94L78 102H42L37 94V28Z" fill="${colour}"/>
    <path d="M37 28H83M37 94H83" stroke="${tone(colour, 1.9)}" stroke-width="2"/>
    <path d="M37 66Q49 58 60 65T83 62V80Q71 86 60 80T37 82Z" fill="#fdeeea"/>
    <rect x="48" y="39" width="24" height="6" rx="3" fill="${WHITE}"/>`,
  // The lid takes the darkest tone of all shapes, 0.62, to stand out from the body. The label
  // covers the full width from 35 to 85.
  jar: (colour: string) => `
    <rect x="40" y="22" width="40" height="13" rx="3" fill="${tone(colour, 0.62)}"/>
    <path d="M43 35H77Q85 39 85 48V94Q85 102 77 102H43Q35 102 35 94V48Q35 39 43 35Z" fill="${colour}"/>
    <rect x="35" y="55" width="50" height="30" fill="#f9f4e8"/>
    <circle cx="49" cy="70" r="8" fill="${tone(colour, 0.85)}"/>
    ${line(61, 64, 18, tone(colour, 0.7))}${line(61, 73, 13, tone(colour, 1.5))}`,
  pouch: (colour: string) => `
    <path d="M34 20H86L84 30Q88 60 84 92L86 102H34L36 92Q32 60 36 30Z" fill="${colour}"/>
    <path d="M35 28H85M35 94H85" stroke="${tone(colour, 0.8)}" stroke-width="1.6"/>
    <ellipse cx="60" cy="68" rx="18" ry="15" fill="#fff6e6"/>
    <path d="M48 70Q54 59 60 68T72 66" fill="none" stroke="${tone(colour, 0.85)}" stroke-width="3" stroke-linecap="round"/>
    <rect x="45" y="38" width="30" height="7" rx="3.5" fill="${WHITE}"/>`,
  // The lid is wider than the rim, 30 to 90 against 34 to 86. The band narrows from 46 to 40 to
  // follow the slanting sides, so it has to be fitted anew if they change.
  cup: (colour: string) => `
    <rect x="30" y="32" width="60" height="7" rx="3" fill="#f0e7d8"/>
    <path d="M34 39H86L79 97Q78 102 73 102H47Q42 102 41 97Z" fill="${colour}"/>
    <path d="M37 62H83L80 84H40Z" fill="#fff4e2"/>
    <path d="M46 76Q50 67 55 74T64 74T74 71" fill="none" stroke="${tone(colour, 0.85)}" stroke-width="3" stroke-linecap="round"/>`,
  // Three faces that meet at 60,60: the top is lightest, the left has the plain colour and the
  // right is darker, as if light came from the left. The tape runs over the top and down the right
  // face.
  carton: (colour: string) => `
    <path d="M60 28L97 44L60 60L23 44Z" fill="${tone(colour, 1.35)}"/>
    <path d="M23 44L60 60V102L23 86Z" fill="${colour}"/>
    <path d="M97 44L60 60V102L97 86Z" fill="${tone(colour, 0.86)}"/>
    <path d="M42 36L79 52V64L86 61V49L49 33Z" fill="${tone(colour, 2.2)}"/>`,
  // The tissue is painted first, and the box then covers its lower end. It needs an outline
  // because white hardly shows on the light ground.
  tissue: (colour: string) => `
    <path d="M43 52Q46 33 59 38Q70 42 76 32Q81 43 77 52Z" fill="${WHITE}" stroke="#e4e1db" stroke-width="1.4"/>
    <rect x="22" y="50" width="76" height="52" rx="9" fill="${colour}"/>
    <path d="M40 51H80" stroke="${tone(colour, 0.75)}" stroke-width="3" stroke-linecap="round"/>
    <path d="M22 80Q40 68 60 79T98 76V93Q98 102 89 102H31Q22 102 22 93Z" fill="${tone(colour, 1.7)}"/>
    ${line(46, 64, 28, WHITE)}`,
  // The strap goes first, so that the bib covers its ends.
  apron: (colour: string) => `
    <path d="M48 40Q48 18 60 18T72 40" fill="none" stroke="${tone(colour, 0.75)}" stroke-width="3"/>
    <path d="M46 38H74Q75 54 90 58V95Q90 102 83 102H37Q30 102 30 95V58Q45 54 46 38Z" fill="${colour}"/>
    <path d="M43 72H77V84Q77 91 70 91H50Q43 91 43 84Z" fill="${tone(colour, 1.6)}"/>
    <path d="M43 73H77" stroke="${tone(colour, 0.75)}" stroke-width="2.4"/>`,
  // The bar for the handles spans 18 to 102 and lies behind the body, so just its two ends show at
  // the sides.
  pot: (colour: string) => `
    <rect x="54" y="32" width="12" height="7" rx="3" fill="#4d4f54"/>
    <path d="M32 52Q34 39 60 39T88 52Z" fill="${tone(colour, 1.5)}"/>
    <rect x="18" y="57" width="84" height="8" rx="4" fill="#4d4f54"/>
    <path d="M29 52H91V86Q91 100 77 100H43Q29 100 29 86Z" fill="${colour}"/>
    <path d="M37 62V84Q37 90 42 92" fill="none" stroke="${tone(colour, 1.8)}" stroke-width="3" stroke-linecap="round"/>`,
}
/**
 * Taken from the keys, so a new drawing extends the type by itself. The table of goods is cast to
 * it without a check, and a word there that is not a key makes drawPicture fail.
 */
export type Shape = keyof typeof shapes

/** A drawn product photo. */
export const drawPicture = (shape: Shape, colour: string): Promise<Buffer> =>
  sharp(
    Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" width="600" height="600" viewBox="0 0 120 120">
      <rect width="120" height="120" fill="#fbfaf8"/>
      <ellipse cx="60" cy="102.5" rx="33" ry="4" fill="#e9e6e1"/>${shapes[shape](colour)}</svg>`),
  )
    .png()
    .toBuffer()
