import type { Crop, PickedPicture, Pictures } from '../contract'
import { messages } from '../messages/state'
import { takeBack } from '../pages/stack'

/** A file that lives as long as the page: an `img` shows it, `fetch` reads it, and it ends in its real name. */
export const localFile = (content: Blob, name: string): string =>
  `${URL.createObjectURL(content)}#/${encodeURIComponent(name)}`

const fileName = (path: string): string => decodeURIComponent(/#\/(.*)$/.exec(path)?.[1] ?? 'picture.png')

/** Puts a local file among the phone's downloads. */
export async function save(path: string): Promise<void> {
  const link = document.createElement('a')
  link.href = path
  link.download = fileName(path)
  link.click()
}

function loadImage(path: string): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image()
    image.crossOrigin = 'anonymous'
    image.onload = () => resolve(image)
    image.onerror = () => reject({ message: 'the picture cannot be loaded' })
    image.src = path
  })
}

function choose(count: number, camera: boolean): Promise<File[]> {
  // Later than five seconds after a tap the chooser neither opens nor fails.
  if (navigator.userActivation && !navigator.userActivation.isActive) {
    return Promise.reject({ message: 'chooseImage:fail needs a tap' })
  }
  return new Promise((resolve, reject) => {
    const input = document.createElement('input')
    input.type = 'file'
    input.accept = 'image/*'
    input.multiple = count > 1 && !camera
    if (camera) input.setAttribute('capture', 'environment')
    input.onchange = () => resolve([...(input.files ?? [])].slice(0, count))
    input.oncancel = () => reject({ message: 'chooseImage:fail cancel' })
    input.click()
  })
}

async function compress({ path, width = 1200, quality = 75 }: Parameters<Pictures['compress']>[0]): Promise<string> {
  const image = await loadImage(path)
  const scale = Math.min(1, width / image.naturalWidth)
  return redraw(path, image, { width: image.naturalWidth * scale, height: image.naturalHeight * scale, quality })
}

/** The middle of a picture in another size, as JPEG. */
async function redraw(path: string, image: HTMLImageElement, { width, height, quality }: Crop): Promise<string> {
  const canvas = document.createElement('canvas')
  canvas.width = Math.max(1, Math.round(width))
  canvas.height = Math.max(1, Math.round(height))
  const scale = Math.max(canvas.width / image.naturalWidth, canvas.height / image.naturalHeight)
  const [w, h] = [image.naturalWidth * scale, image.naturalHeight * scale]
  const pen = canvas.getContext('2d')!
  // White ground: a transparent signature stays readable in the dark style.
  pen.fillStyle = '#fff'
  pen.fillRect(0, 0, canvas.width, canvas.height)
  pen.drawImage(image, (canvas.width - w) / 2, (canvas.height - h) / 2, w, h)
  const content = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', quality / 100))
  if (!content) throw { message: 'the picture cannot be compressed' }
  return localFile(content, fileName(path).replace(/\.[^.]*$/, '') + '.jpg')
}

export const pictures: Pictures = {
  async pick({ count = 9, source = ['album', 'camera'], compressed = false, crop } = {}) {
    let camera = source.includes('camera')
    if (camera && source.includes('album')) {
      // Chrome on Android shows no camera in the chooser for pictures.
      const choice = await messages.choose(['拍照', '从相册选择'])
      if (!choice) throw { message: 'chooseImage:fail cancel' }
      camera = choice === '拍照'
    }
    const files = await choose(count, camera)
    return Promise.all(
      files.map(async (file): Promise<PickedPicture> => {
        const whole = { path: localFile(file, file.name), name: file.name, size: file.size, type: file.type }
        if (!compressed && !crop) return whole
        const path = crop
          ? await redraw(whole.path, await loadImage(whole.path), crop)
          : await compress({ path: whole.path })
        const { size, type } = await (await fetch(path)).blob()
        return { path, name: fileName(path), size, type }
      }),
    )
  },

  async preview({ list, current = 0, menu = [] }) {
    const { showImagePreview } = await import('./preview')
    return new Promise((resolve) => {
      let answer: string | undefined
      const onLongPress = async () => {
        if (!menu.length) return
        answer = await messages.choose(menu)
        if (answer) viewer.close()
      }
      const viewer = showImagePreview({
        ...{ onLongPress },
        images: list,
        startPosition: current,
        closeOnPopstate: false,
        onClose() {
          letGo()
          resolve(answer)
        },
      })
      const letGo = takeBack({ close: () => viewer.close() })
    })
  },

  compress,

  async info(path) {
    const image = await loadImage(path)
    return { width: image.naturalWidth, height: image.naturalHeight, source: image }
  },

  saveToAlbum: save,
}
