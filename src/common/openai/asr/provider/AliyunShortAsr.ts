import { sound, type Failure } from '@/host'
import type { RecorderConfig } from '../../../recorder/manager/Native'
import { AsrEvent, MAX_DURATION } from '../BaseAsr'
import { RecordBaseAsr } from './RecordBaseAsr'

/** Records what is said and plays it back once. */
export class AliyunShortAsr extends RecordBaseAsr {
  /** Ends the playing of what was said; without one nobody wants to hear it. */
  private player?: AbortController

  override async start(overrides: Partial<RecorderConfig> = {}): Promise<void> {
    if (this.recording) return
    const { maxDuration = MAX_DURATION, chunkSize = 1024 } = this.options
    this.hush()
    this.listen()
    try {
      await this.recorder.start({ duration: maxDuration, frameSize: chunkSize, ...overrides })
    } catch (error) {
      console.error('recorder', error)
      this.trigger(AsrEvent.Error, { code: 'START_FAILED', message: '启动语音识别失败' })
    }
  }

  override stop(): Promise<void> {
    return this.recorder.stop()
  }

  /** Ends the recording or its playing, and nothing of it is heard any more. */
  discard(): Promise<void> {
    this.hush()
    return this.stop()
  }

  private hush(): void {
    this.player?.abort()
    this.player = undefined
  }

  protected override onRecordStart(): void {
    this.player = new AbortController()
  }

  protected override onRecordStop(): void {
    if (!this.filePath || !this.player) return
    sound.play(this.filePath, this.player.signal).catch((failure: Failure) => this.trigger(AsrEvent.Error, failure))
  }
}
