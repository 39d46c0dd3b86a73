import { action } from '../../action.ts'

/** Nothing gives out coupons. */
export const listCoupon = action({ access: 'login', run: () => [] })
