import type { Failure } from '@/host'
import type { StopResult } from '../../recorder/manager/Base'
import { Slots } from '../../slots'

export type AsrType = 'AliyunAsr' | 'AliyunShortAsr' | 'TengyunAsr' | 'XunfeiAsr' | 'BaiduAsr' | 'WebAsr' | 'WxTscyAsr'

export const AsrEvent = { Start: 'onStart', Stop: 'onStop', Result: 'onResult', Error: 'onError' } as const

export interface AsrMessage {
  type: 'result' | 'interim'
  content: string
  isFinal: boolean
  /** How sure the service is of the sentence. */
  interimContent?: unknown
}

type Listeners = {
  onStart(): void
  onStop(result: StopResult): void
  onResult(message: AsrMessage): void
  onError(failure: Failure): void
}

export interface AsrOptions extends Partial<Listeners> {
  type: AsrType
  /** Bearer token of the speech service; without one the backend is asked. */
  token?: string
  model?: string
  /** Bytes in a frame of the recorder. */
  chunkSize?: number
  /** Longest recording in ms. */
  maxDuration?: number
}

export const MAX_DURATION = 60_000

/** Listens to people. The base can tell, but hears nothing. */
export class BaseAsr extends Slots<Listeners> {
  readonly type: AsrType

  constructor(readonly options: AsrOptions) {
    super()
    this.type = options.type
  }

  set onStart(listener: Listeners['onStart'] | undefined) {
    this.on(AsrEvent.Start, listener)
  }
  set onStop(listener: Listeners['onStop'] | undefined) {
    this.on(AsrEvent.Stop, listener)
  }
  set onResult(listener: Listeners['onResult'] | undefined) {
    this.on(AsrEvent.Result, listener)
  }
  set onError(listener: Listeners['onError'] | undefined) {
    this.on(AsrEvent.Error, listener)
  }

  start(): unknown {
    return undefined
  }
  stop(): unknown {
    return undefined
  }
  destroy(): void {}
}
