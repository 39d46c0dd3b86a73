/*
 * Passes named events to listeners at once, in the order they were added, either within one
 * emitter or crosswise between two ends. Nothing is stored: what is emitted before anybody listens
 * is lost.
 */
import type { Channel, Listener } from '../contract'

/** Named listeners; a listener that throws does not keep the others from hearing. */
export class Emitter implements Channel {
  private readonly listeners = new Map<string, Listener[]>()

  emit(name: string, ...values: unknown[]): void {
    for (const listener of [...(this.listeners.get(name) ?? [])]) {
      try {
        listener(...values)
      } catch (error) {
        console.error(`listener of "${name}"`, error)
      }
    }
  }

  on(name: string, listener: Listener): void {
    // A new list replaces the old one, so a listener added during an emit first hears the next
    // one.
    this.listeners.set(name, [...(this.listeners.get(name) ?? []), listener])
  }

  once(name: string, listener: Listener): void {
    const first: Listener = (...values) => {
      // Removed before the call, so that a listener which emits the same name again is not run
      // twice.
      this.off(name, first)
      listener(...values)
    }
    this.on(name, first)
  }

  off(name: string, listener?: Listener): void {
    // Without a listener all of that name go; a listener added twice goes twice.
    const left = listener ? (this.listeners.get(name) ?? []).filter((other) => other !== listener) : []
    this.listeners.set(name, left)
  }

  clear(): void {
    this.listeners.clear()
  }
}

/** Two ends of one line: what one end emits the other end hears. */
export function channelPair(): { near: Channel; far: Channel; close(): void } {
  const toNear = new Emitter()
  const toFar = new Emitter()
  // With `near`, `emit` runs what `far.on` has put into `toFar`, never its own listeners.
  const end = (hears: Emitter, reaches: Emitter): Channel => ({
    emit: (name, ...values) => reaches.emit(name, ...values),
    on: (name, listener) => hears.on(name, listener),
    once: (name, listener) => hears.once(name, listener),
    off: (name, listener) => hears.off(name, listener),
  })
  return {
    near: end(toNear, toFar),
    far: end(toFar, toNear),
    close() {
      toNear.clear()
      toFar.clear()
    },
  }
}
