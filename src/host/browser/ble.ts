import type { Ble, BleDevice, Failure } from '../contract'
import { storage } from './storage'

// The browser's Bluetooth, as far as a printer needs it: the standard types don't know it yet.
interface Characteristic {
  uuid: string
  properties: { notify: boolean; indicate: boolean; read: boolean; write: boolean; writeWithoutResponse: boolean }
  writeValueWithResponse(bytes: BufferSource): Promise<void>
  writeValueWithoutResponse(bytes: BufferSource): Promise<void>
}
interface Service {
  uuid: string
  getCharacteristics(): Promise<Characteristic[]>
}
interface Device extends EventTarget {
  id: string
  name?: string
  gatt: {
    connected: boolean
    connect(): Promise<unknown>
    disconnect(): void
    getPrimaryServices(): Promise<Service[]>
  }
}
interface Radio extends EventTarget {
  getAvailability(): Promise<boolean>
  requestDevice(options: object): Promise<Device>
}
const radio = () => (navigator as Navigator & { bluetooth?: Radio }).bluetooth

/** Only services that were named beforehand can be used: those of receipt printers, and what tells about the device. */
const SERVICES = [
  0x18f0,
  0xff00,
  0xffe0,
  0xfff0,
  0xae30,
  'e7810a71-73ae-499d-8c15-faa9aef0c3f2',
  '49535343-fe7d-4ae5-8fa9-9fafd205e455',
  0x180a,
]
const NAMES = '__ble_names'
/** How long a printer may take over one piece, in ms. */
const LONGEST = 15_000

const devices = new Map<string, Device>()
/** What a linked device offers, by its ids; a new link has new ones. */
const offers = new Map<string, Map<string, Characteristic>>()
const seen = new Map<string, BleDevice>()
let linked = (_: { deviceId: string; connected: boolean }): void => {}
let found = (_: BleDevice[]): void => {}
let isChoosing = false

const failure = (message: string, code?: string | number): Failure => ({ message, code })
const NONE = failure('当前环境不支持蓝牙', 'none')
const LOST = failure('the link is lost', 10006)
const key = (serviceId: string, uuid: string) => `${serviceId} ${uuid}`

/** Lets the user choose a printer; one that is known already is asked for by its name. */
async function choose(name?: string): Promise<Device> {
  if (!radio()) throw NONE
  const wanted = name ? { filters: [{ name }] } : { acceptAllDevices: true }
  try {
    return await radio()!.requestDevice({ ...wanted, optionalServices: SERVICES })
  } catch (error) {
    const { name: kind, message } = error as Error
    if (kind === 'NotFoundError') throw failure('requestDevice:fail cancel')
    if (kind === 'SecurityError') throw failure('请再点一次')
    throw failure(message)
  }
}

function keep(deviceId: string, device: Device): void {
  if (devices.get(deviceId) === device) return
  devices.set(deviceId, device)
  device.addEventListener('gattserverdisconnected', () => {
    offers.delete(deviceId)
    linked({ deviceId, connected: false })
  })
}

const connected = (deviceId: string): Device => {
  const device = devices.get(deviceId)
  if (!device?.gatt.connected) throw LOST
  return device
}

/** A printer that is switched off in the middle may leave the browser waiting for ever. */
async function whileLinked(device: Device, run: () => Promise<void>): Promise<void> {
  const done = new AbortController()
  let timer: ReturnType<typeof setTimeout> | undefined
  const broken = new Promise<never>((_, reject) => {
    const lose = () => reject(LOST)
    device.addEventListener('gattserverdisconnected', lose, { signal: done.signal })
    timer = setTimeout(() => {
      device.gatt.disconnect()
      lose()
    }, LONGEST)
  })
  try {
    await Promise.race([run(), broken])
  } finally {
    clearTimeout(timer)
    done.abort()
  }
}

