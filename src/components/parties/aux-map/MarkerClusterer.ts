/*
 * Turns a list of markers into what the map draws at one zoom: single markers, and clusters for
 * those that share a grid cell. The early exits of cluster come first: an empty list, a close
 * zoom, too few markers in sight. After them each marker gets a cell key, groups gather under
 * these keys with running sums and a box, and join turns each group of two or more into one mark.
 * Nothing is kept between calls except the options, so the grouping is worked out anew for each
 * zoom and view.
 */
import type { Coordinates, MapBounds } from '@/host'

/** A customer on the map; whatever else it carries comes back with it. */
export interface MapMarker extends Coordinates {
  id: number
  selected?: boolean
}

interface ClusterStyle {
  width: number
  height: number
  fontSize: number
  color: string
  bgColor: string
}

/** Markers that lie too close together to be told apart. */
export interface MarkerCluster<M extends MapMarker = MapMarker> extends Coordinates, ClusterStyle {
  id: number
  title: string
  isCluster: true
  clusterCount: number
  bounds: MapBounds
  clusteredMarkers: M[]
}
export type Clustered<M extends MapMarker> = (M & { isCluster: false }) | MarkerCluster<M>

export interface ClusterOptions {
  /** Edge of a cell in pixels of the screen. */
  gridSize: number
  /** With fewer markers in sight none are joined. */
  minClusterSize: number
  /** From this zoom on each marker stands alone. */
  maxZoom: number
  /** Up to this zoom markers out of sight take part, too. */
  minZoom: number
  enableBoundsClip: boolean
  /** The looks by the largest count that they serve. */
  clusterStyles: Record<string, ClusterStyle>
}

const look = (size: number, fontSize: number, bgColor: string): ClusterStyle => ({
  width: size,
  height: size,
  fontSize,
  color: '#fff',
  bgColor,
})

const EQUATOR = 40075016.686
/** Metres in one degree of latitude. */
const DEGREE = 111_320
/**
 * Cluster ids count up from here in each call. They stay apart from the markers' own ids as long
 * as those are below 10 000, as list indexes usually are.
 */
const FIRST_CLUSTER = 10_000

export interface CellSize {
  lat: number
  lng: number
  gridMeters: number
}

/**
 * Sums and box grow with each marker, so the mean and the bounds need no second pass over the
 * members.
 */
interface Group<M> {
  markers: M[]
  latitudes: number
  longitudes: number
  bounds: MapBounds
}

/** Joins the markers that share a cell of the screen: 40 customers of one street are one mark with their count. */
export class MarkerClusterer {
  readonly defaultStyles: Record<string, ClusterStyle> = {
    5: look(46, 14, '#ff6b6b'),
    10: look(52, 14, '#ff9f43'),
    20: look(56, 16, '#ee5a24'),
    50: look(60, 18, '#c44569'),
    100: look(70, 20, '#b71540'),
    default: look(46, 14, '#ff6b6b'),
  }
  readonly options: ClusterOptions

  constructor(options: Partial<ClusterOptions> = {}) {
    // A 0 counts as not given and yields the default, as || does. Clipping is on unless it is
    // explicitly false.
    this.options = {
      gridSize: options.gridSize || 60,
      minClusterSize: options.minClusterSize || 2,
      maxZoom: options.maxZoom || 15,
      minZoom: options.minZoom || 8,
      enableBoundsClip: options.enableBoundsClip !== false,
      clusterStyles: options.clusterStyles || this.defaultStyles,
    }
  }

  cluster<M extends MapMarker>(markers: readonly M[], zoom: number, bounds?: MapBounds): Clustered<M>[] {
    const { enableBoundsClip, maxZoom, minZoom, minClusterSize } = this.options
    if (!markers.length) return []
    if (zoom >= maxZoom) return markers.map(plain)
    // The comparison is strict: at zoom 8 with minZoom 8 nothing is clipped yet, at 9 markers
    // outside the bounds are dropped.
    const isClipped = enableBoundsClip && bounds && zoom > minZoom
    const taking = isClipped ? this.filterMarkersInBounds(markers, bounds) : markers
    if (taking.length < minClusterSize) return taking.map(plain)

    // One latitude serves the whole call, so all cells have one size and their keys can be
    // compared. Sizes taken per marker would give neighbours keys from different grids.
    const latitude = bounds ? (bounds.southwest.latitude + bounds.northeast.latitude) / 2 : markers[0]!.latitude
    const size = this.getGridSizeInDegree(zoom, latitude)
    const groups = new Map<string, Group<M>>()
    for (const marker of taking) {
      const key = this.getGridKey(marker, zoom, size)
      const group = groups.get(key)
      if (group) add(group, marker)
      else groups.set(key, begin(marker))
    }
    let clusters = 0
    // A Map keeps the order of insertion, so the result follows the first marker of each cell, and
    // cluster ids are given in that order.
    return [...groups.values()].flatMap((group): Clustered<M>[] => {
      if (group.markers.length === 1) return group.markers.map(plain)
      // The first selected marker of a group is put out on its own before the cluster and is still
      // counted in it: three markers with one selected give a single one and a 3.
      const selected = group.markers.find((marker) => marker.selected)
      return [...(selected ? [plain(selected)] : []), this.join(group, FIRST_CLUSTER + clusters++)]
    })
  }

