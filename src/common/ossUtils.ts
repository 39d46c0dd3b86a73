import { cloud, messages, pictures, type Failure } from '@/host'
import { common } from './common'

/** What the server itself says against an upload, for the user to read. */
export class UploadRefusal extends Error {}

/** Uploads a local file; without a name it lies under the month's temporary folder. */
export async function upFileToCloud({ filePath, fileName = '' }: { filePath: string; fileName?: string }) {
  const suffix = common.getFileSuffix(common.getFileName(filePath)).slice(1) || 'png'
  const cloudPath = fileName || `temp-cloud-file/${common.formatDate(Date.now(), 'YYYYMM')}/${common.guid()}.${suffix}`
  messages.loading('正在上传', true)
  try {
    return await cloud.upload({ path: filePath, cloudPath })
  } catch (error) {
    console.error('upload', error)
    const { code, message } = error as Failure
    if (code === 'refused') throw new UploadRefusal(message)
    throw '上传文件失败'
  } finally {
    messages.endLoading()
  }
}

interface UploadOptions {
  fileName?: string
  compress?: boolean
  quality?: number
  width?: number
}

/** Uploads a picture, made smaller first. One that lies on a server already stays where it is. */
export async function uploadImage(
  path: string,
  { fileName = '', compress = true, quality = 75, width = 1200 }: UploadOptions = {},
): Promise<string> {
  if (path.startsWith('http')) return path
  let filePath = path
  if (compress) {
    messages.loading('正在压缩', true)
    try {
      filePath = await pictures.compress({ path, quality, width })
    } catch (error) {
      console.error('compress', error)
      throw '压缩图片失败'
    } finally {
      messages.endLoading()
    }
  }
  return (await upFileToCloud({ filePath, fileName })).fileID
}
