/*
 * Finds the phone's position, lets the user choose a place, and hands a place over to a map app.
 * Positions from the browser are shifted to the Chinese map grid before anyone sees them, while
 * `show` passes its coordinates on unshifted.
 */
import type { Place, Position } from '../contract'
import { device, place as installed } from '../drivers'
import { showFullScreen } from './fullScreen'

const MAJOR = 6378245
const FLATNESS = 0.006693421622965943

/** Satellites answer WGS-84; maps of China are drawn in GCJ-02, some 500 m off. */
export function toChineseMap(longitude: number, latitude: number): { longitude: number; latitude: number } {
  // A plain rectangle decides, so places near the border but outside the country are shifted too.
  // Longitude 2.35 with latitude 48.85 lies outside and comes back as it went in.
  const abroad = longitude < 72.004 || longitude > 137.8347 || latitude < 0.8293 || latitude > 55.8271
  if (abroad) return { longitude, latitude }
  const x = longitude - 105
  const y = latitude - 35
  const wave = (value: number, a: number, b: number) =>
    (a * Math.sin(value * Math.PI) + b * Math.sin((value / 3) * Math.PI)) * (2 / 3)
  const shared = (20 * Math.sin(6 * x * Math.PI) + 20 * Math.sin(2 * x * Math.PI)) * (2 / 3)
  // Both offsets are in metres and grow from the point 105, 35. There x and y are 0, every wave
  // vanishes, and what remains is 100 m to the south and 300 m to the east.
  const north =
    -100 +
    2 * x +
    3 * y +
    0.2 * y * y +
    0.1 * x * y +
    0.2 * Math.sqrt(Math.abs(x)) +
    shared +
    wave(y, 20, 40) +
    (160 * Math.sin((y / 12) * Math.PI) + 320 * Math.sin((y * Math.PI) / 30)) * (2 / 3)
  const east =
    300 +
    x +
    2 * y +
    0.1 * x * x +
    0.1 * x * y +
    0.1 * Math.sqrt(Math.abs(x)) +
    shared +
    wave(x, 20, 40) +
    (150 * Math.sin((x / 12) * Math.PI) + 300 * Math.sin((x / 30) * Math.PI)) * (2 / 3)
  const angle = (latitude / 180) * Math.PI
  const magic = 1 - FLATNESS * Math.sin(angle) ** 2
  // Metres become degrees by the earth's radii of curvature at this latitude. The cosine is there
  // because degrees of longitude narrow towards the poles: at 105, 35 the shift is about -0.0009
  // in latitude and 0.0033 in longitude.
  return {
    latitude: latitude + (north * 180) / (((MAJOR * (1 - FLATNESS)) / (magic * Math.sqrt(magic))) * Math.PI),
    longitude: longitude + (east * 180) / ((MAJOR / Math.sqrt(magic)) * Math.cos(angle) * Math.PI),
  }
}

/**
 * Indexed by the browser's error code, which runs from 1 to 3; the first entry only fills position
 * 0.
 */
const REASONS = ['unavailable', 'denied', 'unavailable', 'timeout']

export const place: Place = {
  current: () =>
    new Promise((resolve, reject) => {
      if (!navigator.geolocation) return reject({ message: 'getLocation:fail unavailable' })
      navigator.geolocation.getCurrentPosition(
        ({ coords }) => resolve(toChineseMap(coords.longitude, coords.latitude)),
        ({ code }) => reject({ message: `getLocation:fail ${REASONS[code] ?? 'unavailable'}` }),
        { enableHighAccuracy: true, timeout: 15_000 },
      )
    }),

  /** Name and address are typed: nobody here knows what is where. */
  async choose(known = {}) {
    const { default: PlaceChooser } = await import('./PlaceChooser.vue')
    // Asks the installed driver rather than this object, so the chooser gets its position from
    // whichever one is in use.
    const locate = () => installed.current()
    const chosen = await showFullScreen<Required<Position>>(PlaceChooser, (onDone) => ({ known, locate, onDone }))
    if (!chosen) throw { message: 'chooseLocation:fail cancel' }
    return chosen
  },

  async show({ longitude, latitude, name = '' }) {
    // Latitude comes first here, unlike in toChineseMap. Number turns a text such as "31.20" into
    // 31.2.
    const point = `${Number(latitude)},${Number(longitude)}`
    const title = encodeURIComponent(name || '目的地')
    const { osName } = device.info()
    const geo = `geo:${point}?z=18&q=${point}(${title})`
    const address = {
      android: geo,
      harmonyos: geo,
      ios: `https://maps.apple.com/?ll=${point}&z=18&q=${title}`,
    }[osName]
    // Windows, macOS and Linux have no entry above, so they end here.
    if (!address) throw { message: '当前设备没有可用的地图应用' }
    window.location.href = address
  },
}
