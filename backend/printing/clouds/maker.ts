import { Refusal, refuse } from '../../refuse.ts'

export interface CloudPrinter {
  type: string
  name: string
  deviceId: string
  deviceKey: string
}

/** What stands behind a printer: itself, or each printer on a box. */
export interface Device {
  name: string
  /** Comes back with the job. */
  deviceId: string
  isDefault: boolean
  port?: string
  /** In the maker's words. */
  status: string
}

export interface Picture {
  content: Buffer
  suffix: string
}

/** A page of a job: a picture, or commands in the language `type`. */
export interface Page {
  type: string
  content: string
  picture?: Picture
}

/** The cloud of a maker, spoken to with the operator's account. */
export interface Maker {
  devices(printer: CloudPrinter): Promise<Device[]>
  /** Whether the printer is on, in the maker's words; not all of them say so. */
  state?(printer: CloudPrinter): Promise<string>
  /** Ends when the maker has taken the page. Its id is unlike that of any other page. */
  print(printer: CloudPrinter, page: Page, id: string, port: string): Promise<void>
  /** Makers without these two learn the printer's key with every call. */
  add?(printer: CloudPrinter): Promise<void>
  remove?(printer: CloudPrinter): Promise<void>
}

const PATIENCE = 10_000
/** With these a call has not even left this machine. */
const NEVER_LEFT = [
  'ECONNREFUSED',
  'ENOTFOUND',
  'EAI_AGAIN',
  'EHOSTUNREACH',
  'ENETUNREACH',
  'ERR_INVALID_URL',
  'UND_ERR_CONNECT_TIMEOUT',
]

/** The code of a refusal after which nobody knows whether the maker has done what it was asked. */
export const UNSURE = 'unsure'

/** Never asks twice by itself: the first call may have printed. */
export async function ask(name: string, address: string, request: RequestInit = {}): Promise<Record<string, any>> {
  try {
    const reply = await fetch(address, { ...request, signal: AbortSignal.timeout(PATIENCE) })
    return Object(await reply.json())
  } catch (error) {
    const { name: kind, cause } = error as { name: string; cause?: { code?: string } }
    // Not the message: it may quote the address, and some makers take keys there.
    console.warn(`${name}没有可用的答复：${cause?.code ?? kind}`)
    const isSure = !request.body || NEVER_LEFT.includes(cause?.code ?? '')
    refuse(`暂时联系不上${name}，请稍后再试`, isSure ? undefined : UNSURE)
  }
}

/** Says no in the maker's own words. */
export function declined(name: string, text: unknown): never {
  refuse(String(text || `${name}没有接受，也没有说明原因`))
}

/** The printer itself, with its state as far as the maker tells it. */
export async function alone({ name, deviceId }: CloudPrinter, state: Promise<string>): Promise<Device[]> {
  const status = await state.catch((error: unknown) => {
    // Not knowing the state is no reason not to print.
    if (error instanceof Refusal) return error.message
    throw error
  })
  return [{ name, deviceId, isDefault: true, status }]
}
