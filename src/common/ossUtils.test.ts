import { expect, test, vi } from 'vitest'
import { install, type Cloud } from '@/host'
import { uploadImage, UploadRefusal } from './ossUtils'

test('what the server says against an upload reaches the user, a fault behind it does not', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const upload = vi.fn<Cloud['upload']>()
  install({ cloud: { upload } as Partial<Cloud> as Cloud })
  const send = () => uploadImage('blob:a', { compress: false })
  upload.mockRejectedValueOnce({ code: 'refused', message: '签名提交次数过多' })
  await expect(send()).rejects.toEqual(new UploadRefusal('签名提交次数过多'))
  upload.mockRejectedValueOnce({ message: 'request:fail' })
  await expect(send()).rejects.toBe('上传文件失败')
})
