import { sound, type Failure } from '@/host'
import type { RecorderConfig } from '../../../recorder/manager/Native'
import { AsrEvent, MAX_DURATION } from '../BaseAsr'
import { RecordBaseAsr } from './RecordBaseAsr'

/** Records what is said and plays it back once. */
export class AliyunShortAsr extends RecordBaseAsr {
  override async start(overrides: Partial<RecorderConfig> = {}): Promise<void> {
    if (this.recording) return
    const { maxDuration = MAX_DURATION, chunkSize = 1024 } = this.options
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

  protected override onRecordStop(): void {
    if (!this.filePath) return
    sound.play(this.filePath).catch((failure: Failure) => this.trigger(AsrEvent.Error, failure))
  }
}
