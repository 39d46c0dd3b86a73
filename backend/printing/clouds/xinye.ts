/*
 * Talks to a maker whose printers are addressed one by one, without ports. State, printing, adding
 * and removing are all signed JSON posts through `call`, which refuses unless `code` is 0 and
 * otherwise hands back `data`.
 */
import { hash } from 'node:crypto'
import { refuse } from '../../refuse.ts'
import { entryOf } from '../../shared.ts'
import { alone, ask, declined, type CloudPrinter, type Maker } from './maker.ts'

const NAME = '芯烨云'
const ADDRESS = 'https://open.xpyun.net/api/openapi/xprinter'
const PRINTS: Record<string, string> = { 'xh-tk': 'print', 'xh-tag': 'printLabel' }
/**
 * Indexed by the maker's number: 1 gives 在线, and a number beyond the list ends as an empty state.
 */
const STATES = ['离线', '在线', '在线，状态异常']
/** What its lists of failures say by number only. */
const KNOWN = '1011'

export function xinye({ user, key, address }: { user: string; key: string; address: string }): Maker {
  async function call(path: string, fields: object): Promise<any> {
    // Signed and sent along: the maker needs the same seconds to work out the signature.
    const timestamp = String(Math.floor(Date.now() / 1000))
    const sign = hash('sha1', user + key + timestamp)
    const { code, msg, data } = await ask(NAME, `${address || ADDRESS}/${path}`, {
      method: 'POST',
      headers: { 'content-type': 'application/json;charset=UTF-8' },
      body: JSON.stringify({ user, timestamp, sign, debug: '0', ...fields }),
    })
    if (code !== 0) declined(NAME, msg)
    return data
  }

  const state = async ({ deviceId }: CloudPrinter): Promise<string> =>
    STATES[await call('queryPrinterStatus', { sn: deviceId })] ?? ''

  return {
    state,
    devices: (printer) => alone(printer, state(printer)),
    async print({ deviceId }, { type, content }) {
      const path = entryOf(PRINTS, type) ?? refuse('请用芯烨云打印模板')
      const text = Buffer.from(content, 'base64').toString()
      await call(path, { sn: deviceId, content: text, copies: 1, voice: 2 })
    },
    async add({ deviceId, name }) {
      // Code 0 doesn't mean added, so the list of failures has to be read. "7:1011" ends with
      // KNOWN, and the words 打印机已存在 make addToCloud remove the printer and add it again.
      const { fail = [], failMsg = [] } = Object(await call('addPrinters', { items: [{ sn: deviceId, name }] }))
      if (fail.length) refuse(String(failMsg[0]).endsWith(KNOWN) ? '打印机已存在' : '打印机编号有误')
    },
    remove: ({ deviceId }) => call('delPrinters', { snlist: [deviceId] }),
  }
}
