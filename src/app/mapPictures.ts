import { maps } from '@/host'
import { appStore } from '@/store'

/** The operator says what maps are drawn with. Without a connection what he said before still holds. */
export const installMapPictures = (): void =>
  maps.setPictures(async () => {
    await appStore.dispatch('app/loadAppConfig').catch(() => {})
    return appStore.appConfig.map
  })
