import { pictures, share, type Failure } from '@/host'
import { log } from './log'

/** What can be done with a picture on show. */
const ACTIONS: Record<string, (address: string) => Promise<unknown>> = {
  发送给朋友: share.picture,
  保存图片: pictures.saveToAlbum,
}

/** The small copy of a stored picture for lists and grids. */
export const thumbnail = (address: string, width = 140): string => `${address}?x-oss-process=image/resize,w_${width}`

/** Shows pictures over the whole screen; a long press offers to send or keep the one on show. */
export async function viewPictures(list: string[], current = 0): Promise<void> {
  let shown = current
  const menu = Object.keys(ACTIONS)
  const chosen = await pictures.preview({ list, current, menu, onChange: (index) => (shown = index) })
  if (chosen) await ACTIONS[chosen]!(list[shown]!).catch((failure: Failure) => log('info', chosen, failure))
}
