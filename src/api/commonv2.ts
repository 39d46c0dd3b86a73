import { get, post } from '@/common/http'
import type { BarcodeGoods } from '@/records/goods'
import type { Scene } from '@/records/member'

/** What is known of a barcode. Nothing is no failure where it is `isOptional`. */
export const queryBarCode = (barcode: string, isOptional = false) =>
  get<Partial<BarcodeGoods>>('commonv2/query/queryBarCode', { barcode, ...(isOptional && { isOptional }) })

/** An invitation to the company, as a code to scan: for one person or for many. */
export const createSceneQrCode = (multiple: boolean) =>
  post<{ sceneId: string; scene: string; qrcode: string }>('commonv2/scene/createSceneQrCode', {
    scene: 'mbjoin',
    data: { multiple },
  })
export const getScene = (sceneId: string, scene: string) =>
  get<Scene>('commonv2/scene/getScene', { sceneId, scene, scaned: true })
export const updateScene = (sceneId: string, scene: 'pclogin' | 'local', data: object) =>
  post('commonv2/scene/updateScene', { sceneId, scene, state: 9, data })
