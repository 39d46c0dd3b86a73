import type { PageSettings } from './pageSettings/types'

/** A point on the map: degrees by name, or [longitude, latitude], as numbers or text. */
export type MapPoint = { latitude: number; longitude: number } | readonly (number | string)[]

const RADIUS = 6378137
const FLATTENING = 1 / 298.257

function radians(point: MapPoint): { latitude: number; longitude: number } {
  const { latitude, longitude } =
    'latitude' in point ? point : { longitude: Number(point[0]), latitude: Number(point[1]) }
  return { latitude: (latitude * Math.PI) / 180, longitude: (longitude * Math.PI) / 180 }
}

/** Metres between two points on the ellipsoid, by Andoyer's formula. */
export function earthDistance(one: MapPoint, other: MapPoint): number {
  const a = radians(one)
  const b = radians(other)
  const square = (value: number) => value * value
  const sinF = square(Math.sin((a.latitude + b.latitude) / 2))
  const cosF = 1 - sinF
  const sinG = square(Math.sin((a.latitude - b.latitude) / 2))
  const cosG = 1 - sinG
  const sinL = square(Math.sin((a.longitude - b.longitude) / 2))
  const cosL = 1 - sinL
  const s = sinG * cosL + cosF * sinL
  const c = cosG * cosL + sinF * sinL
  if (s === 0) return 0
  const w = Math.atan(Math.sqrt(s / c))
  const r = Math.sqrt(s * c) / w
  const h1 = (3 * r - 1) / (2 * c) || 0
  const h2 = (3 * r + 1) / (2 * s) || 0
  return 2 * w * RADIUS * (1 + FLATTENING * (h1 * sinF * cosG - h2 * cosF * sinG))
}

/** 1500 reads "1.50km", 850 reads "850.0m". */
export const formatDistance = (metres: number): string =>
  metres > 1000 ? (metres / 1000).toFixed(2) + 'km' : metres.toFixed(1) + 'm'

/** Whether somebody enters a visit in person farther from the customer than his company allows; unknown places lock nothing. */
export const isTooFar = (
  { enableDistance, distanceVal = -1 }: PageSettings,
  { vistype, metres }: { vistype: number; metres?: number },
): boolean => vistype === 1 && !!enableDistance && metres !== undefined && metres > distanceVal
