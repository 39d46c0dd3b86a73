import { control, divIcon, GridLayer, map as createMap, marker, tileLayer, type Marker, type PointTuple } from 'leaflet'
import 'leaflet/dist/leaflet.css'
import './map.css'
import { PIN } from './pin'
import type { Coordinates, MapMark, MapOptions, MapPictures, MapView } from '../../contract'

const point = ({ latitude, longitude }: Coordinates): [number, number] => [latitude, longitude]

const DOUBLE_TAP = 500

/** Without pictures a grid shows that the map moves, and how far. */
class PlainGround extends GridLayer {
  override createTile(): HTMLElement {
    const tile = document.createElement('i')
    tile.className = 'map-ground'
    return tile
  }
}

/** Texts come from people: they are never read as HTML. */
function element(tag: string, className: string, text = ''): HTMLElement {
  const made = document.createElement(tag)
  made.className = className
  made.textContent = text
  return made
}

function pin(): SVGElement {
  const space = 'http://www.w3.org/2000/svg'
  const drawing = document.createElementNS(space, 'svg')
  drawing.setAttribute('viewBox', '0 0 32 40')
  const path = document.createElementNS(space, 'path')
  path.setAttribute('d', PIN)
  drawing.append(path)
  return drawing
}

function drawMark({ kind, text, size = 46 }: MapMark) {
  if (kind === 'group') {
    return divIcon({ className: 'map-group', html: element('b', '', text), iconSize: [size, size] })
  }
  const html = element('div', `map-pin is-${kind}`)
  if (text) html.append(element('span', 'map-name', text))
  html.append(pin())
  // The box takes the tap; the pin's point stands on the place.
  const box: PointTuple = [46, 46]
  return divIcon({ className: '', html, iconSize: box, iconAnchor: [23, 46] })
}

export function openMap(place: HTMLElement, options: MapOptions, pictures: Promise<MapPictures | undefined>): MapView {
  const map = createMap(place, {
    center: point(options.centre),
    zoom: options.zoom,
    minZoom: 3,
    maxZoom: 18,
    zoomControl: false,
    attributionControl: false,
    ...(options.keepsMiddle && { touchZoom: 'center', scrollWheelZoom: 'center', doubleClickZoom: 'center' }),
    // Beyond the poles and the date line there is nothing to look for.
    maxBounds: [
      [-85, -180],
      [85, 180],
    ],
  })
  let isOpen = true
  function lay(known?: MapPictures) {
    if (!isOpen) return
    if (!known) return void new PlainGround().addTo(map)
    tileLayer(known.url, { minZoom: 3, maxZoom: 18 }).addTo(map)
    if (known.credit) place.append(element('small', 'map-credit', known.credit))
  }
  void pictures.then(lay, () => lay())
  control.scale({ imperial: false, position: 'bottomleft' }).addTo(map)

  /**
   * The map rests on whole pixels, and one of them can be ten kilometres wide: whoever zooms in on a place that he has
   * asked for would land beside it.
   */
  let asked = point(options.centre)
  function middle(): [number, number] {
    if (map.latLngToContainerPoint(asked).distanceTo(map.getSize().divideBy(2)) < 2) return asked
    const { lat, lng } = map.getCenter()
    return [lat, lng]
  }

  map.on('dragstart', () => options.onMove?.('begin'))
  map.on('moveend', () => options.onMove?.('end'))
  const resized = new ResizeObserver(() => map.invalidateSize())
  resized.observe(place)

  /** What stays in sight is not drawn anew. */
  let drawn = new Map<string, Marker>()
  let phone: Marker | undefined
  let marks: readonly MapMark[] = []
  function draw() {
    const before = drawn
    const sight = map.getBounds().pad(0.3)
    drawn = new Map()
    for (const mark of marks) {
      if (!sight.contains(point(mark))) continue
      const key = JSON.stringify(mark)
      const known = before.get(key) ?? addMark(mark)
      before.delete(key)
      drawn.set(key, known)
    }
    for (const gone of before.values()) gone.remove()
  }
  function addMark(mark: MapMark): Marker {
    const zIndexOffset = { place: 0, group: 1000, chosen: 2000 }[mark.kind]
    const icon = drawMark(mark)
    return marker(point(mark), { icon, zIndexOffset, keyboard: false })
      .on('click', () => {
        rest()
        options.onMark?.(mark.id)
      })
      .addTo(map)
  }
  /** The second tap on a mark finds the ground that has come under the finger, and means no zoom. */
  function rest() {
    map.doubleClickZoom.disable()
    setTimeout(() => isOpen && map.doubleClickZoom.enable(), DOUBLE_TAP)
  }
  map.on('moveend', draw)

  return {
    async bounds() {
      const bounds = map.getBounds()
      const [southwest, northeast] = [bounds.getSouthWest(), bounds.getNorthEast()]
      const coordinates = ({ lat, lng }: typeof southwest) => ({ latitude: lat, longitude: lng })
      return { southwest: coordinates(southwest), northeast: coordinates(northeast) }
    },
    async centre() {
      const [latitude, longitude] = middle()
      return { latitude, longitude }
    },
    zoom: async () => map.getZoom(),
    setZoom: (zoom) => void map.setView(middle(), zoom),
    moveTo: (target) =>
      new Promise((done) => {
        map.once('moveend', () => done())
        asked = point(target)
        map.panTo(asked)
      }),
    mark(wanted) {
      marks = wanted
      draw()
    },
    showPhone(where) {
      phone ??= marker(point(where), {
        icon: divIcon({ className: 'map-phone', iconSize: [16, 16] }),
        interactive: false,
        zIndexOffset: -1000,
      }).addTo(map)
      phone.setLatLng(point(where))
    },
    close() {
      isOpen = false
      resized.disconnect()
      map.remove()
    },
  }
}
