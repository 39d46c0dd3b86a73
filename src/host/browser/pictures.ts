import type { PickedPicture, Pictures } from '../contract'
import { messages } from '../messages/state'
import { takeBack } from '../pages/stack'
import type { Point, Size } from './cropping'
import { device } from './device'
import { showFullScreen } from './fullScreen'
import { openSheetFor } from './shareSheet'

type Part = Point & Size

const CANCELLED = { message: 'chooseImage:fail cancel' }

/** A file that lives as long as the page: an `img` shows it, `fetch` reads it, and it ends in its real name. */
export const localFile = (content: Blob, name: string): string =>
  `${URL.createObjectURL(content)}#/${encodeURIComponent(name)}`

export function fileName(path: string): string {
  // A picture may be its own address, a million characters long: no pattern looks through that in time.
  const address = path.split('?')[0]!
  return decodeURIComponent(address.slice(address.lastIndexOf('/') + 1)) || 'picture.png'
}

/** Puts a local file among the phone's downloads. */
export async function save(path: string): Promise<void> {
  const link = document.createElement('a')
  link.href = path
  link.download = fileName(path)
  link.click()
}

/** iPhones keep downloads among the files: only their share sheet puts a picture into the album. */
async function saveToAlbum(path: string): Promise<boolean> {
  const isPhone = device.info().osName === 'ios'
  if (isPhone && (await openSheetFor(path, fileName(path)))) return false
  await save(path)
  if (isPhone) messages.toast('图片已保存到“文件”')
  return !isPhone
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
    input.oncancel = () => reject(CANCELLED)
    input.click()
  })
}

const picked = (content: Blob, name: string): PickedPicture => ({
  path: localFile(content, name),
  name,
  size: content.size,
  type: content.type,
})

interface Drawing {
  name: string
  /** Never enlarged beyond the picture's own size. */
  width?: number
  quality?: number
  part?: Part
}

/** Draws a picture, or a part of it, as a JPEG file. */
async function draw(image: HTMLImageElement, { name, width = 1200, quality = 75, part }: Drawing) {
  const from = part ?? { x: 0, y: 0, width: image.naturalWidth, height: image.naturalHeight }
  const scale = Math.min(1, width / from.width)
  const canvas = document.createElement('canvas')
  canvas.width = Math.max(1, Math.round(from.width * scale))
  canvas.height = Math.max(1, Math.round(from.height * scale))
  const pen = canvas.getContext('2d')!
  // White ground: a transparent signature stays readable in the dark style.
  pen.fillStyle = '#fff'
  pen.fillRect(0, 0, canvas.width, canvas.height)
  pen.drawImage(image, from.x, from.y, from.width, from.height, 0, 0, canvas.width, canvas.height)
  const content = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', quality / 100))
  if (!content) throw { message: 'the picture cannot be compressed' }
  return picked(content, name.replace(/\.[^.]*$/, '') + '.jpg')
}

/** The part that the user puts under the frame; nothing when he cancels. */
async function choosePart(image: HTMLImageElement, shape: Size): Promise<Part | undefined> {
  const { default: Cropper } = await import('./Cropper.vue')
  return showFullScreen<Part>(Cropper, (onDone) => ({ image, shape, onDone }))
}

export const pictures: Pictures = {
  async pick({ count = 9, source = ['album', 'camera'], compressed = false, crop, onChosen } = {}) {
    let camera = source.includes('camera')
    if (camera && source.includes('album')) {
      // Chrome on Android shows no camera in the chooser for pictures.
      const choice = await messages.choose(['拍照', '从相册选择'])
      if (!choice) throw CANCELLED
      camera = choice === '拍照'
    }
    const chosen: PickedPicture[] = []
    const files = await choose(count, camera)
    if (!crop) onChosen?.()
    for (const file of files) {
      const original = picked(file, file.name)
      const image = compressed || crop ? await loadImage(original.path).catch(() => undefined) : undefined
      // What the browser cannot draw goes on as it is: whoever takes it says what is wrong with it.
      if (!image) chosen.push(original)
      else if (!crop) chosen.push(await draw(image, { name: file.name }))
      else {
        const part = await choosePart(image, crop)
        if (file === files.at(-1)) onChosen?.()
        if (part) chosen.push(await draw(image, { ...crop, name: file.name, part }))
      }
    }
    if (!chosen.length) throw CANCELLED
    return chosen
  },

  async preview({ list, current = 0, menu = [], onChange }) {
    const { showImagePreview } = await import('./preview')
    return new Promise((resolve) => {
      let answer: string | undefined
      const onLongPress = async () => {
        if (!menu.length) return
        answer = await messages.choose(menu)
        if (answer) viewer.close()
      }
      // The browser's own menu for pictures would lie over ours.
      const ownMenu = (event: Event) => event.preventDefault()
      if (menu.length) document.addEventListener('contextmenu', ownMenu)
      const viewer = showImagePreview({
        ...{ onLongPress },
        className: menu.length ? 'has-own-menu' : '',
        images: list,
        startPosition: current,
        closeOnPopstate: false,
        onChange,
        onClose() {
          letGo()
          document.removeEventListener('contextmenu', ownMenu)
          resolve(answer)
        },
      })
      const letGo = takeBack({ close: () => viewer.close() })
    })
  },

  compress: async ({ path, ...wanted }) =>
    (await draw(await loadImage(path), { ...wanted, name: fileName(path) })).path,

  async info(path) {
    const image = await loadImage(path)
    return { width: image.naturalWidth, height: image.naturalHeight, source: image }
  },

  saveToAlbum,
}
