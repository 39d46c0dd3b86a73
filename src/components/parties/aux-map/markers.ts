import type { MapBounds, MapMark } from '@/host'
import type { Store } from '@/records/store'
import type { Clustered, MapMarker } from './MarkerClusterer'

/** What the map needs to know of a customer; a page may hand over more. */
export type MapStore = Pick<Store, '_id' | 'name' | 'location'>

export interface StoreMarker extends MapMarker {
  title: string
  selected: boolean
}

/** From this zoom on there is room for the names. */
const NAMED = 14

/** The customers whose place is known, each under its index in the list. */
export const storeMarkers = (stores: readonly MapStore[], selected: string): StoreMarker[] =>
  stores.flatMap(({ _id, name, location }, id) => {
    const [latitude, longitude] = location ? [Number(location.latitude), Number(location.longitude)] : [0, 0]
    return latitude && longitude ? [{ id, title: name, latitude, longitude, selected: _id === selected }] : []
  })

/** How the map draws them. */
export function markOf(marker: Clustered<StoreMarker>, zoom: number): MapMark {
  const { id, latitude, longitude } = marker
  if (marker.isCluster) {
    return { id, latitude, longitude, kind: 'group', text: String(marker.clusterCount), size: marker.width }
  }
  const kind = marker.selected ? 'chosen' : 'place'
  return { id, latitude, longitude, kind, text: zoom >= NAMED ? marker.title : '' }
}

/** A quarter of the view more on each side: what comes into sight under the finger is there already. */
export function around({ southwest, northeast }: MapBounds): MapBounds {
  const latitude = (northeast.latitude - southwest.latitude) / 4
  const longitude = (northeast.longitude - southwest.longitude) / 4
  return {
    southwest: { latitude: southwest.latitude - latitude, longitude: southwest.longitude - longitude },
    northeast: { latitude: northeast.latitude + latitude, longitude: northeast.longitude + longitude },
  }
}
