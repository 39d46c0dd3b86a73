export interface Point {
  x: number
  y: number
}
export interface Stroke {
  colour: string
  points: Point[]
}

const WIDTH = 4
const middle = (one: Point, other: Point): Point => ({ x: (one.x + other.x) / 2, y: (one.y + other.y) / 2 })

/**
 * Draws a stroke from one of its points on. The line bends at the points and runs through the middles between them, so
 * that a quick finger leaves curves instead of corners.
 */
export function trace(pen: CanvasRenderingContext2D, { colour, points }: Stroke, from = 0): void {
  Object.assign(pen, { strokeStyle: colour, lineWidth: WIDTH, lineCap: 'round', lineJoin: 'round' })
  const start = Math.max(0, from - 2)
  const first = points[start]!
  const begin = start ? middle(first, points[start + 1]!) : first
  pen.beginPath()
  pen.moveTo(begin.x, begin.y)
  for (let index = start + 1; index < points.length - 1; index++) {
    const point = points[index]!
    const end = middle(point, points[index + 1]!)
    pen.quadraticCurveTo(point.x, point.y, end.x, end.y)
  }
  const last = points.at(-1)!
  // A tap leaves a dot; a line without any length would leave nothing. Half-drawn lines end at a middle, too.
  if (!from) pen.lineTo(last.x + 0.01, last.y)
  pen.stroke()
}

/** The part of the sheet that holds ink. */
export function inkFrame(strokes: Stroke[]): { left: number; top: number; width: number; height: number } {
  const points = strokes.flatMap((stroke) => stroke.points)
  const span = (values: number[]) => {
    const least = values.reduce((one, other) => Math.min(one, other))
    return { start: least - WIDTH, length: values.reduce((one, other) => Math.max(one, other)) - least + 2 * WIDTH }
  }
  const [x, y] = [span(points.map((point) => point.x)), span(points.map((point) => point.y))]
  return { left: x.start, top: y.start, width: x.length, height: y.length }
}
