import type { Context } from '../action.ts'
import { openBitmap } from '../files/kinds.ts'
import { FILE_PATH, FILE_PREFIX } from '../envelope.ts'
import { refuse } from '../refuse.ts'
import type { PictureReader } from '../shared.ts'

type Surroundings = Pick<Context, 'origin' | 'readOwn'>

/** A picture that this server has drawn or keeps. Nothing is fetched from elsewhere. */
export async function readPicture(address: string, { origin, readOwn }: Surroundings): Promise<Buffer | undefined> {
  const path = address.replace(FILE_PREFIX, FILE_PATH).replace(`${origin}/`, '/')
  return path.startsWith('/') ? readOwn(path) : undefined
}

/** The pictures in documents, for templates that are laid out here. */
export function ownPictures(surroundings: Surroundings): PictureReader {
  const read = async (address: string) => {
    // Codes lie in the document itself.
    const [, code] = /^data:image\/[a-z+]+;base64,(.*)$/s.exec(address) ?? []
    const content = code ? Buffer.from(code, 'base64') : await readPicture(address, surroundings)
    return openBitmap(content ?? refuse('单据中的图片无法打印'))
  }
  return {
    async info(path) {
      const { width, height } = await (await read(path)).metadata()
      return { path, width, height }
    },
    async pixels({ path, width, height }) {
      const picture = (await read(path)).resize(width, height, { fit: 'fill' })
      // What is clear would come out black.
      return picture.flatten({ background: 'white' }).ensureAlpha().toColourspace('srgb').raw().toBuffer()
    },
  }
}
