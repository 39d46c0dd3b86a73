import { log } from '@/common/log'
import { net, type Socket } from '@/host'

const ATTEMPTS = 5
const PAUSE = 3000
const HEARTBEAT = 30_000

/** A line to a program nearby: kept awake, and after a break opened anew, each time more patiently. */
export class WebSocketClient {
  isConnected = false
  private socket?: Socket
  private attempts = 0
  private retry?: ReturnType<typeof setTimeout>
  private heartbeat?: ReturnType<typeof setInterval>
  private waiting: (() => void)[] = []

  constructor(
    private readonly url: string,
    private readonly onMessage: (message: any) => void,
  ) {}

  /** Done when the line is open. */
  connect(): Promise<void> {
    return new Promise((opened) => {
      if (this.isConnected) return opened()
      this.waiting.push(opened)
      try {
        if (!this.socket) this.open()
      } catch (error) {
        log('warn', 'print component', error) // an odd address: whoever waits hears that nobody answers
      }
    })
  }

  private open(): void {
    clearTimeout(this.retry)
    // What comes late from a line that was given up doesn't count.
    const own = (run: () => void) => () => void (socket === this.socket && run())
    const socket = net.socket(this.url, {
      onOpen: own(() => {
        this.isConnected = true
        this.attempts = 0
        this.heartbeat = setInterval(() => socket.send('ping'), HEARTBEAT)
        for (const opened of this.waiting.splice(0)) opened()
      }),
      onMessage: (text) => own(() => this.hear(String(text)))(),
      onClose: own(() => {
        this.end()
        if (this.attempts < ATTEMPTS) this.retry = setTimeout(() => this.open(), PAUSE * ++this.attempts)
      }),
    })
    this.socket = socket
  }

  private hear(text: string): void {
    try {
      this.onMessage(JSON.parse(text))
    } catch (error) {
      log('warn', 'print component', error)
    }
  }

  send(message: object): void {
    this.socket?.send(JSON.stringify(message))
  }

  private end(): void {
    clearInterval(this.heartbeat)
    this.isConnected = false
    this.socket = undefined
  }
  /** For good, until somebody connects anew. */
  disconnect(): void {
    const { socket } = this
    clearTimeout(this.retry)
    this.end()
    this.attempts = 0
    socket?.close()
  }
}
