/** Pictures as printers take them: black or white, eight dots to a byte. */

export interface PictureInfo {
  width: number
  height: number
  path: string
}
/** How pictures are read where this runs. Clear places come back white: printed, they would be black. */
export interface PictureReader {
  info(path: string): Promise<PictureInfo>
  /** Red, green, blue and alpha of every dot, at this size. */
  pixels(picture: PictureInfo): Promise<ArrayLike<number>>
}

const eights = (dots: number): number => Math.max(8, Math.trunc(dots / 8) * 8)

/** A missing side follows the picture's proportions; both end at what the printer takes. */
export function scaleImageSize<T extends { width: number; height: number }>(
  info: T,
  width?: number,
  height?: number,
  maxWidth = 300,
  maxHeight = 300,
): T {
  const [ownWidth, ownHeight] = [info.width, info.height]
  const wantedWidth = width || (height ? (height / ownHeight) * ownWidth : ownWidth)
  const wantedHeight = height || (width ? (width / ownWidth) * ownHeight : ownHeight)
  return Object.assign(info, {
    width: eights(Math.min(wantedWidth, maxWidth)),
    height: eights(Math.min(wantedHeight, maxHeight)),
  })
}

type Monochrome = Uint8Array
const luminance = (pixels: ArrayLike<number>, at: number): number =>
  0.299 * pixels[at]! + 0.587 * pixels[at + 1]! + 0.114 * pixels[at + 2]!

/** 0 for a dot that prints. */
function split(count: number, isBlack: (at: number) => boolean): Monochrome {
  const dots = new Uint8Array(count)
  for (let i = 0; i < count; i++) dots[i] = isBlack(i * 4) ? 0 : 1
  return dots
}

export const convertToMonochrome = (pixels: ArrayLike<number>, width: number, height: number): Monochrome =>
  split(width * height, (at) => (pixels[at]! + pixels[at + 1]! + pixels[at + 2]!) / 3 < 128)

export function convertToMonochromeV2(pixels: ArrayLike<number>, width: number, height: number): Monochrome {
  const count = width * height
  let sum = 0
  for (let i = 0; i < count; i++) sum += luminance(pixels, i * 4)
  return split(count, (at) => luminance(pixels, at) < sum / count)
}

/** Where light and dark part by themselves (Otsu): a photo keeps its shapes, and a code its edges. */
export function convertToMonochromeV3(pixels: ArrayLike<number>, width: number, height: number): Monochrome {
  const count = width * height
  const bins = new Array<number>(256).fill(0)
  for (let i = 0; i < count; i++) bins[Math.round(luminance(pixels, i * 4))]!++
  const total = bins.reduce((sum, size, shade) => sum + shade * size, 0)
  let [threshold, best, behind, behindSum] = [0, 0, 0, 0]
  for (const [shade, size] of bins.entries()) {
    behind += size
    if (!behind) continue
    const before = count - behind
    if (!before) break
    behindSum += shade * size
    const variance = behind * before * (behindSum / behind - (total - behindSum) / before) ** 2
    if (variance > best) [best, threshold] = [variance, shade]
  }
  return split(count, (at) => Math.round(luminance(pixels, at)) <= threshold)
}

/** The leftmost dot is the highest bit; a set one prints. */
export function bitmapToHexRaster(dots: ArrayLike<number>, width: number, height: number): number[] {
  const rowBytes = Math.ceil(width / 8)
  const raster = new Array<number>(rowBytes * height).fill(0)
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      if (!dots[y * width + x]) raster[y * rowBytes + (x >> 3)]! |= 128 >> (x & 7)
    }
  }
  return raster
}
