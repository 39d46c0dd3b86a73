/** How a customer was reached. */
export const visitTypes = [
  { value: 1, name: '上 门', label: '上门', icon: 'visit-checkin' },
  { value: 2, name: '致 电', label: '致电', icon: 'phone' },
  { value: 3, name: '微 信', label: '微信', icon: 'wechatfriend' },
] as const

export const visitType = (value?: number) => visitTypes.find((type) => type.value === value) ?? visitTypes[0]
