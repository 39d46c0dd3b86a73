import type { Coordinates } from '@/host'

const RADIUS = 6378.137
const radians = (degrees: number) => (degrees * Math.PI) / 180
const halfSine = (one: number, other: number) => Math.sin((one - other) / 2) ** 2

/** How far it is on a round earth, from 120° to 121° east on the 30th parallel 96.4 km. */
export function kilometres(from: Coordinates, to: Coordinates): number {
  const [latitude, other] = [radians(from.latitude), radians(to.latitude)]
  const east = halfSine(radians(from.longitude), radians(to.longitude))
  const square = halfSine(latitude, other) + Math.cos(latitude) * Math.cos(other) * east
  return 2 * Math.asin(Math.sqrt(square)) * RADIUS
}
