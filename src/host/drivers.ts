import { cloudObject } from './cloudObject'
import type { Drivers, Failure } from './contract'

const installed: Partial<Drivers> = {}

declare global {
  var hostDrivers: Partial<Drivers> | undefined
}

/** Installs drivers. Those that lay in `hostDrivers` before the app started win. */
export function install(drivers: Partial<Drivers>): void {
  Object.assign(installed, drivers, globalThis.hostDrivers)
}

interface Interceptor {
  /** Answers false when the operation must not run. */
  before?(): Promise<boolean> | boolean
  failed?(failure: Failure): void
}

type Operation = { [G in keyof Drivers]: `${G}.${keyof Drivers[G] & string}` }[keyof Drivers]

const interceptors = new Map<string, Interceptor[]>()

/** Puts a test before an operation and hears of its failures, such as a refused camera. */
function intercept(operation: Operation, interceptor: Interceptor): void {
  interceptors.set(operation, [...(interceptors.get(operation) ?? []), interceptor])
}

async function guarded(list: Interceptor[], run: () => unknown): Promise<unknown> {
  try {
    for (const { before } of list) {
      if (before && !(await before())) throw { message: 'No Permission' } satisfies Failure
    }
    return await run()
  } catch (failure) {
    for (const { failed } of list) failed?.(failure as Failure)
    throw failure
  }
}

/** A group that looks its driver up at each call, so that app code may hold on to it. */
function group<G extends keyof Drivers, E extends object>(name: G, extras = {} as E): Drivers[G] & E {
  return new Proxy(extras as Drivers[G] & E, {
    get(_, operation: string) {
      if (operation in extras) return extras[operation as keyof E]
      const driver = installed[name] as Record<string, (...values: unknown[]) => unknown> | undefined
      if (!driver) throw new Error(`the host has no driver for "${name}"`)
      const list = interceptors.get(`${name}.${operation}`)
      if (!list) return driver[operation]?.bind(driver)
      return (...values: unknown[]) => guarded(list, () => driver[operation]!(...values))
    },
  })
}

export const storage = group('storage')
export const device = group('device', { intercept })
export const pictures = group('pictures')
export const codes = group('codes')
export const sound = group('sound')
export const place = group('place')
export const maps = group('maps')
export const share = group('share')
export const cloud = group('cloud', {
  object: (name: string, options?: { requestId?: string }) => cloudObject(cloud.call, name, options),
})
export const operator = group('operator')
export const net = group('net')
export const files = group('files')
export const push = group('push')
export const updates = group('updates')
export const ble = group('ble')
