import { install } from '@/host'
import type { CallOptions, Cloud, DeviceInfo } from '@/host'
import { vi } from 'vitest'

const stored = new Map<string, string>()
const held = new Set<string>()

/** A phone without a browser, for tests of stores and requests. Import it before anything that reads the storage. */
export const phone = {
  stored,
  /** The browser tab that the code under test runs in. */
  tab: 'first',
  /** Answers every call; set anew by each test. */
  answer: vi.fn<(name: string, envelope: any, options?: CallOptions) => Promise<any>>(),
  info: { theme: 'light', osName: 'linux', brand: '' } as DeviceInfo,
}

install({
  storage: {
    get: (key) => (stored.has(key) ? JSON.parse(stored.get(key)!) : ''),
    set: (key, value) => void stored.set(key, JSON.stringify(value)),
    remove: (key) => void stored.delete(key),
    onOtherTab: () => {},
    tab: () => phone.tab,
    hold(name) {
      held.add(name)
      return () => void held.delete(name)
    },
    held: async () => [...held],
  },
  device: new Proxy({ info: () => phone.info } as any, { get: (own, name) => own[name] ?? (() => Promise.resolve()) }),
  cloud: {
    call: async (name, envelope, options) => ({
      result: await phone.answer(name, JSON.parse(JSON.stringify(envelope)), options),
    }),
    session: () => ({ expires: Date.now() + 1000 }),
    forget: () => {},
    onSessionRefresh: () => {},
    upload: async () => ({ fileID: '' }),
  } satisfies Cloud,
})
