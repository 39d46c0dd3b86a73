import type { CDPSession, Page } from '@playwright/test'
import { findChromium } from '../build/chromium.ts'

const uuid = (short: string) => `0000${short}-0000-1000-8000-00805f9b34fb`
const address = '09:09:09:09:09:09'

/** A browser on a desk knows Bluetooth only when asked to. */
export const launchOptions = { executablePath: findChromium(), args: ['--enable-blink-features=WebBluetooth'] }

/** A receipt printer beside the phone, reached through the browser's own Bluetooth. It keeps what it gets. */
export async function printerNear(page: Page, name: string) {
  // These commands are too new for the types.
  const speak = (session: CDPSession) => session as unknown as Speaker
  const radio = speak(await page.context().browser()!.newBrowserCDPSession())
  const chooser = speak(await page.context().newCDPSession(page))
  const paper: Buffer[] = []
  const printer = {
    /** How many of the next writes fail. */
    refusing: 0,
    /** After how many pieces the link breaks. */
    dropsAfter: Infinity,
  }
  /** The ids of the services that it offers. */
  const offered: string[] = []

  async function switchOn() {
    offered.length = 0
    await radio.send('BluetoothEmulation.disable').catch(() => {})
    await radio.send('BluetoothEmulation.enable', { state: 'powered-on', leSupported: true })
    const device = { address, name, manufacturerData: [], knownServiceUuids: [uuid('18f0')] }
    await radio.send('BluetoothEmulation.simulatePreconnectedPeripheral', device)
  }
  await switchOn()
  page.on('domcontentloaded', switchOn) // a reload takes the radio along

  async function offer() {
    const service = { address, serviceUuid: uuid('18f0') }
    const { serviceId } = await radio.send('BluetoothEmulation.addService', service)
    offered.push(serviceId)
    // Cheap ones take writes and tell nothing.
    const characteristic = { serviceId, characteristicUuid: uuid('2af1'), properties: { write: true } }
    await radio.send('BluetoothEmulation.addCharacteristic', characteristic)
  }
  radio.on('BluetoothEmulation.gattOperationReceived', async ({ type }) => {
    if (type === 'discovery' && !offered.length) await offer()
    await radio.send('BluetoothEmulation.simulateGATTOperationResponse', { address, type, code: 0 })
  })
  radio.on('BluetoothEmulation.characteristicOperationReceived', async ({ characteristicId, type, data }) => {
    const drops = paper.length >= printer.dropsAfter
    const code = drops || printer.refusing > 0 ? 1 : 0
    if (!code) paper.push(Buffer.from(data, 'base64'))
    else if (!drops) printer.refusing--
    const answer = { characteristicId, type, code }
    await radio.send('BluetoothEmulation.simulateCharacteristicOperationResponse', answer)
    if (!drops) return
    printer.dropsAfter = Infinity
    offered.length = 0
    await radio.send('BluetoothEmulation.simulateGATTDisconnection', { address })
  })
  await chooser.send('DeviceAccess.enable')
  const answered = new Set<string>()
  chooser.on('DeviceAccess.deviceRequestPrompted', async ({ id, devices }) => {
    if (!devices.length || answered.has(id)) return // it asks again whenever its list changes
    answered.add(id)
    await chooser.send('DeviceAccess.selectPrompt', { id, deviceId: devices[0].id })
  })

  return Object.assign(printer, {
    /** Offers the same anew over the same link. */
    async renew() {
      for (const serviceId of offered.splice(0)) await radio.send('BluetoothEmulation.removeService', { serviceId })
      await offer()
    },
    /** How many bytes came at once. */
    pieces: () => paper.map(({ length }) => length),
    /** What can be read on the paper, which is torn off. */
    read: () => new TextDecoder('gb18030').decode(Buffer.concat(paper.splice(0))),
  })
}
interface Speaker {
  send(command: string, values?: object): Promise<any>
  on(event: string, listener: (event: any) => unknown): void
}
