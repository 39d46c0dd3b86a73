/*
 * Turns what the recorder reports into events of the provider and remembers the last recording:
 * whether it runs, its times and its file. A subclass calls listen() before it starts the recorder
 * and does its own work in onRecordStart() and onRecordStop(), which run after the listeners were
 * told.
 */
import { getNativeRecorder } from '../../../recorder/manager/Native'
import type { StopResult } from '../../../recorder/manager/Base'
import { AsrEvent, BaseAsr, type AsrMessage } from '../BaseAsr'

/** Records first; what is to happen with the recording is up to those who build on it. */
export class RecordBaseAsr extends BaseAsr {
  protected readonly recorder = getNativeRecorder()
  protected recording = false
  protected startTime = 0
  protected endTime = 0
  protected filePath = ''
  protected content = ''

  /** The recorder tells only whoever asked last. */
  protected listen(): void {
    const { recorder } = this
    recorder.onStart(() => {
      this.recording = true
      this.startTime = Date.now()
      this.trigger(AsrEvent.Start)
      this.onRecordStart()
    })
    recorder.onPause(() => (this.recording = false))
    recorder.onResume(() => (this.recording = true))
    recorder.onError((failure) => {
      this.recording = false
      this.trigger(AsrEvent.Error, failure)
    })
    recorder.onStop((result) => {
      // Set before anybody is told, since onRecordStop() may read the path from here; it is empty
      // when the sound could not be written.
      this.filePath = result.tempFilePath
      this.recording = false
      this.endTime = Date.now()
      this.trigger(AsrEvent.Stop, result)
      this.onRecordStop(result)
    })
  }

  protected onRecordStart(): void {}
  protected onRecordStop(_result: StopResult): void {}

  sendMessage(message: AsrMessage): void {
    this.content = message.content
    this.trigger(AsrEvent.Result, message)
  }
}
