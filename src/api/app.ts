import { get } from '@/common/http'
import type { HomeData } from '@/records/home'

export const getAppConfig = () => get<object>('app/share/appConfig')
export const getHome = () => get<HomeData>('app/mp/home')
