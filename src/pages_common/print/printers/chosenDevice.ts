import type { PrinterDevice } from '@/records/printer'

/**
 * The one that prints among several behind a box or a computer. While they have never been listed, the number of the box
 * stands for them. No other takes the place of one that has gone: it may hold labels.
 */
export function chosenDevice(devices: readonly PrinterDevice[], deviceId: string, number: unknown): PrinterDevice {
  const device =
    !deviceId || deviceId === String(number)
      ? (devices.find(({ isDefault }) => isDefault) ?? devices[0])
      : devices.find((item) => item.deviceId === deviceId)
  if (!device) throw new Error('未找到打印设备')
  return device
}
