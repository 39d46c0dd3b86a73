/*
 * Streams the microphone to a speech service and reports sentences as they come in. start() gets
 * an address and a token, opens a SpeechTask and only then turns on the recorder, whose frames go
 * straight to the task. `task` and `state` are kept apart because a task goes on after the
 * recorder has stopped, until its last sentences are in. Whoever finds that `task` is no longer
 * its own has been replaced and must leave everything alone.
 */
import type { Failure } from '@/host'
import { config } from '../../../config'
import { post } from '../../../http'
import { forPeople } from '../../../http/transient'
import { getNativeRecorder } from '../../../recorder/manager/Native'
import { AsrEvent, BaseAsr, MAX_DURATION, type AsrOptions } from '../BaseAsr'
import { SpeechTask } from '../SpeechTask'

/** Tells what is said while people are speaking. */
export class AliyunAsr extends BaseAsr {
  private readonly recorder = getNativeRecorder()
  private token: string
  private task?: SpeechTask
  /** Of the recorder; the service may still have a task after it has stopped. */
  private state: 'idle' | 'connecting' | 'recording' = 'idle'

  constructor(options: AsrOptions) {
    super(options)
    // An empty token at both places makes access() ask the backend.
    this.token = options.token || config.speech.key
    this.onStart = options.onStart
    this.onStop = options.onStop
    this.onResult = options.onResult
    this.onError = options.onError
  }

  override async start(): Promise<void> {
    await this.stop()
    const task = new SpeechTask(this.options.model ?? 'paraformer-realtime-v1', {
      onSentence: (content, interimContent) =>
        this.trigger(AsrEvent.Result, { type: 'result', content, isFinal: false, interimContent }),
      onEnd: (failure) => this.taskEnded(task, failure),
    })
    // A task that is still finishing is not closed by stop(); from here on its end is ignored by
    // taskEnded().
    this.task = task
    this.state = 'connecting'
    try {
      const { url, token } = await this.access()
      // stop() or another start() may have come during the wait; going on would turn on a
      // microphone nobody wants.
      if (this.task !== task) return
      await task.open(url, token)
      if (this.task !== task) return
      // Set before the recorder starts, so that a stop() in the meantime reaches the recorder.
      this.state = 'recording'
      this.listen(task)
      const { maxDuration = MAX_DURATION, chunkSize = 1280 } = this.options
      await this.recorder.start({ duration: maxDuration, frameSize: chunkSize })
    } catch (failure) {
      if (this.task !== task) return
      // Plain failures carry a message for the user; an Error is a fault of the program, so it is
      // logged and told in general words.
      if (!(failure instanceof Error)) return this.fail(failure as Failure)
      console.error('speech', failure)
      this.fail({ message: '启动语音识别失败' })
    }
  }

  /** A token of the backend's lives for minutes only, so each recognition asks for its own. */
  private async access(): Promise<{ url: string; token: string }> {
    const { url } = config.speech
    if (this.token) return { url, token: this.token }
    const options = { target: 'tessel-common', writes: false, retry: 1 }
    const { data } = await post<{ token: string; url?: string }>('openai/aliyun/getApiTempToken', {}, options)
    return { token: data.token, url: data.url || url }
  }

  /** The recorder tells only whoever asked last. */
  private listen(task: SpeechTask): void {
    this.recorder.offStart()
    this.recorder.onFrameRecorded(({ frameBuffer }) => task.send(frameBuffer))
    this.recorder.onError((failure) => this.fail(failure))
    this.recorder.onStop(({ message }) => {
      this.state = 'idle'
      // Finishes instead of closing, so the last sentences still arrive; `task` stays set until
      // then.
      task.finish()
      if (message) this.trigger(AsrEvent.Error, { message })
    })
  }

  private fail(failure: Failure): void {
    this.task?.close()
    this.task = undefined
    this.state = 'idle'
    this.trigger(AsrEvent.Error, { ...failure, message: forPeople(failure.message) })
  }

  private taskEnded(task: SpeechTask, failure: string): void {
    if (this.task !== task) return
    // A start() that is still waiting sees by this that it is over.
    this.task = undefined
    if (this.state === 'recording') void this.recorder.stop()
    this.state = 'idle'
    if (failure) this.trigger(AsrEvent.Error, { message: failure })
  }

  override async stop(): Promise<void> {
    if (this.state === 'recording') return this.recorder.stop()
    if (this.state !== 'connecting') return
    this.task?.close()
    this.task = undefined
    this.state = 'idle'
  }

  pause(): void {
    if (this.state === 'recording') this.recorder.pause()
  }
  resume(): void {
    if (this.state !== 'recording' && this.task) this.recorder.resume()
  }

  /** Counts from now for a recording that runs. */
  setMaxDuration(duration: number): void {
    this.options.maxDuration = duration
    if (this.state === 'recording') this.recorder.limitTo(duration)
  }

  override destroy(): void {
    // Listeners go first, so they hear nothing of the ending below.
    for (const event of Object.values(AsrEvent)) this.off(event)
    void this.stop()
    this.task?.close()
    this.task = undefined
    this.token = ''
  }
}
