/** Where the phone keeps whose session this is and which company he works for. */
export const SESSION_KEYS = {
  user: 'uni-id-userInfo',
  company: 'uni-id-company-id',
  companyInfo: 'uni-id-company-info',
} as const