  private join<M extends MapMarker>(
    { markers, latitudes, longitudes, bounds }: Group<M>,
    id: number,
  ): MarkerCluster<M> {
    const count = markers.length
    return {
      ...this.getClusterStyle(count),
      id,
      latitude: latitudes / count,
      longitude: longitudes / count,
      title: `${count}个`,
      isCluster: true,
      clusterCount: count,
      bounds,
      clusteredMarkers: markers,
    }
  }

  /** How large a cell is there, in degrees. */
  getGridSizeInDegree(zoom: number, latitude: number): CellSize {
    const cosine = Math.cos((latitude * Math.PI) / 180)
    // At zoom z the equator is 256 * 2^z pixels long, and a parallel is shorter by the cosine.
    // With 60 pixels, zoom 10 and latitude 30 this gives about 7,943 metres, or 0.0714° of
    // latitude and 0.0824° of longitude.
    const gridMeters = (this.options.gridSize * EQUATOR * cosine) / (256 * 2 ** zoom)
    return { lat: gridMeters / DEGREE, lng: gridMeters / (DEGREE * cosine), gridMeters }
  }

  getGridKey({ latitude, longitude }: Coordinates, _zoom: number, { lat, lng }: Pick<CellSize, 'lat' | 'lng'>): string {
    // Math.floor rounds down below zero as well, so the cells on both sides of 0° stay separate.
    // Two markers close together but on either side of a cell's edge get different keys and are
    // not joined.
    return `${Math.floor(latitude / lat)}_${Math.floor(longitude / lng)}`
  }

  getClusterStyle(count: number): ClusterStyle {
    const { clusterStyles } = this.options
    // Takes the smallest limit that still holds the count: 6 goes to 10 and is 52 wide. The key
    // "default" becomes NaN, fails the comparison and is left for counts above every limit, such
    // as 101.
    const limit = Object.keys(clusterStyles)
      .map(Number)
      .filter((most) => most >= count)
      .sort((one, other) => one - other)[0]
    return clusterStyles[limit ?? 'default'] ?? this.defaultStyles.default!
  }

  filterMarkersInBounds<M extends Coordinates>(markers: readonly M[], bounds?: MapBounds): readonly M[] {
    // Without bounds the very same array comes back, not a copy.
    return bounds ? markers.filter((marker) => isInside(marker, bounds)) : markers
  }

  /** The markers that one on the map stands for. */
  getClusterPoints<M extends MapMarker>(marker: M | Clustered<M>): readonly (M | Clustered<M>)[] {
    // A marker that was never clustered lacks isCluster and stands for itself, as does one marked
    // false.
    if (!('isCluster' in marker) || !marker.isCluster) return [marker]
    const { clusteredMarkers = [], bounds } = marker as Partial<MarkerCluster<M>>
    return this.filterMarkersInBounds(clusteredMarkers, bounds)
  }
}

/**
 * A shallow copy, so the caller's marker does not gain the isCluster field.
 */
const plain = <M extends MapMarker>(marker: M) => ({ ...marker, isCluster: false as const })

const isInside = ({ latitude, longitude }: Coordinates, { southwest, northeast }: MapBounds): boolean =>
  latitude >= southwest.latitude &&
  latitude <= northeast.latitude &&
  longitude >= southwest.longitude &&
  longitude <= northeast.longitude

function begin<M extends MapMarker>(marker: M): Group<M> {
  const { latitude, longitude } = marker
  // Each corner needs an object of its own, because add moves them separately; one shared point
  // would shrink the box to nothing.
  const point = () => ({ latitude, longitude })
  const bounds = { southwest: point(), northeast: point() }
  return { markers: [marker], latitudes: latitude, longitudes: longitude, bounds }
}

/**
 * Changes the group in place. The sums become a mean in join, where they are divided by the count:
 * 30.01, 30.01 and 30.011 give about 30.0103.
 */
function add<M extends MapMarker>(group: Group<M>, marker: M): void {
  const { latitude, longitude } = marker
  const { southwest, northeast } = group.bounds
  group.markers.push(marker)
  group.latitudes += latitude
  group.longitudes += longitude
  southwest.latitude = Math.min(southwest.latitude, latitude)
  southwest.longitude = Math.min(southwest.longitude, longitude)
  northeast.latitude = Math.max(northeast.latitude, latitude)
  northeast.longitude = Math.max(northeast.longitude, longitude)
}
