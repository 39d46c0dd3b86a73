import { place } from '@/host'
import type { AddressForm } from '@/records/shop'

type Spot = Pick<AddressForm, 'location' | 'locaname' | 'address'>

/** What a form says of the place. The map tells where it is, not always what it is called. */
export const placeText = ({ location, locaname }: Pick<Spot, 'location' | 'locaname'>): string =>
  locaname || (location.length ? '已定位' : '')

/** Where somebody is, from the map. The address that he has typed goes along: the map knows no better one. */
export async function pickPlace({ location, locaname, address }: Spot): Promise<Spot> {
  const [longitude, latitude] = location.map(Number)
  const known = { name: locaname, address, ...(longitude && latitude && { longitude, latitude }) }
  const picked = await place.choose(known)
  return {
    location: [picked.longitude, picked.latitude],
    locaname: picked.name,
    address: picked.address || address,
  }
}