async function offersOf(deviceId: string): Promise<Map<string, Characteristic>> {
  const device = connected(deviceId)
  const known = offers.get(deviceId)
  if (known) return known
  const all = new Map<string, Characteristic>()
  // A device without any of the named services is answered with a failure.
  const services = await device.gatt.getPrimaryServices().catch((): Service[] => [])
  for (const service of services) {
    const characteristics = await service.getCharacteristics().catch((): Characteristic[] => [])
    for (const characteristic of characteristics) all.set(key(service.uuid, characteristic.uuid), characteristic)
  }
  if (all.size && device.gatt.connected) offers.set(deviceId, all)
  return all
}

/** Printers over the browser's own Bluetooth. It forgets its devices with every reload, so their names are kept. */
export const ble: Ble = {
  async open() {
    if (!radio()) throw NONE
  },
  state: async () => ({ available: !!(await radio()?.getAvailability()), discovering: isChoosing }),
  onState(listener) {
    radio()?.addEventListener('availabilitychanged', async () => listener(await ble.state()))
  },

  async startScan() {
    isChoosing = true
    try {
      const device = await choose()
      keep(device.id, device)
      storage.set(NAMES, { ...storage.get<object | ''>(NAMES), [device.id]: device.name })
      seen.set(device.id, { deviceId: device.id, name: device.name })
      found([...seen.values()])
    } finally {
      isChoosing = false
    }
  },
  // The chooser is the browser's: it closes when the user has answered it.
  stopScan: async () => {},
  onFound: (listener) => void (found = listener),
  found: async () => [...seen.values()],

  async connect(deviceId, { timeout = 5000 } = {}) {
    const device = devices.get(deviceId) ?? (await choose((storage.get(NAMES) || {})[deviceId]))
    keep(deviceId, device)
    if (device.gatt.connected) return
    let timer: ReturnType<typeof setTimeout> | undefined
    const late = new Promise<never>((_, reject) => {
      timer = setTimeout(() => {
        device.gatt.disconnect()
        reject(failure('the device does not answer', 10012))
      }, timeout)
    })
    try {
      await Promise.race([device.gatt.connect(), late])
    } catch (error) {
      const { code, message } = error as Failure
      if (code === 10012) throw error
      // A browser loses sight of what was off for a while, and only its own list looks around.
      if (message.includes('no longer in range')) {
        devices.delete(deviceId)
        return await ble.connect(deviceId, { timeout })
      }
      // What the browser says is English and names no cause.
      throw failure('连接失败，请检查打印机是否已打开并在附近')
    } finally {
      clearTimeout(timer)
    }
    linked({ deviceId, connected: true })
  },
  disconnect: async (deviceId) => devices.get(deviceId)?.gatt.disconnect(),
  onLink: (listener) => void (linked = listener),

  services: async (deviceId) => [
    ...new Set([...(await offersOf(deviceId)).keys()].map((place) => place.split(' ')[0]!)),
  ],
  characteristics: async (deviceId, serviceId) =>
    [...(await offersOf(deviceId))]
      .filter(([place]) => place.startsWith(key(serviceId, '')))
      .map(([, { uuid, properties }]) => ({
        uuid,
        notify: properties.notify || properties.indicate,
        read: properties.read,
        write: properties.write || properties.writeWithoutResponse,
      })),

  async write({ deviceId, serviceId, characteristicId, bytes, response }) {
    const characteristic = (await offersOf(deviceId)).get(key(serviceId, characteristicId))
    if (!characteristic) throw failure('the service has gone', 10004)
    const { write, writeWithoutResponse } = characteristic.properties
    const confirmed = write && (response || !writeWithoutResponse)
    try {
      const way = confirmed ? 'writeValueWithResponse' : 'writeValueWithoutResponse'
      await whileLinked(connected(deviceId), () => characteristic[way](bytes as BufferSource))
    } catch (error) {
      if (error === LOST) throw LOST
      connected(deviceId)
      const { name, message } = error as Error
      if (name !== 'InvalidStateError') throw failure(message)
      // The printer has renewed what it offers, and the link goes on.
      offers.delete(deviceId)
      throw failure(message, 10004)
    }
  },
}
