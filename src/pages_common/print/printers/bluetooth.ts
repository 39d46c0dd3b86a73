import { common } from '@/common/common'
import { log } from '@/common/log'
import { ble, device, messages, storage, type BleDevice, type Failure } from '@/host'

/** Where a printer takes its bytes. The stored names are spelled as phones have kept them. */
export interface BluetoothServiceInfo {
  deviceId: string
  writeServiceId: string
  writeCharaterId: string
  writeCharacter: boolean
  notifyServiceId: string
  notifyCharaterId: string
  notifyCharacter: boolean
  readServiceId: string
  readCharaterId: string
  readCharacter: boolean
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

const SERVICES = '__bluetooth_services'
const SMALLEST = 20
const GONE = '设备已断开，请重新连接～'
/** How often one piece may be refused in a row. */
const PATIENCE = 5
const CODES: Record<string | number, string> = { 10012: '连接超时', 10011: '配对设备需要配对码' }

const codeOf = (failure: unknown) => (failure as Failure)?.code
const isAndroid = () => device.info().osName === 'android'
const wait = common.promiseDelay

/** The phone's Bluetooth with its one link to a printer. */
export const bluetooth = {
  isAvailable: false,
  /** A printer is linked, and known where it takes its bytes. */
  isConnected: false,
  deviceId: '',
  serviceInfo: undefined as BluetoothServiceInfo | undefined,
  serviceMap: (storage.get(SERVICES) || {}) as Record<string, BluetoothServiceInfo>,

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
      if (!bluetooth.serviceMap[deviceId]) remember(deviceId, await bluetooth.getDeviceServiceInfo(deviceId))
      bluetooth.serviceInfo = bluetooth.serviceMap[deviceId]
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
    Object.assign(bluetooth, { deviceId: '', serviceInfo: undefined, isConnected: false })
    await ble.disconnect(deviceId).catch((failure: unknown) => log('warn', '[BluetoothEx] closeBLEConnection', failure))
  },

  /** Looks where a linked printer takes its bytes. */
  async getDeviceServiceInfo(deviceId: string): Promise<BluetoothServiceInfo> {
    const services = await patiently(() => ble.services(deviceId))
    if (!services.length) throw new Error('获取蓝牙设备服务信息失败')
    await wait(1000)
    const info = { deviceId } as BluetoothServiceInfo
    for (const serviceId of services) {
      for (const found of await ble.characteristics(deviceId, serviceId).catch(() => [])) {
        for (const role of ['notify', 'read', 'write'] as const) {
          if (!found[role] || info[`${role}Character`]) continue
          info[`${role}ServiceId`] = serviceId
          info[`${role}CharaterId`] = found.uuid
          info[`${role}Character`] = true
        }
      }
    }
    if (info.notifyCharacter && info.readCharacter && info.writeCharacter) return info
    throw new Error('获取蓝牙设备特征信息失败')
  },

  /** Ends when the printer has taken all bytes; what stops it on the way is a failure. */
  async send(bytes: ArrayLike<number>, { mtuSize = SMALLEST, onProgress = () => {} }: SendOptions = {}): Promise<void> {
    onProgress({ message: '准备打印～' })
    if (!bluetooth.isConnected) {
      onProgress({ message: '连接设备中～' })
      await bluetooth.connect(bluetooth.deviceId)
    }
    if (isAndroid()) await wait(1000)
    onProgress({ message: '正在发送数据～' })
    await write(Uint8Array.from(bytes), Math.max(mtuSize, SMALLEST), onProgress)
  },

  /** The next link looks for everything anew. */
  clearCache(): void {
    bluetooth.serviceMap = {}
    storage.remove(SERVICES)
    Object.assign(bluetooth, { serviceInfo: undefined, isConnected: false })
  },
}

function remember(deviceId: string, info: BluetoothServiceInfo | undefined): void {
  if (info) bluetooth.serviceMap[deviceId] = info
  else delete bluetooth.serviceMap[deviceId]
  storage.set(SERVICES, bluetooth.serviceMap)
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
async function patiently(ask: () => Promise<string[]>): Promise<string[]> {
  for (let tries = 0; ; tries++) {
    const answer = await ask().catch(() => [])
    if (answer.length || tries === 5) return answer
    await wait(1000)
  }
}

async function write(bytes: Uint8Array, size: number, onProgress: (progress: Progress) => void): Promise<void> {
  const pieces = Math.ceil(bytes.length / size)
  const pause = isAndroid() ? 20 : 0
  for (let piece = 0; piece < pieces; piece++) {
    await writePiece(bytes.slice(piece * size, (piece + 1) * size), pause)
    const percent = Math.round((100 * piece) / pieces)
    onProgress({ message: `已发送${percent}%`, percent })
  }
}

async function writePiece(bytes: Uint8Array, pause: number): Promise<void> {
  for (let refused = 0; refused <= PATIENCE; refused++) {
    const { isConnected, serviceInfo, deviceId } = bluetooth
    if (!isConnected || !serviceInfo) throw new Error(GONE)
    try {
      await ble.write({
        deviceId,
        serviceId: serviceInfo.writeServiceId,
        characteristicId: serviceInfo.writeCharaterId,
        bytes,
        response: !isAndroid(),
      })
      if (pause) await wait(pause)
      return
    } catch (failure) {
      const code = Number(codeOf(failure))
      const isGone = code === 10004 || code === 1500103
      // What the printer offered before it went may not be there when it comes back.
      if (isGone) remember(deviceId, undefined)
      if (isGone || code === 10006 || code === 1509003) {
        bluetooth.isConnected = false
        throw new Error(GONE, { cause: failure })
      }
      if (pause) await wait(pause)
    }
  }
  bluetooth.isConnected = false
  throw new Error('数据传输异常，请重试～')
}
