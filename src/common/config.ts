import { routes } from './routes'

const started = Date.now()
const host = globalThis.location?.origin ?? ''

/** The settings of the app. Values of hosts, ids and store links are the operator's. */
export const config = {
  /** Logs every reply and shows request failures whole. */
  debug: false,
  title: 'Quovix',
  description: '一部手机，管好进销存',
  version: '2.0.25',
  route: {
    index: routes.app.home,
    home: routes.app.home,
    error: routes.app.error,
    register: routes.company.register,
  },
  about: {
    appName: 'Quovix进销存',
    logo: '/static/logo.svg',
    company: 'Brenmark',
    slogan: '一部手机，管好进销存',
    icp: '',
  },
  agreements: {
    serviceUrl: `${host}/qv-app/service-agreement.html?t=${started}`,
    privacyUrl: `${host}/qv-app/privacy-agreement.html?t=${started}`,
  },
  download: { ios: '', android: '' },
  /** Where others open the documents that are shared with them. */
  shareBaseUrl: host,
  /** Open without a login. */
  user_auth_excludes: [
    'pages_auth/*',
    'pages_mine/installapp/*',
    'pages_mine/about/*',
    'pages_mine/invite/*',
    'pages_common/webview/*',
    'pages_shops/*',
    'pages_shared/store-bill',
  ],
  /** Open to a user who belongs to no company. */
  tenant_auth_excludes: ['pages/mine/company-register', 'pages_mine/userinfo/*', 'pages_mine/about/*'],
  weixin: { appid: '', shareAppId: '', shareProgramType: 0 },
  cloud: { main: 'tessel', baseUrl: '/static/' },
  /**
   * Whoever opens the app can read this key: without one each recognition gets a token of its own from the backend,
   * and with it the address.
   */
  speech: { key: '', url: 'wss://dashscope.aliyuncs.com/api-ws/v1/inference/' },
  android: { appId: '' },
  ios: { appId: '' },
  harmony: { appId: '' },
  rootStyle: undefined as Record<string, string> | undefined,
}
