import type { MapPictures, Maps } from '../contract'

let find: () => Promise<MapPictures | undefined> = async () => undefined

/** What draws a map is large and comes with the first one. */
export const maps: Maps = {
  setPictures: (ask) => void (find = ask),
  async open(element, options) {
    const pictures = find()
    const { openMap } = await import('./map/leaflet')
    return openMap(element, options, pictures)
  },
}
