import { hash } from 'node:crypto'
import { refuse } from '../../refuse.ts'
import { alone, ask, declined, type Maker, type Page } from './maker.ts'

const NAME = '映美云'
const ADDRESS = 'https://mcp.jolimark.com/mcp/v3'
/** Its answers when a token has ended before its time. */
const ENDED = [10102, 10103]
const MARGIN = 300_000

interface Token {
  token: string
  ends: number
}
/** By address and account. The maker counts how many are asked for, so whoever needs one at the same time shares it. */
const tokens = new Map<string, Promise<Token>>()

interface Account {
  appId: string
  appKey: string
  address: string
}

async function askToken({ appId, appKey, address }: Account): Promise<Token> {
  const fields = { app_id: appId, sign_type: 'MD5', time_stamp: String(Math.floor(Date.now() / 1000)) }
  const signed = Object.entries(fields).map(([name, value]) => `${name}=${value}`)
  const sign = hash('md5', `${signed.join('&')}&key=${appKey}`).toUpperCase()
  const reply = await ask(NAME, `${address}/sys/GetAccessToken?${new URLSearchParams({ ...fields, sign })}`)
  const { access_token: token, expires_in } = Object(reply.return_data)
  if (!token) declined(NAME, reply.return_msg)
  return { token, ends: Date.now() + Number(expires_in) * 1000 - MARGIN }
}

/** `ended` is one that the maker takes no longer. */
async function tokenOf(account: Account, ended = ''): Promise<string> {
  const name = `${account.address} ${account.appId}`
  for (;;) {
    const last = tokens.get(name)
    const known = await last?.catch(() => undefined) // told to whoever has asked
    if (known && known.token !== ended && known.ends > Date.now()) return known.token
    // Else somebody has asked in the meantime.
    if (tokens.get(name) === last) break
  }
  const asked = askToken(account)
  tokens.set(name, asked)
  return (await asked).token
}

/** How each kind of page is handed over. */
function jobOf({ type, content, picture }: Page): [path: string, fields: Record<string, string>] {
  if (picture) {
    return ['sys/PrintFile', { file_type: picture.suffix.slice(1), bill_content: picture.content.toString('base64') }]
  }
  if (type === 'esc') return ['sys/PrintEsc', { bill_content: content }]
  // The page fills the paper. A job doesn't say how wide that is: what fits the narrow roll fits the others.
  if (type === 'ym-html') return ['sys/PrintHtmlCode', { bill_content: content, paper_type: '1', paper_width: '58' }]
  refuse('映美云打印机不支持标签指令，请用映美云、ESC小票或标准单模板')
}

export function yingmei({ appId, appKey, address }: Account): Maker {
  const account = { appId, appKey, address: address || ADDRESS }

  async function call(
    method: 'GET' | 'POST',
    path: string,
    fields: Record<string, string>,
    ended?: string,
  ): Promise<void> {
    const token = await tokenOf(account, ended)
    const body = new URLSearchParams({ app_id: appId, access_token: token, ...fields })
    const { return_code, return_msg } =
      method === 'POST'
        ? await ask(NAME, `${account.address}/${path}`, { method, body })
        : await ask(NAME, `${account.address}/${path}?${body}`)
    if (!ended && ENDED.includes(Number(return_code))) return call(method, path, fields, token)
    if (return_code !== 0) declined(NAME, return_msg)
  }

  return {
    devices: (printer) =>
      alone(
        printer,
        call('GET', 'sys/QueryPrinterStatus', { device_id: printer.deviceId }).then(() => ''),
      ),
    async print({ deviceId }, page, id) {
      const [path, fields] = jobOf(page)
      await call('POST', path, { device_ids: deviceId, cus_orderid: id, copies: '1', time_out: '600', ...fields })
    },
    add: ({ deviceId, deviceKey }) => call('POST', 'sys/BindPrinter', { device_codes: `${deviceId}#${deviceKey}` }),
    remove: ({ deviceId }) => call('POST', 'sys/UnBindPrinter', { device_id: deviceId }),
  }
}
