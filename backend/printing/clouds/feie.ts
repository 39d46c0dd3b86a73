/*
 * Speaks to one maker's web interface on behalf of the printing code. The account stays in the
 * closure of feie, and the methods of the returned Maker all go through call, which signs the
 * request, posts it as a form and hands back the data of the answer.
 */
import { hash } from 'node:crypto'
import { refuse } from '../../refuse.ts'
import { entryOf } from '../../shared.ts'
import { alone, ask, declined, type CloudPrinter, type Maker } from './maker.ts'

const NAME = '飞鹅云'
const ADDRESS = 'https://api.feieyun.cn/Api/Open'
const PRINTS: Record<string, string> = { 'fe-tk': 'Open_printMsg', 'fe-tag': 'Open_printLabelMsg' }

/** These signs part the fields of a printer, and the printers. */
const plain = (text: string): string => text.replace(/[#\s]+/g, ' ').trim()

export function feie({ user, key, address }: { user: string; key: string; address: string }): Maker {
  // The signature covers user, key and the time in seconds, so the stime that is posted must be
  // the one that was hashed; the key itself is not posted.
  async function call(apiname: string, fields: Record<string, string>): Promise<any> {
    const stime = String(Math.floor(Date.now() / 1000))
    const sig = hash('sha1', user + key + stime)
    const body = new URLSearchParams({ user, stime, sig, apiname, ...fields })
    const { ret, msg, data } = await ask(NAME, `${address || ADDRESS}/`, { method: 'POST', body })
    if (ret !== 0) declined(NAME, msg)
    return data
  }

  const state = ({ deviceId }: CloudPrinter): Promise<string> =>
    call('Open_queryPrinterStatus', { sn: deviceId }).then(String)

  return {
    state,
    devices: (printer) => alone(printer, state(printer)),
    // An unknown template language is refused before anything is sent.
    async print({ deviceId }, { type, content }) {
      const apiname = entryOf(PRINTS, type) ?? refuse('请用飞鹅云打印模板')
      await call(apiname, { sn: deviceId, content, times: '1' })
    },
    async add({ deviceId, deviceKey, name }) {
      const printerContent = [deviceId, deviceKey, name].map(plain).join(' # ')
      // The call can succeed while the printer is listed under no with a reason. Object turns a
      // null answer into an empty one, which counts as success.
      const { no = [] } = Object(await call('Open_printerAddlist', { printerContent }))
      // Its answer quotes the line with the key before it says what is wrong.
      if (no.length) refuse(/错误[:：]\s*([^）)]+)/.exec(no[0])?.[1] ?? '打印机编号或密钥有误')
    },
    remove: ({ deviceId }) => call('Open_printerDelList', { snlist: deviceId }),
  }
}
