/** Why goods come back, by their `reason_type`. */
export const REFUND_REASONS = [
  { value: 10, name: '产品损坏' },
  { value: 11, name: '质量问题' },
  { value: 12, name: '发错产品' },
  { value: 99, name: '其他' },
] as const
