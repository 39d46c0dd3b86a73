import { common } from '@/common/common'
import { log } from '@/common/log'
import { ble, device, messages, type BleDevice, type Failure } from '@/host'

/** Where a printer takes its bytes. */
interface Inlet {
  serviceId: string
  characteristicId: string
}
export interface Progress {
  message: string
  percent?: number
}
interface SendOptions {
  /** How many bytes go at once. */
  mtuSize?: number
  onProgress?(progress: Progress): void
}

const SMALLEST = 20
const GONE = '设备已断开，请重新连接～'
/** The link is lost, or the service has gone. */
const LOST = [10006, 1509003, 10004, 1500103]
/** How often one piece may be refused in a row. */
const PATIENCE = 5
const CODES: Record<string | number, string> = { 10012: '连接超时', 10011: '配对设备需要配对码' }

const codeOf = (failure: unknown) => (failure as Failure)?.code
/** Only iPhones let a printer confirm each piece. All others pause between two, and hear at once when the link breaks. */
const confirmsAll = () => device.info().osName === 'ios'
const wait = common.promiseDelay

/** The phone's Bluetooth with its one link to a printer. */
export const bluetooth = {
  isAvailable: false,
  /** A printer is linked, and known where it takes its bytes. */
  isConnected: false,
  deviceId: '',
  inlet: undefined as Inlet | undefined,

  async openAdapter(): Promise<void> {
    if (bluetooth.isAvailable) return
    try {
      await ble.open()
    } catch (failure) {
      if (codeOf(failure) === 'none') throw new Error('当前环境不支持蓝牙', { cause: failure })
      if (codeOf(failure) !== 10010 && codeOf(failure) !== -1) {
        throw new Error('蓝牙初始化失败，请打开蓝牙', { cause: failure })
      }
    }
    listen()
    bluetooth.isAvailable = (await ble.state()).available
    if (!bluetooth.isAvailable) throw new Error('本机蓝牙不可用')
  },

  /** Tells of devices nearby for some seconds. */
  async startScan(onFound: (devices: BleDevice[]) => void): Promise<void> {
    await bluetooth.openAdapter()
    ble.onFound(onFound)
    await ble.startScan()
    setTimeout(async () => onFound(await ble.found()), 2000)
    setTimeout(bluetooth.stopScan, 6000)
  },
  stopScan: (): Promise<void> => ble.stopScan(),

  async connect(deviceId: string): Promise<void> {
    await bluetooth.openAdapter()
    if (bluetooth.isConnected && bluetooth.deviceId === deviceId) return
    messages.loading('连接设备中～')
    try {
      if (bluetooth.isConnected) {
        await bluetooth.disconnect()
        await wait(500)
      }
      bluetooth.deviceId = deviceId
      await link(deviceId)
      // Looked for with each link: a printer that was off may offer something else.
      bluetooth.inlet = await findInlet(deviceId)
      bluetooth.isConnected = true
    } catch (failure) {
      bluetooth.isConnected = false
      throw failure
    } finally {
      messages.endLoading()
    }
  },
  async disconnect(): Promise<void> {
    const { deviceId } = bluetooth
    Object.assign(bluetooth, { deviceId: '', inlet: undefined, isConnected: false })
    await ble.disconnect(deviceId).catch((failure: unknown) => log('warn', '[BluetoothEx] closeBLEConnection', failure))
  },

  /** Ends when the printer has taken all bytes; what stops it on the way is a failure. */
  async send(bytes: ArrayLike<number>, { mtuSize = SMALLEST, onProgress = () => {} }: SendOptions = {}): Promise<void> {
    const { deviceId } = bluetooth
    const all = Uint8Array.from(bytes)
    const size = Math.max(mtuSize, SMALLEST)
    onProgress({ message: '准备打印～' })
    if (!confirmsAll()) await wait(1000)
    onProgress({ message: '正在发送数据～' })
    for (let sent = 0; sent < all.length; sent += size) {
      const piece = all.slice(sent, sent + size)
      const isLast = sent + size >= all.length
      try {
        await write(piece, isLast)
      } catch (failure) {
        // With nothing on paper yet it may begin anew: the printer was off since, or offers something else by now.
        if (sent || (failure as Error).message !== GONE) throw failure
        await bluetooth.connect(deviceId)
        await write(piece, isLast)
      }
      const percent = Math.round((100 * sent) / all.length)
      onProgress({ message: `已发送${percent}%`, percent })
    }
  },
}

let isListening = false
function listen(): void {
  if (isListening) return
  isListening = true
  ble.onState(({ available }) => {
    bluetooth.isAvailable = available
    if (!available) bluetooth.isConnected = false
  })
  ble.onLink(({ deviceId, connected }) => {
    if (deviceId === bluetooth.deviceId && !connected) bluetooth.isConnected = false
  })
}

async function link(deviceId: string): Promise<void> {
  try {
    await ble.connect(deviceId, { timeout: 5000 })
  } catch (failure) {
    const code = codeOf(failure)
    if (code === -1 || code === 10010) return
    throw CODES[code!] ? new Error(CODES[code!], { cause: failure }) : failure
  }
}

/** A device that has just been linked may need some seconds before it tells what it offers. */
async function findInlet(deviceId: string): Promise<Inlet> {
  let services: string[] = []
  for (let tries = 0; tries < 6; tries++) {
    if (tries) await wait(1000)
    services = await ble.services(deviceId).catch(() => [])
    for (const serviceId of services) {
      const offered = await ble.characteristics(deviceId, serviceId).catch(() => [])
      const inlet = offered.find((item) => item.write)
      if (inlet) return { serviceId, characteristicId: inlet.uuid }
    }
  }
  throw new Error(services.length ? '获取蓝牙设备特征信息失败' : '获取蓝牙设备服务信息失败')
}

/** The last piece is always confirmed: the link to a printer that was switched off seems to live for some seconds. */
async function write(bytes: Uint8Array, isLast: boolean): Promise<void> {
  const pause = confirmsAll() ? 0 : 20
  const response = isLast || !pause
  for (let refused = 0; refused <= PATIENCE; refused++) {
    const { isConnected, inlet, deviceId } = bluetooth
    if (!isConnected || !inlet) throw new Error(GONE)
    const failure = await ble.write({ deviceId, ...inlet, bytes, response }).then(
      () => undefined,
      (reason: Failure) => reason,
    )
    if (failure && LOST.includes(Number(failure.code))) {
      bluetooth.isConnected = false
      throw new Error(GONE, { cause: failure })
    }
    if (pause) await wait(pause)
    if (!failure) return
  }
  bluetooth.isConnected = false
  throw new Error('数据传输异常，请重试～')
}
