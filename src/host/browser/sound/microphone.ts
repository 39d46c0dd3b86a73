import { resampler } from './format'

// What a browser offers to code that hears sound, beside the page.
declare const sampleRate: number
declare class AudioWorkletProcessor {
  readonly port: MessagePort
}
declare function registerProcessor(name: string, processor: new (node: any) => AudioWorkletProcessor): void

/** Collects what the microphone hears and sends it to the page in frames; "stop" brings the rest, then null. */
class Microphone extends AudioWorkletProcessor {
  private readonly resample = resampler(sampleRate)
  private frame: Int16Array
  private filled = 0
  private isOn = true

  constructor({ processorOptions }: { processorOptions: { frameSize: number } }) {
    super()
    this.frame = new Int16Array(processorOptions.frameSize / 2)
    this.port.onmessage = () => {
      this.isOn = false
      this.hand(this.frame.slice(0, this.filled))
      this.port.postMessage(null)
    }
  }

  private hand(frame: Int16Array): void {
    if (frame.length) this.port.postMessage(frame.buffer, [frame.buffer])
  }

  process(inputs: Float32Array[][]): boolean {
    const heard = inputs[0]?.[0]
    if (!this.isOn || !heard) return this.isOn
    for (const sample of this.resample(heard)) {
      this.frame[this.filled++] = sample
      if (this.filled < this.frame.length) continue
      const full = this.frame
      this.frame = new Int16Array(full.length)
      this.filled = 0
      this.hand(full)
    }
    return true
  }
}
registerProcessor('microphone', Microphone)
