/*
 * Runs a small HTTP server on this machine that answers in the forms of four cloud makers, so that
 * calls to them can be tried without a printer. The first part of the path picks the maker, query
 * and body are merged into one set of fields, and the maker's function checks the account before
 * it acts. All four share `printed` and `known`, so what one call leaves is seen by the next.
 * `stop` has to be called at the end, or the open server keeps the process alive.
 */
import { createHash } from 'node:crypto'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'

/**
 * `to` is the printer's number; the rest keeps the maker's own field names.
 */
export interface Printed {
  to: string
  [field: string]: unknown
}

const digest = (kind: string, text: string) => createHash(kind).update(text).digest('hex')

/**
 * Plays the four makers: takes what is signed with the account user/key in the maker's form, and keeps what it prints. The
 * printer "odd" is unknown to it, "slow" prints and never answers.
 */
export async function playMakers() {
  const printed: Printed[] = []
  /** The printers that have been added: their keys, or names where the maker asks for no key. */
  const known = new Map<string, string>()
  let tokens = 0

  /** Prints, or says why not. */
  function print(to: unknown, job: Record<string, unknown>): string {
    if (to === 'odd') return '打印机编号不存在'
    // Noted before the answer is held back: "slow" has printed, though its caller never learns it.
    printed.push({ to: String(to), ...job })
    return to === 'slow' ? 'silence' : ''
  }

  const makers: Record<string, (path: string, fields: Record<string, any>, key: string | null) => object | 'silence'> =
    {
      feie(path, { user, stime, sig, apiname, ...fields }) {
        // An empty message means success: `ret` 0 and "ok".
        const answer = (msg: string, data: unknown = null) => ({ ret: msg ? 1001 : 0, msg: msg || 'ok', data })
        if (path !== '' || sig !== digest('sha1', `${user}key${stime}`)) return answer('验证失败')
        if (apiname === 'Open_queryPrinterStatus') return answer('', '离线。')
        if (apiname === 'Open_printerDelList') return answer(known.delete(fields.snlist) ? '' : '编号错误')
        if (apiname === 'Open_printerAddlist') {
          const [sn, key] = fields.printerContent.split(' # ')
          // A known number or a wrong key still answers `ret` 0, with the fault in `no`: a new "7
          // # wrong" comes back there with 识别码不正确.
          const fault = known.has(sn) ? '已被添加过' : key === 'right' ? '' : '识别码不正确'
          if (!fault) known.set(sn, key)
          return answer('', { ok: [], no: fault ? [`${fields.printerContent} （错误：${fault}）`] : [] })
        }
        const fault = print(fields.sn, { apiname, ...fields })
        // Has to come before `answer`, which would take the word for an error message.
        return fault === 'silence' ? fault : answer(fault)
      },
      xinye(path, { user, timestamp, sign, ...fields }) {
        const answer = (msg: string, data: unknown = null) => ({ code: msg ? 1001 : 0, msg: msg || 'ok', data })
        if (sign !== digest('sha1', `${user}key${timestamp}`)) return answer('签名错误')
        if (path === 'queryPrinterStatus') return answer('', 1)
        if (path === 'delPrinters') return answer(known.delete(fields.snlist[0]) ? '' : '打印机编号和用户不匹配')
        if (path === 'addPrinters') {
          const [{ sn, name }] = fields.items
          const isKnown = known.has(sn)
          if (!isKnown) known.set(sn, name)
          // The reason is given by number: adding "7" twice answers code 0 with failMsg "7:1011",
          // which xinye.ts reads by its ending.
          return answer(
            '',
            isKnown ? { fail: [sn], failMsg: [`${sn}:1011`] } : { success: [sn], fail: [], failMsg: [] },
          )
        }
        const fault = print(fields.sn, { path, ...fields })
        return fault === 'silence' ? fault : answer(fault)
      },
      lianke(path, fields, key) {
        const answer = (msg: string, data: unknown = null) => ({ code: msg ? 1001 : 200, msg: msg || 'ok', data })
        if (key !== 'key' || fields.deviceKey !== 'right') return answer('密钥有误')
        if (path === 'external_api/printer_list') {
          // Port 0 is falsy, so code that tests a port for truth would lose the first printer.
          const row = [
            { driver_name: 'GP-80', port: 0 },
            { driver_name: 'LQ-630', port: 1 },
          ]
          return answer('', { row })
        }
        const fault = print(fields.deviceId, fields)
        return fault === 'silence' ? fault : answer(fault)
      },
      yingmei(path, { access_token, ...fields }) {
        const answer = (code: number, return_msg = '', return_data: unknown = null) => ({
          return_code: code,
          return_msg,
          return_data,
        })
        if (path === 'sys/GetAccessToken') {
          const signed = `app_id=user&sign_type=MD5&time_stamp=${fields.time_stamp}&key=key`
          if (fields.sign !== digest('md5', signed).toUpperCase()) return answer(10001, '签名错误')
          // Counts up with each request: "token 1" is refused below as ended, which makes
          // yingmei.ts ask again and get "token 2".
          return answer(0, '', { access_token: `token ${++tokens}`, expires_in: 7200 })
        }
        // The first token has been taken back before its time.
        if (access_token !== 'token 2') return answer(10102, 'token已过期')
        if (path === 'sys/UnBindPrinter') return answer(known.delete(fields.device_id) ? 0 : 20002, '打印机未绑定')
        if (path === 'sys/BindPrinter') {
          const [number, key] = fields.device_codes.split('#')
          if (known.has(number)) return answer(20003, '打印机已绑定')
          known.set(number, key)
          return answer(0)
        }
        const fault = print(fields.device_ids, { path, ...fields })
        return fault === 'silence' ? fault : answer(fault ? 20001 : 0, fault)
      },
    }

  const server = createServer(async (incoming, reply) => {
    const url = new URL(incoming.url!, 'http://maker')
    // The path begins with a slash, so the first piece is empty. "/feie" leaves nothing after the
    // maker, and feie expects just that: "".
    const [, maker, ...path] = url.pathname.split('/')
    const chunks: Buffer[] = []
    for await (const chunk of incoming) chunks.push(chunk)
    const headers = new Headers(incoming.headers as Record<string, string>)
    // A Response can parse JSON as well as both kinds of form, files included.
    const body = new Response(Buffer.concat(chunks), { headers })
    const fields: Record<string, any> = Object.fromEntries(url.searchParams)
    if (headers.get('content-type')?.includes('json')) Object.assign(fields, await body.json())
    else if (incoming.method === 'POST') Object.assign(fields, Object.fromEntries(await body.formData()))
    const answer = makers[maker!]!(path.join('/'), fields, headers.get('apikey'))
    // Cutting the connection makes the caller's fetch fail without waiting for its timeout. If it
    // had sent a body, `ask` refuses with UNSURE.
    if (answer === 'silence') incoming.socket.destroy()
    else reply.end(JSON.stringify(answer))
  })
  // Port 0 lets the system choose a free one, which `address` can read once the server listens.
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening))
  const address = (maker: string) => `http://127.0.0.1:${(server.address() as AddressInfo).port}/${maker}`

  return {
    printed,
    known,
    /** For operator.json. */
    clouds: {
      feie: { user: 'user', key: 'key', address: address('feie') },
      xinye: { user: 'user', key: 'key', address: address('xinye') },
      lianke: { key: 'key', address: address('lianke') },
      yingmei: { appId: 'user', appKey: 'key', address: address('yingmei') },
    },
    stop: () => server.close(),
  }
}
