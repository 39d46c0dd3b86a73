import { action } from '../../action.ts'

/** The operator's part of the app's settings. */
export const appConfig = action({
  access: 'none',
  run: ({ operator: { telephone, icp, helpUrl, officeUrl, android, ios, map } }) => ({
    telephone,
    icp,
    helpUrl,
    officeUrl,
    download: { android: android.homeUrl, ios: ios.homeUrl },
    ...(map && { map }),
  }),
})

/** Pictures for the contact page, and where the app can be had. */
export const appShare = action({
  access: 'none',
  run: ({ operator: { bgImage, serviceCodeUrl, starCodeUrl, android, ios, harmonyos } }) => ({
    bgImage,
    serviceCodeUrl,
    starCodeUrl,
    android: { active: !!android.downloadUrl, ...android },
    ios: { active: !!ios.homeUrl, ...ios },
    harmonyos: { active: !!harmonyos.downloadUrl, ...harmonyos },
  }),
})
