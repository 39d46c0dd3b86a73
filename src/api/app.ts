import { get } from '@/common/http'
import type { PermissionCode } from '@/common/permissions'
import type { AppConfig, AppShare } from '@/records/app'
import type { HomeData } from '@/records/home'

export const getAppConfig = () => get<AppConfig>('app/share/appConfig')
export const getAppShare = () => get<AppShare>('app/share/appShare')
export const getHome = () => get<HomeData<PermissionCode>>('app/mp/home')
