/*
 * Checks the way from customers to marks on the map, and the timed moves of the map. Grouping is
 * tested through a real MapContextEx, so its own options apply, among them a maxZoom of 16 where a
 * bare MarkerClusterer has 15. The map is a mock that answers at once, shared by the tests and
 * cleared before each move is counted. Time is faked for each test, so the pauses of a move pass
 * without real waiting.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { MapBounds, MapView } from '@/host'
import { kilometres } from './kilometres'
import { MapContextEx } from './MapContextEx'
import { markOf, storeMarkers } from './markers'
import { MarkerClusterer, type MapMarker, type MarkerCluster } from './MarkerClusterer'

const at = (latitude: number, longitude: number, more: object = {}) => ({ id: 0, latitude, longitude, ...more })
/**
 * All of them lie on one spot and therefore in one cell at any zoom; the ids run from 0.
 */
const many = (count: number, latitude = 30.01, longitude = 120.01) =>
  Array.from({ length: count }, (_, id) => ({ id, latitude, longitude }))
const view: MapBounds = {
  southwest: { latitude: 29.9, longitude: 119.9 },
  northeast: { latitude: 30.1, longitude: 120.1 },
}
const map = { moveTo: vi.fn<MapView['moveTo']>(async () => {}) }
const context = new MapContextEx(map)
const cluster: typeof context.clusterMarkers = (...given) => context.clusterMarkers(...given)

test('a cell is as large on the screen at every latitude', () => {
  const clusterer = new MarkerClusterer()
  const { lat, lng, gridMeters } = clusterer.getGridSizeInDegree(10, 30)
  expect([lat.toFixed(6), lng.toFixed(6), Math.round(gridMeters / 10)]).toEqual(['0.071358', '0.082397', 794])
  const north = clusterer.getGridSizeInDegree(10, 50)
  // The cosine cancels out for the longitude, so its degrees stay equal, while the cell covers
  // fewer degrees of latitude further north.
  expect(north.lng).toBeCloseTo(lng, 10)
  expect(north.lat).toBeLessThan(lat)
})

/** What comes out: a count for each group, "·" for each marker that stands alone. */
const shape = (markers: readonly MapMarker[], zoom: number, bounds?: MapBounds) =>
  cluster(markers, zoom, bounds)
    .map((one) => (one.isCluster ? one.clusterCount : '·'))
    .join(' ')

/**
 * Exactly the northeast corner of the view, to show that the comparison includes the border.
 */
const edge = at(30.1, 120.1)
const outside = at(31, 121)
// At zoom 12 a cell here is about 0.018° of latitude high, so 30.01 and 30.08 fall into different
// ones. The order of the expected marks counts, too: a group stands where its first marker stood
// in the list.
test.each([
  ['nothing', [], 12, view, ''],
  ['two in one cell', many(2), 12, view, '2'],
  ['two in two cells', [...many(1), ...many(1, 30.08)], 12, view, '· ·'],
  ['near enough to tell them apart', many(3), 16, view, '· · ·'],
  ['one in sight and others outside', [...many(1), outside, outside], 12, view, '·'],
  ['the edge belongs to the view', [edge, edge], 12, view, '2'],
  ['without a known view', [outside, outside, ...many(1)], 12, undefined, '2 ·'],
  ['from far away all take part', [outside, ...many(2)], 8, view, '· 2'],
  ['the chosen one also stands alone', [...many(2), at(30.01, 120.01, { selected: true })], 12, view, '· 3'],
])('%s', (_, markers, zoom, bounds, expected) => expect(shape(markers, zoom, bounds)).toBe(expected))

test('a group lies in the middle of its members and knows them', () => {
  const [first, second, third] = cluster(
    [...many(2), at(30.011, 120.01), ...many(2, 30.05), ...many(2, 30.09)],
    12,
    view,
  ) as MarkerCluster[]
  // The three groups lie 0.04° apart, more than two cells. 30.011 shares the cell of 30.01, moves
  // the northeast corner up and pulls the mean a third of the way.
  expect(first).toMatchObject({ id: 10_000, title: '3个', width: 46, bounds: { northeast: { latitude: 30.011 } } })
  expect(first!.latitude).toBeCloseTo((30.01 * 2 + 30.011) / 3, 10)
  expect([second!.id, third!.id]).toEqual([10_001, 10_002])
  expect(new MarkerClusterer().getClusterPoints(first!)).toHaveLength(3)
  expect(new MarkerClusterer().getClusterPoints(edge)).toEqual([edge])
})

// Both sides of a limit: 5 and 100 still belong to their own style, 6 moves on to the next, and
// 101 falls back to the default.
test.each([
  [5, 46],
  [6, 52],
  [100, 70],
  [101, 46],
])('a group of %d is drawn %d px wide', (count, width) =>
  expect(new MarkerClusterer().getClusterStyle(count).width).toBe(width),
)

test('customers without a place have no marker, and the others keep their place in the list', () => {
  const location = { latitude: 30, longitude: 120, name: '', address: '' }
  // One has an empty location and one a longitude of 0, which counts as unknown. The id that
  // remains is 1, the index in the full list and not in the filtered one.
  const stores = [
    { _id: 'a', name: '甲', location: '' as const },
    { _id: 'b', name: '乙', location },
    { _id: 'c', name: '丙', location: { ...location, longitude: 0 } },
  ]
  const markers = storeMarkers(stores, 'b')
  expect(markers).toEqual([{ id: 1, title: '乙', latitude: 30, longitude: 120, selected: true }])
  const names = [13, 14].map((zoom) => markOf({ ...markers[0]!, isCluster: false }, zoom).text)
  expect(names).toEqual(['', '乙'])
})

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

// Distance, the scales set in order, and the pauses in ms. The rows stand for a direct move and
// two with zooms: 60 km waits twice a third of 1200.
test.each([
  [4.9, [], [500]],
  [60, [8, 14], [400, 400]],
  [500, [5, 14], [500, 500]],
])('a move over %d km', async (distance, zooms, waits) => {
  vi.spyOn(console, 'info').mockImplementation(() => {})
  map.moveTo.mockClear()
  const setScale = vi.fn()
  const from = { latitude: 30, longitude: 120 }
  // Due north a degree is about 111.32 km, so the distance turns into latitude by one division.
  const target = { latitude: 30 + distance / 111.32, longitude: 120 }
  expect(kilometres(from, target)).toBeCloseTo(distance, 0)
  let isThere = false
  // Not awaited, because the pauses end only when the test itself moves the clock on.
  void new MapContextEx(map, { setScale }).smoothMoveToLocation(from, target).then(() => (isThere = true))
  const total = waits.reduce((sum, wait) => sum + wait)
  await vi.advanceTimersByTimeAsync(total - 1)
  // One millisecond before the end the map has been moved, exactly once, but the promise is still
  // open.
  expect([isThere, map.moveTo.mock.calls]).toEqual([false, [[target]]])
  await vi.advanceTimersByTimeAsync(1)
  expect([isThere, setScale.mock.calls.flat()]).toEqual([true, zooms])
})
