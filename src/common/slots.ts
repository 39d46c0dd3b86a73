type Listeners = Record<string, (...values: any[]) => void>

/** Events with one listener each: whoever comes last is the one who hears. */
export class Slots<L extends Listeners> {
  private readonly listeners: Partial<L> = {}

  on<E extends keyof L>(event: E, listener: L[E] | undefined): void {
    if (typeof listener === 'function') this.listeners[event] = listener
  }
  off(event: keyof L): void {
    delete this.listeners[event]
  }
  trigger<E extends keyof L>(event: E, ...values: Parameters<L[E]>): void {
    this.listeners[event]?.(...values)
  }
}
