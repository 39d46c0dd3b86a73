/*
 * Manages the list of printers and the chosen one, both mirrored in storage. The list mixes the
 * phone's own bluetooth printers with those the server keeps for the company; loading replaces the
 * latter and carries the former over. Clearing empties the list in memory but leaves the phone's
 * own in storage, from where later lookups, additions and loads pick them up again.
 */
import { defineStore } from 'pinia'
import { ref } from 'vue'
import * as api from '@/api/system'
import { storage } from '@/host'
import type { Printer } from '@/records/printer'
import { sameSession } from '../session'

const LIFETIME = 18_000
/**
 * An entry without a type counts as the phone's own, and so does the empty object that stands for
 * no chosen printer.
 */
const isOwn = ({ type }: Partial<Printer>) => !type || type === 'bluetooth'

export const usePrintSet = defineStore('printSet', () => {
  const printerList = ref<Printer[]>(storage.get('app-printer-list') || [])
  const printer = ref<Partial<Printer>>(storage.get('app-printer') || {})
  const printerId = ref(printer.value.printerId)
  const printerExpire = ref(0)

  /** The list, or after a clearing the phone's own printers, which belong to no company. */
  const known = (): Printer[] =>
    printerList.value.length ? printerList.value : (storage.get<Printer[] | ''>('app-printer-list') || []).filter(isOwn)

  function setPrinterList(list: Printer[]) {
    printerList.value = list
    printerExpire.value = Date.now() + LIFETIME
    storage.set('app-printer-list', list)
  }
  function setPrinter(data: Partial<Printer>) {
    printerId.value = data.printerId
    // The id may match either field. What the caller passes wins over the known entry, so a bare
    // `printerId` is enough to choose a printer with all its details.
    const entry = known().find((item) => item._id === data.printerId || item.printerId === data.printerId)
    printer.value = { ...entry, ...data }
    storage.set('app-printer', printer.value)
  }
  /** One nearby that is added once more keeps its id: what was chosen for it stays. */
  function addPrinter(added: Printer) {
    const list = known()
    const same = list.find(({ type, deviceId }) => type === 'bluetooth' && deviceId === added.deviceId)
    const { printerId } = same ?? added
    setPrinterList([{ ...added, printerId }, ...list.filter((item) => item !== same)])
  }
  function removePrinter(id: string) {
    const first = printerList.value.find((item) => item.printerId === id)
    // Compares by identity, so only the first entry goes if two share an id.
    if (first) setPrinterList(printerList.value.filter((item) => item !== first))
  }

  async function loadPrinters(force = false) {
    // Within 18 seconds of the last change to the list nothing is fetched, unless forced.
    if (printerExpire.value > Date.now() && !force) return
    const current = sameSession()
    const { data } = await api.listPrinter()
    if (!current()) return
    // Printers from the server take their `_id` as `printerId`, and "cloud" where no type is
    // given, since `isOwn` would otherwise take them for the phone's own.
    const stored = (Array.isArray(data) ? data : []).map((item) => ({
      ...item,
      printerId: item._id!,
      type: item.type || 'cloud',
    }))
    setPrinterList([...known().filter(isOwn), ...stored])
  }

  async function getPrinter(id: string): Promise<Partial<Printer> | undefined> {
    const entry = known().find((item) => item.printerId === id)
    if (entry) return entry
    // Only an id of 24 characters is looked up on the server; any other that is not in the list is
    // reported as a lost connection.
    if (id?.length !== 24) throw new Error('打印机失连，请重新配置')
    const { data } = await api.getPrinter(id)
    return data._id ? data : undefined
  }

  async function deletePrinter(id: string) {
    const entry = printerList.value.find((item) => item.printerId === id)
    if (!entry) return
    // Bluetooth printers are removed from the phone alone. For others the server goes first, so a
    // failed request leaves the entry in the list.
    if (entry.type !== 'bluetooth') await api.deletePrinter(id)
    removePrinter(id)
  }

  /** The company's printers go; the phone's own stay in the storage. */
  function clear() {
    storage.set('app-printer-list', known().filter(isOwn))
    // Makes the next load fetch at once.
    printerExpire.value = 0
    printerList.value = []
    // A chosen printer of the phone's own stays chosen across companies.
    if (isOwn(printer.value)) return
    printer.value = {}
    printerId.value = undefined
    storage.remove('app-printer')
  }

  return {
    printerList,
    printer,
    printerId,
    printerExpire,
    setPrinterList,
    setPrinter,
    addPrinter,
    removePrinter,
    loadPrinters,
    getPrinter,
    deletePrinter,
    clear,
  }
})
