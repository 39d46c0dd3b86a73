import { config } from '@/common/config'

/** How the account pages present themselves. */
export const accountConfig = {
  appTitle: config.title,
  appSubTitle: config.about.slogan,
  isAdmin: false,
}
