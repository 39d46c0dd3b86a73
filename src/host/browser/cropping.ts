export interface Size {
  width: number
  height: number
}
export interface Point {
  x: number
  y: number
}
/** How a picture lies under a frame: the way from the frame's middle to its own, and its scale. */
export interface Place extends Point {
  scale: number
}

/** How far a picture can be enlarged beyond the size that just fills the frame. */
const MOST = 5

const between = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most)
const filling = (picture: Size, frame: Size) => Math.max(frame.width / picture.width, frame.height / picture.height)

/** Keeps the whole frame covered by the picture. */
export function keepCovered({ x, y, scale }: Place, picture: Size, frame: Size): Place {
  const least = filling(picture, frame)
  const size = between(scale, least, least * MOST)
  const spareX = Math.max(0, (picture.width * size - frame.width) / 2)
  const spareY = Math.max(0, (picture.height * size - frame.height) / 2)
  return { x: between(x, -spareX, spareX), y: between(y, -spareY, spareY), scale: size }
}

const middle = (fingers: Point[]): Point => ({
  x: fingers.reduce((sum, { x }) => sum + x, 0) / fingers.length,
  y: fingers.reduce((sum, { y }) => sum + y, 0) / fingers.length,
})
const spread = ([one, other]: Point[]) => (one && other ? Math.hypot(one.x - other.x, one.y - other.y) : 1)

/** Follows one or two fingers, given from the frame's middle: what lies under them stays under them. */
export function follow(place: Place, before: Point[], after: Point[]): Place {
  const from = middle(before)
  const to = middle(after)
  const growth = spread(after) / (spread(before) || 1)
  return {
    x: to.x + (place.x - from.x) * growth,
    y: to.y + (place.y - from.y) * growth,
    scale: place.scale * growth,
  }
}

/** The part of the picture that lies under the frame, in the picture's own pixels. */
export function framedPart({ x, y, scale }: Place, picture: Size, frame: Size): Point & Size {
  const width = frame.width / scale
  const height = frame.height / scale
  return { x: picture.width / 2 - x / scale - width / 2, y: picture.height / 2 - y / scale - height / 2, width, height }
}
