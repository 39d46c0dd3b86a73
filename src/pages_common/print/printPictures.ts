import { pictures } from '@/host'
import type { PictureReader } from '@/paper/raster'

/** Reads pictures for the printer with the browser's own canvas. */
export const printPictures: PictureReader = {
  async info(path) {
    const { width, height } = await pictures.info(path)
    return { path, width, height }
  },
  async pixels({ path, width, height }) {
    const { source } = await pictures.info(path)
    const canvas = document.createElement('canvas')
    Object.assign(canvas, { width, height })
    const pen = canvas.getContext('2d')!
    // What is clear would come out black.
    pen.fillStyle = '#fff'
    pen.fillRect(0, 0, width, height)
    pen.drawImage(source, 0, 0, width, height)
    return pen.getImageData(0, 0, width, height).data
  },
}
