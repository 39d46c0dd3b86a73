import { existsSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import sharp from 'sharp'

const SETTINGS = {
  openShops: true,
  banner: [{ img: 'banner.png', title: '春季订货会', url: '/pages_mine/about/contact' }],
  notices: [
    { text: '这里是演示商户，数据可以随意修改' },
    { text: '第一次使用？看看 Quovix 能做什么', url: '/pages_mine/about/about' },
  ],
}

/** An example of what the operator can set: open shops, a banner and two notices on the home page. */
export async function writeOperator(folder: string): Promise<void> {
  const file = join(folder, 'operator.json')
  if (existsSync(file)) return
  await sharp(fileURLToPath(new URL('banner.svg', import.meta.url)))
    .png({ palette: true })
    .toFile(join(folder, 'banner.png'))
  writeFileSync(file, JSON.stringify(SETTINGS, null, 2) + '\n')
}
