import { net, type Socket } from '@/host'
import { generateUUID } from '../../text'
import { AudioBufferCache } from '../utils/AudioBufferCache'

/** The service wants this much calm before the first word. */
const CALM = 1000
const TICK = 100
/** How long it may go on about what it has heard. */
const LAST_WORDS = 2000
/** How long the service may take to say that it listens, from the opening of the line. */
const PATIENCE = 8000
const SILENT = '语音服务没有响应，请稍后重试'
const LOST = '语音服务连接中断，请重试'

interface Listener {
  onSentence(text: string, confidence: unknown): void
  /** Once, with what went wrong if anything did. */
  onEnd(failure: string): void
}

/** One recognition at the speech service, from the opening of its socket to the closing. */
export class SpeechTask {
  private readonly id = generateUUID()
  private readonly queue = new AudioBufferCache()
  private socket?: Socket
  private timer?: ReturnType<typeof setInterval>
  private silence?: ReturnType<typeof setTimeout>
  private state: 'opening' | 'waiting' | 'hearing' | 'ended' = 'opening'
  private isFinishing = false

  constructor(
    private readonly model: string,
    private readonly listener: Listener,
  ) {}

  /** Done when the service knows what is to come. */
  open(address: string, token: string): Promise<void> {
    return new Promise((opened, failed) => {
      this.silence = setTimeout(() => {
        failed({ message: SILENT })
        this.giveUp()
      }, PATIENCE)
      this.socket = net.socket(`${address}?token=${encodeURIComponent(token)}&clientId=${generateUUID()}`, {
        headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
        onOpen: () => setTimeout(() => opened(this.introduce()), CALM),
        onMessage: (data) => void (typeof data === 'string' && this.hear(data)),
        onClose: () => {
          failed({ message: LOST })
          this.end(this.isFinishing ? '' : LOST)
        },
      })
    })
  }

  private tell(action: string, payload: object): void {
    this.socket?.send(JSON.stringify({ header: { action, task_id: this.id, streaming: 'duplex' }, payload }))
  }

  private introduce(): void {
    if (this.state !== 'opening') return
    this.state = 'waiting'
    this.tell('run-task', {
      task_group: 'audio',
      task: 'asr',
      function: 'recognition',
      model: this.model,
      parameters: { sample_rate: 16_000, format: 'pcm' },
      input: {},
    })
    this.timer = setInterval(() => this.flush(), TICK)
  }

  private giveUp(): void {
    this.end(SILENT)
    this.close()
  }

  /** What is said before the service listens waits for it. */
  send(frame: ArrayBuffer): void {
    this.queue.push(frame)
  }
  private flush(): void {
    if (this.state === 'hearing' && this.queue.status.totalBytes) this.socket?.send(this.queue.takeAll())
  }

  private hear(text: string): void {
    let message
    try {
      message = JSON.parse(text)
    } catch {
      return
    }
    const { header, payload } = message ?? {}
    switch (header?.event) {
      case 'task-started':
        clearTimeout(this.silence)
        this.state = 'hearing'
        if (this.isFinishing) this.sayAll()
        return
      case 'result-generated':
        return this.listener.onSentence(payload?.output?.sentence?.text ?? '', payload?.confidence)
      case 'task-finished':
        return this.end(this.isFinishing ? '' : '语音识别已结束，请重新开始')
      case 'task-failed':
        console.warn('speech service', header)
        return this.end('语音识别失败，请重试')
    }
  }

  private sayAll(): void {
    this.flush()
    this.tell('finish-task', { input: {} })
    setTimeout(() => this.close(), LAST_WORDS)
  }

  /** Nothing more will be said. What the service still finds is heard, also when it has yet to begin. */
  finish(): void {
    clearInterval(this.timer)
    this.isFinishing = true
    if (this.state !== 'waiting') this.sayAll()
  }

  close(): void {
    this.isFinishing = true
    this.socket?.close()
  }

  private end(failure: string): void {
    const isFirst = this.state !== 'opening' && this.state !== 'ended'
    this.state = 'ended'
    clearInterval(this.timer)
    clearTimeout(this.silence)
    if (isFirst) this.listener.onEnd(failure)
  }
}
