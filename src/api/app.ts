import { get, type ApiReply } from '@/common/http'
import type { PermissionCode } from '@/common/permissions'
import type { AppConfig, AppShare } from '@/records/app'
import type { HomeData } from '@/records/home'

export const getAppConfig = () => get<AppConfig>('app/share/appConfig')
export const getAppShare = () => get<AppShare>('app/share/appShare')

type Home = HomeData<PermissionCode>

/** The server has put the home page's data beside the app: that answers the first time. */
export async function getHome(): Promise<Pick<ApiReply<Home>, 'data'>> {
  const early = document.getElementById('home')
  if (!early) return get<Home>('app/mp/home')
  early.remove()
  return { data: JSON.parse(early.textContent!) }
}
