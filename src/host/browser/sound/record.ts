import type { Failure, Recording, RecordingOptions } from '../../contract'
import { durationOf, RATE } from './format'
// oxlint-disable-next-line import/default -- the build answers the address of the file
import microphone from './microphone?worker&url'

// The browser keeps it: one can speak though the line was lost since.
void fetch(microphone).catch(() => {})

/** A browser's names for what keeps it from the microphone, and what to do about it. */
const REASONS: Record<string, string> = {
  NotAllowedError: '无法使用麦克风，请在浏览器设置中允许后重试',
  NotFoundError: '没有找到麦克风',
  NotReadableError: '麦克风正被其他应用使用，请稍后再试',
}

/** What is above half the rate would come back as a whistle: two filters in a row take it out. */
function withoutHighTones(context: AudioContext, source: AudioNode): AudioNode {
  if (context.sampleRate <= RATE) return source
  return [-5.3, 2.3].reduce<AudioNode>(
    (before, Q) => before.connect(new BiquadFilterNode(context, { type: 'lowpass', frequency: RATE * 0.44, Q })),
    source,
  )
}

export async function record({ frameSize = 4096, onFrame, onLost }: RecordingOptions): Promise<Recording> {
  // Plain http has no microphone.
  if (!navigator.mediaDevices?.getUserMedia) throw { message: '当前环境无法录音' } satisfies Failure
  const context = new AudioContext()
  let stream: MediaStream | undefined
  const turnOff = () => {
    stream?.getTracks().forEach((track) => track.stop())
    if (context.state !== 'closed') void context.close()
  }
  try {
    stream = await navigator.mediaDevices.getUserMedia({ audio: { channelCount: 1 } })
    await context.audioWorklet.addModule(microphone)
    void context.resume()
    const listener = new AudioWorkletNode(context, 'microphone', {
      numberOfOutputs: 0,
      channelCount: 1,
      channelCountMode: 'explicit',
      processorOptions: { frameSize },
    })
    let bytes = 0
    let ended = () => {}
    const end = new Promise<void>((resolve) => (ended = resolve))
    listener.port.onmessage = ({ data }: MessageEvent<ArrayBuffer | null>) => {
      if (!data) return ended()
      bytes += data.byteLength
      onFrame(data)
    }
    const [track] = stream.getAudioTracks()
    track!.onended = () => {
      turnOff()
      onLost?.()
    }
    withoutHighTones(context, context.createMediaStreamSource(stream)).connect(listener)
    return {
      async stop() {
        listener.port.postMessage('stop')
        // A phone that was put to sleep has stopped listening by itself, and answers nothing.
        await Promise.race([end, new Promise((resolve) => setTimeout(resolve, 500))])
        turnOff()
        return { duration: durationOf(bytes) }
      },
    }
  } catch (error) {
    turnOff()
    console.warn('microphone', error)
    throw { message: REASONS[(error as Error).name] ?? '录音失败，请重试' } satisfies Failure
  }
}
