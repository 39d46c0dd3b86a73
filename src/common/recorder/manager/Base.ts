/*
 * Gives recorders one common set of events, whatever does the recording. The class adds no state
 * of its own: each `on` or `off` method passes a fixed event name to Slots, which is typed by the
 * listener map.
 */
import type { Failure } from '@/host'
import { Slots } from '../../slots'

/**
 * The values must equal the keys of Listeners; `as const` keeps them as literals, so that the
 * compiler can check this.
 */
export const RecorderEvent = {
  Start: 'onStart',
  Stop: 'onStop',
  Pause: 'onPause',
  Resume: 'onResume',
  Error: 'onError',
  FrameRecorded: 'onFrameRecorded',
  InterruptionBegin: 'onInterruptionBegin',
  InterruptionEnd: 'onInterruptionEnd',
} as const

export interface StopResult {
  /** In ms. */
  duration: number
  /** The recording as a file; "" when there is none, or no room for it. */
  tempFilePath: string
  /** Why it has ended by itself, for the user to read; else "". */
  message: string
}

type Listeners = {
  onStart(): void
  onStop(result: StopResult): void
  onPause(): void
  onResume(): void
  onError(failure: Failure): void
  onFrameRecorded(frame: { frameBuffer: ArrayBuffer; isLastFrame: boolean }): void
  onInterruptionBegin(): void
  onInterruptionEnd(): void
}

/** What every recorder tells, whatever it records with. */
export class BaseRecorderManager extends Slots<Listeners> {
  /**
   * These are arrow functions held by the instance, so they keep `this` when passed around
   * detached. A subclass method of the same name on the prototype would be hidden by them.
   */
  onStart = (listener: Listeners['onStart']) => this.on(RecorderEvent.Start, listener)
  onStop = (listener: Listeners['onStop']) => this.on(RecorderEvent.Stop, listener)
  onPause = (listener: Listeners['onPause']) => this.on(RecorderEvent.Pause, listener)
  onResume = (listener: Listeners['onResume']) => this.on(RecorderEvent.Resume, listener)
  onError = (listener: Listeners['onError']) => this.on(RecorderEvent.Error, listener)
  onFrameRecorded = (listener: Listeners['onFrameRecorded']) => this.on(RecorderEvent.FrameRecorded, listener)
  onInterruptionBegin = (listener: Listeners['onInterruptionBegin']) =>
    this.on(RecorderEvent.InterruptionBegin, listener)
  onInterruptionEnd = (listener: Listeners['onInterruptionEnd']) => this.on(RecorderEvent.InterruptionEnd, listener)

  /**
   * The off methods take no listener; they name only the event.
   */
  offStart = () => this.off(RecorderEvent.Start)
  offStop = () => this.off(RecorderEvent.Stop)
  offPause = () => this.off(RecorderEvent.Pause)
  offResume = () => this.off(RecorderEvent.Resume)
  offError = () => this.off(RecorderEvent.Error)
  offFrameRecorded = () => this.off(RecorderEvent.FrameRecorded)
  offInterruptionBegin = () => this.off(RecorderEvent.InterruptionBegin)
  offInterruptionEnd = () => this.off(RecorderEvent.InterruptionEnd)
}
