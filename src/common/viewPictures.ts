import { pictures } from '@/host'

const SAVE = '保存图片'

/** The small copy of a stored picture for lists and grids. */
export const thumbnail = (address: string, width = 140): string => `${address}?x-oss-process=image/resize,w_${width}`

/** Shows pictures over the whole screen; a long press offers to keep the one on show. */
export async function viewPictures(list: string[], current = 0): Promise<void> {
  let shown = current
  const chosen = await pictures.preview({ list, current, menu: [SAVE], onChange: (index) => (shown = index) })
  if (chosen === SAVE) await pictures.saveToAlbum(list[shown]!)
}
