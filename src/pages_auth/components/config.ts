import { config } from '@/common/config'

interface AccountPagesConfig {
  appTitle: string
  appSubTitle: string
  /** Without the way to find a password again. */
  isAdmin: boolean
  /** Lets people leave the page that sets a password. */
  setPasswordAfterLogin?: { allowSkip: boolean }
}

/** How the account pages present themselves. */
export const accountConfig: AccountPagesConfig = {
  appTitle: config.title,
  appSubTitle: config.about.slogan,
  isAdmin: false,
}
