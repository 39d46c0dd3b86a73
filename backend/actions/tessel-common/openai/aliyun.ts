import { z } from 'zod'
import { action, refuse } from '../../../action.ts'
import type { Operator } from '../../../operator/index.ts'
import { askService } from '../../../service.ts'
import { config } from '../../../shared.ts'

const TOKENS = 'https://dashscope.aliyuncs.com/api/v1/tokens'
/** In seconds: longer than anybody speaks. */
const LIFETIME = 600
const answer = z.object({ token: z.string().min(1) })

async function askToken({ key, tokenUrl }: Operator['speech']): Promise<string> {
  if (!key) refuse('语音识别尚未开通：请管理员在 operator.json 的 speech.key 中填写密钥')
  const address = new URL(tokenUrl || TOKENS)
  address.searchParams.set('expire_in_seconds', String(LIFETIME))
  const reply = await askService('speech', address, { headers: { authorization: `Bearer ${key}` } }, answer)
  return reply?.token ?? refuse('暂时联系不上语音识别服务，请稍后再试')
}

/** Phones speak to the service themselves, with a token that soon ends: the key stays here. */
export const getApiTempToken = action({
  access: 'member',
  before: ({ operator }) => askToken(operator.speech),
  run: ({ operator }, _, token) => ({ token, apiKey: '', url: operator.speech.url || config.speech.url }),
})
