import { z } from 'zod'
import { action, refuse, type Context } from '../../../action.ts'
import { orderedGoods } from '../../../catalogue/orderText.ts'
import { pathOf } from '../../../files/accountFiles.ts'
import { FILE_PATH } from '../../../files/index.ts'
import { object, oneOf, text } from '../../../input.ts'
import { askService } from '../../../service.ts'

const MOST_TEXT = 5000
const answer = z.object({ text: z.string().max(MOST_TEXT) })

/** What stands on a picture that a member of the company has uploaded; nothing else is ever opened. */
async function readPicture({ db, company, account, operator, readOwn }: Context, address: string): Promise<string> {
  const path = pathOf(address)
  const file = db.one<{ type: string }>(
    `select type from file where path = :path and (company = :company or account = :account) and type like 'image/%'`,
    { path, company, account },
  )
  const picture = file && (await readOwn(FILE_PATH + path.split('/').map(encodeURIComponent).join('/')))
  if (!picture) refuse('图片有误，请重新上传', 'bad-data')
  if (!operator.orderReader) refuse('图片识别尚未开通：请管理员在 operator.json 的 orderReader 中填写服务地址')
  const request = { headers: { 'content-type': file.type }, body: new Uint8Array(picture) }
  const reply = await askService('orderReader', operator.orderReader, request, answer)
  if (!reply) refuse('图片识别失败，请稍后再试，或粘贴文本')
  return reply.text.trim() || refuse('图片中没有找到文字，请换一张，或粘贴文本')
}

/** Goods and quantities of an order that a customer has written; `goods_id` only where there is no doubt. */
export const parseOrder = action({
  access: 'member',
  input: object({ type: oneOf(['text', 'image']), content: text(MOST_TEXT) }),
  before: async (context, { type, content }) =>
    orderedGoods(context.db, context.company, type === 'image' ? await readPicture(context, content) : content),
  run: (_context, _input, goods) => ({ goods }),
})
