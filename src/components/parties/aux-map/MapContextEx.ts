/*
 * Groups map markers for display and moves the map to a place in a way that suits the distance.
 * Marker grouping goes straight to one MarkerClusterer that lives as long as the context. A move
 * measures the distance, takes the first row of a table whose limit lies above it, and then runs
 * zoom, move and zoom as timed steps. The zoom itself is left to a callback from outside.
 */
import { log } from '@/common/log'
import type { Coordinates, MapBounds, MapView } from '@/host'
import { kilometres } from './kilometres'
import { MarkerClusterer, type Clustered, type MapMarker } from './MarkerClusterer'

interface MoveStrategy {
  type: string
  /** Up to this many kilometres. */
  below: number
  zoomOut?: number
  zoomIn?: number
  duration: number
  description: string
}

/**
 * Sorted by rising limit, because the first match wins: 60 km passes over 5 and 50 and takes the
 * row below 200. Infinity in the last row gives every finite distance a match.
 */
const MOVES: MoveStrategy[] = [
  { type: 'direct', below: 5, duration: 500, description: '直接移动' },
  { type: 'zoom-out-mid', below: 50, zoomOut: 10, zoomIn: 14, duration: 800, description: '中等距离移动' },
  { type: 'zoom-out-far', below: 200, zoomOut: 8, zoomIn: 14, duration: 1200, description: '远距离移动' },
  { type: 'zoom-out-max', below: Infinity, zoomOut: 5, zoomIn: 14, duration: 1500, description: '超远距离移动' },
]

const pause = (ms: number) => new Promise((done) => setTimeout(done, ms))

/** The map with what customers on it need: joined markers, and moves whose way one can follow. */
export class MapContextEx {
  private readonly clusterer = new MarkerClusterer({ gridSize: 60, minClusterSize: 2, maxZoom: 16, minZoom: 8 })
  readonly setScale: (zoom: number) => void

  constructor(
    readonly map: Pick<MapView, 'moveTo'>,
    options: { setScale?: (zoom: number) => void } = {},
  ) {
    // Without a callback the moves run with the same pauses, and no scale is changed.
    this.setScale = options.setScale ?? (() => {})
  }

  clusterMarkers<M extends MapMarker>(markers: readonly M[], zoom: number, bounds?: MapBounds): Clustered<M>[] {
    return this.clusterer.cluster(markers, zoom, bounds)
  }

  async moveToLocation({ success, ...place }: Coordinates & { success?: () => void }): Promise<void> {
    await this.map.moveTo(place)
    success?.()
  }

  /** Far places are reached by way of a smaller scale, so that one sees where the map goes. */
  async smoothMoveToLocation(from: Coordinates, target: Coordinates): Promise<void> {
    const distance = kilometres(from, target)
    const { zoomOut, zoomIn, duration, description } = MOVES.find(({ below }) => distance < below)!
    log('info', 'map', `${distance.toFixed(2)}km ${description}`)
    const { latitude, longitude } = target
    // The direct row carries no zooms, so a move of 4.9 km leaves the scale alone and just waits
    // its 500 ms.
    if (!zoomOut || !zoomIn) {
      await this.moveToLocation({ latitude, longitude })
      await pause(duration)
      return
    }
    this.setScale(zoomOut)
    // Each pause is a third of the duration: at 60 km that is 400 ms after zooming out and 400 ms
    // after zooming in.
    await pause(duration / 3)
    await this.moveToLocation({ latitude, longitude })
    this.setScale(zoomIn)
    await pause(duration / 3)
  }
}
