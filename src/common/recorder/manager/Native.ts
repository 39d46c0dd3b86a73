import { files, sound, type Failure, type Recording } from '@/host'
import { joinBuffers } from '../../openai/utils/AudioBufferCache'
import { BaseRecorderManager, RecorderEvent } from './Base'

/** The phone records in one format alone: 16 kHz, 16 bit, mono, without a header. */
export interface RecorderConfig {
  /** Longest recording in ms; 0 for any length. */
  duration: number
  /** Bytes in a frame. */
  frameSize: number
}

export class NativeRecorderManager extends BaseRecorderManager {
  /** The frames of the latest recording. */
  audioChunks: ArrayBuffer[] = []
  /** The recording that runs, or is about to. */
  private recording?: Promise<Recording>
  /** What still has to be told of the recording before. */
  private ending?: Promise<void>
  private limit?: ReturnType<typeof setTimeout>

  async start({ duration = 0, frameSize = 4096 }: Partial<RecorderConfig> = {}): Promise<void> {
    const recording = (this.recording = this.begin(frameSize, this.recording))
    try {
      await recording
      if (this.recording !== recording) return
      this.limitTo(duration)
      this.trigger(RecorderEvent.Start)
    } catch (failure) {
      if (this.recording === recording) this.recording = undefined
      if (failure instanceof Error) throw failure
      this.trigger(RecorderEvent.Error, { message: (failure as Failure).message })
    }
  }

  private async begin(frameSize: number, forgotten?: Promise<Recording>): Promise<Recording> {
    await this.ending
    await forgotten?.then((earlier) => earlier.stop()).catch(() => {}) // told when it failed
    const chunks: ArrayBuffer[] = (this.audioChunks = [])
    return sound.record({
      frameSize,
      onFrame: (frameBuffer) => {
        chunks.push(frameBuffer)
        this.trigger(RecorderEvent.FrameRecorded, { frameBuffer, isLastFrame: false })
      },
      onLost: () => {
        this.recording = undefined
        this.limitTo(0)
        this.trigger(RecorderEvent.Error, { message: '录音被中断，请重试' })
      },
    })
  }

  /** Ends the recording so many ms from now, with a word to the user; 0 lets it run. */
  limitTo(duration: number): void {
    clearTimeout(this.limit)
    if (!duration) return
    const message = `最长可录${Math.round(duration / 1000)}秒，录音已结束`
    this.limit = setTimeout(() => void this.stop(message), duration)
  }

  /** Done when the listener has been told. */
  async stop(message = ''): Promise<void> {
    const { recording } = this
    if (!recording) return this.ending
    this.recording = undefined
    this.limitTo(0)
    this.ending = this.finish(recording, message)
    await this.ending
  }

  private async finish(recording: Promise<Recording>, message: string): Promise<void> {
    const running = await recording.catch(() => undefined) // whoever started it has been told
    if (!running) return
    try {
      const result = await running.stop()
      this.trigger(RecorderEvent.Stop, { ...result, message, tempFilePath: await this.save() })
    } catch (failure) {
      this.trigger(RecorderEvent.Error, failure as Failure)
    }
  }

  private async save(): Promise<string> {
    if (!this.audioChunks.length) return ''
    try {
      return await files.write(joinBuffers(this.audioChunks), `temp_audio_${Date.now()}.wav`)
    } catch (error) {
      console.error('recording', error)
      return ''
    }
  }

  pause(): never {
    throw new Error(' does not support pause method')
  }
  resume(): never {
    throw new Error(' does not support resume method')
  }
}

let manager: NativeRecorderManager | undefined
/** The phone has one microphone. */
export const getNativeRecorder = (): NativeRecorderManager => (manager ??= new NativeRecorderManager())
