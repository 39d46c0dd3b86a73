/** The characters that printers know, and the two bytes of each. */
let table: Uint16Array | undefined

/** The browser can read this encoding and not write it: read once, its table serves for writing. */
function pairs(): Uint16Array {
  if (table) return table
  const codes: number[] = []
  for (let first = 0x81; first <= 0xfe; first++) {
    for (let second = 0x40; second <= 0xfe; second++) if (second !== 0x7f) codes.push((first << 8) | second)
  }
  const characters = new TextDecoder('gb18030').decode(
    Uint8Array.from(codes.flatMap((code) => [code >> 8, code & 255])),
  )
  table = new Uint16Array(0x10000)
  // Some codes stand for nothing but themselves: places for characters of one's own.
  for (const [place, code] of codes.entries()) {
    const unit = characters.charCodeAt(place)
    if (unit < 0xe000 || unit > 0xf8ff) table[unit] = code
  }
  return table
}

/** Whether printers have a character of this one UTF-16 unit. */
export const isPrintable = (unit: number): boolean => unit < 0x80 || pairs()[unit]! > 0

/** The rest counts through four bytes, which few printers follow. */
function fourBytes(place: number): number[] {
  const [first, second, third, fourth] = [12_600, 1260, 10, 1].map((size) => Math.floor(place / size))
  return [0x81 + first!, 0x30 + (second! % 10), 0x81 + (third! % 126), 0x30 + (fourth! % 10)]
}
/** In the order of the characters: the place is found by halves. */
function placeOf(point: number): number {
  if (point > 0xffff) return 189_000 + point - 0x10000
  let [low, high] = [0, 39_419]
  while (low < high) {
    const middle = (low + high) >> 1
    const read = new TextDecoder('gb18030').decode(Uint8Array.from(fourBytes(middle)))
    if (read.codePointAt(0)! < point) low = middle + 1
    else high = middle
  }
  return low
}

/** The bytes that a printer takes for a text. */
export function encode(text: string): number[] {
  const known = pairs()
  const bytes: number[] = []
  for (let i = 0; i < text.length; i++) {
    const unit = text.charCodeAt(i)
    if (unit < 0x80) {
      bytes.push(unit)
    } else if (known[unit]) {
      bytes.push(known[unit]! >> 8, known[unit]! & 255)
    } else {
      const point = text.codePointAt(i)!
      if (point >= 0xd800 && point <= 0xdfff) throw new Error(`解析字符异常：${text}`)
      bytes.push(...fourBytes(placeOf(point)))
      if (point > 0xffff) i++
    }
  }
  return bytes
}
