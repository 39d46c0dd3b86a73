import { common } from '@/common/common'
import { place, type Failure } from '@/host'
import type { VisitLocation } from '@/records/bizLog'

/** How a customer was reached. */
export const visitTypes = [
  { value: 1, name: '上 门', label: '上门', icon: 'visit-checkin' },
  { value: 2, name: '致 电', label: '致电', icon: 'phone' },
  { value: 3, name: '微 信', label: '微信', icon: 'wechatfriend' },
] as const

export const visitType = (value?: number) => visitTypes.find((type) => type.value === value) ?? visitTypes[0]

/** Shows on the phone's map where a visit was entered. */
export function showPlace(location: VisitLocation | '' | undefined): void {
  if (!location || !location.longitude) return
  const { longitude, latitude, locaname: name, address } = location
  place
    .show({ longitude: Number(longitude), latitude: Number(latitude), name, address })
    .catch((failure: Failure) => common.alert(failure.message || JSON.stringify(failure)))
}
